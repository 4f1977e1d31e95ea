// What the server tells: the records of others, letters, and the replies that windows get whole.
//
// Names and letters are written by others. They come without markup, line breaks in names and icons
// that are no faces; show them as raw text, for a name may also look like the number of a text.
// Their saved games are texts that anybody may have written.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/data/count_list.h"
#include "net/net_message.h"

enum class NetErrorCode : int32_t {
  OK = 0,
  SERVER_ERROR = 1,
  TOKEN_ERROR = 2,
  NO_PERMISSION = 3,
  ACC_REG_DEV_LIMIT = 101,
  ACC_PWD_ERROR,
  ACC_VERSION_LIMIT,
  ACC_PLATFORM_LIMIT,
  ACC_NAME_INVALID,
  ACC_RID_INVALID,
  ACC_BLACKLIST,
  ACC_REC_NO_TIMES,
  ACC_LOGIN_PLATFORM_FAIL,
  EX_ID_INVALID = 201,
  EX_ID_USED,
  ACT_DAY_LIMIT = 301,
  PAY_INFO_NOT_FOUND = 401,
  PAY_PRODUCT_ID_WRONG,
  PAY_ALREADY_HANDLED,
  PAY_VERIFY_INVALID,
  PAY_VERIFYING,
  EMAIL_ROLE_INVALID = 501,
  EMAIL_NOT_FOUND,
  EMAIL_CANNOT_GET,
  EMAIL_REMOVE_ERROR,
  PVP_REG_TIME_LIMIT = 801,
  PVP_FIGHT_SAME_DEV,
  PVP_FIGHT_END_INVALID,
  SHOP_DIAM_NOT_ENOUGH = 901,
  ACH_BONUS_LIMIT = 1001,
};

// A line of a leaderboard.
class RankData : public Object {
 public:
  std::string rid, score, name, icon;
};

// Somebody in the arena.
class PvpData : public Object {
 public:
  std::string rid, score, name, icon;
  int32_t rank = 0;
  int64_t power = 0;
};

class EmailData : public Object {
 public:
  std::string from, to, subject, text;
  std::vector<std::string> attach;  // "1011-2"
  std::string id;
  int64_t createTime = 0, expireTime = 0;
  int32_t got = 0;  // its things were taken
  int32_t type = 0;

  CountList BonusItems() const;
  void Get();  // asks the server for its things, which the player gets once
  void Remove();
};

// Of a list that a server sends: more than these nobody reads, and some may be nothing.
template <class T>
void KeepFirst(std::vector<Ref<T>>& list) {
  constexpr size_t kMost = 200;
  std::erase(list, nullptr);
  if (list.size() > kMost) list.resize(kMost);
}

// A reply that the server may refuse, also because the login has run out.
class CheckedReply : public PJsonRet {
 public:
  void Handle() override;

 protected:
  explicit CheckedReply(int32_t refusal) : refusal_(refusal) {}
  virtual void Done() = 0;
  virtual void Refused();  // tells why, in the text of the refusal

 private:
  int32_t refusal_;
};

class SPvpGetList : public CheckedReply {
 public:
  SPvpGetList() : CheckedReply(3900) {}
  std::vector<Ref<PvpData>> arr;
  int32_t my = 0, session = 0, times = 0;
  std::string formation;
  void Done() override;
};

class SPvpFightStart : public CheckedReply {
 public:
  SPvpFightStart() : CheckedReply(3903) {}
  std::string formation, other;
  void Done() override;
};

class SPvpFightEnd : public CheckedReply {
 public:
  SPvpFightEnd() : CheckedReply(3903) {}
  std::string other, item;
  int32_t up = 0;
  void Done() override;
};
