// The offices of a force. The lower its number, the higher an office.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/data/json.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;

class ForcePositions : public Part {
 public:
  explicit ForcePositions(Force& force) : force_(force) {}

  static constexpr int32_t kNone = 1000, kLeader = 9;

  static int32_t Of(const Role& role);  // in the force that he serves
  static std::string NameOf(const Role& role);
  static std::string NameOf(int32_t position);
  static const JsonObject* RowOf(int32_t position);

  const std::map<int32_t, std::string>& All() const { return holders_; }  // role ids
  int32_t Of(std::string_view roleId) const;
  int32_t OfLeader() const;
  std::string HolderId(int32_t position) const;                // empty: nobody
  std::string Set(int32_t position, std::string_view roleId);  // who had it before
  std::vector<int32_t> Available() const;
  std::map<int32_t, std::string> Names() const;

  const std::string& AdviserId() const { return adviser_; }
  Role* FindAdviser() const;
  void SetAdviser(std::string_view roleId);
  static int32_t AdviserWisdom();  // the least that it takes

  void Init() override;
  void Fields(Saved& saved) override;

 private:
  void ApplyLoyalty(const std::string& roleId, int32_t position, bool gains);

  std::map<int32_t, std::string> holders_;
  std::string adviser_;

  // not saved
  Force& force_;
};
