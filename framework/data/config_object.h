// The base of every record that a configuration table describes: characters, places, things,
// events. It knows the id of its row and reads the row when it is first needed.
//
// A record is made by Create, or by a factory that sets `tid` and perhaps the row. Then it is
// initialised, or read from a save in place of that. It is destroyed when it leaves the game.
#pragma once

#include <string>
#include <string_view>

#include "framework/core/types.h"
#include "framework/data/json.h"

namespace engine {
class Sprite;
}

class ConfigObject : public Object {
 public:
  template <class T>
  static Ref<T> Create(std::string_view tid) {
    const Ref<T> record = Make<T>();
    record->tid = tid;
    record->Init();
    return record;
  }

  std::string tid;  // the row's id

  // The table's own row, shared by all records of this id: a change through one shows in all. Null
  // when the table has none; it is then asked for again at the next read.
  virtual JsonObject* Row() const;
  virtual void SetRow(JsonObject* row);
  // A column of it; 0 and "" without a row.
  int32_t RowInt(std::string_view column) const;
  std::string RowText(std::string_view column) const;

  // The plain name, and the name as it is shown, which records may decorate.
  virtual std::string ConfigName() const;
  virtual void SetConfigName(const std::string& name) {}
  virtual std::string Name() const { return ConfigName(); }
  virtual void SetName(const std::string& name) { SetConfigName(name); }

  virtual std::string ConfigDesc() const;
  virtual std::string Desc() const { return ConfigDesc(); }

  virtual std::string IconName() const;
  virtual void SetIconName(const std::string& name) {}
  virtual Ref<engine::Sprite> Icon() const;

  // Overrides call the base first, then read the row.
  virtual void Init() { inited_ = true; }
  bool Inited() const { return inited_; }

  // The record leaves the game: overrides let go of what they own and call the base.
  virtual void Destroy() {}

  // Writes into `into`, or makes an object of its own and returns its text. Overrides call the base
  // with the same object and write only what differs from what Deserialize assumes.
  std::string Serialize(JsonObject* into = nullptr);
  // Reads `from`, or the text when there is none. Keeps the row and doesn't call Init.
  void Deserialize(const std::string& text, JsonObject* from = nullptr);
  virtual void Write(JsonObject& into) const;
  virtual void Read(const JsonObject& from);

  // Whether the record differs from its row. While NeedCheck() is set each read compares anew:
  // clear it where the owner has decided.
  virtual bool NeedSerialize() const;
  virtual void SetNeedSerialize(bool need) { needSerialize_ = need; }
  virtual bool NeedCheck() const { return needCheck_; }
  virtual void SetNeedCheck(bool check) { needCheck_ = check; }

  std::string ToText() const override { return tid; }

 protected:
  // The class's name in lower case, unless a class says otherwise.
  virtual std::string TableName() const;
  virtual bool CheckNeedSerialize() const { return false; }

  mutable Ref<JsonObject> row_;

 private:
  bool inited_ = false;
  mutable bool needSerialize_ = false;
  bool needCheck_ = false;
};
