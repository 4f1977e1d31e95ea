// What of a record outlives the program. Each field has one line: its key, the field, and what it
// is without the key, in a new record as in a save that lacks it.
//
//   void RoleGrowth::Fields(Saved& saved) {
//     saved("level", level_, 1);
//     saved("age", age_, saved.row.Int("age"));
//   }
//
// That line begins, writes and reads the field; tests/game/saved_test.cpp sees to it that none is
// forgotten.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/log.h"
#include "engine/core/text_map.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"

class Saved {
 public:
  // A whole record, or whatever else has Fields(). The row may be none.
  template <class T>
  static void Begin(T& record, const JsonObject* row) {
    Saved saved(Way::Begin, row);
    record.Fields(saved);
  }
  template <class T>
  static void Write(const T& record, JsonObject& into, const JsonObject* row = nullptr) {
    Saved saved(Way::Write, row);
    saved.into_ = &into;
    const_cast<T&>(record).Fields(saved);  // which changes nothing that is saved
  }
  template <class T>
  static void Read(T& record, const JsonObject& from, const JsonObject* row = nullptr) {
    Saved saved(Way::Read, row);
    saved.from_ = &from;
    record.Fields(saved);
  }
  template <class T>
  static void Fill(T& record) {  // for the test: every field gets a value that no other has
    Saved saved(Way::Fill, nullptr);
    record.Fields(saved);
  }

  const JsonObject& row;  // the record's; an empty one when it has none
  bool IsReading() const { return way_ == Way::Read; }

  template <class T>
  void operator()(std::string_view key, T& field, const std::type_identity_t<T>& missing = {}) {
    if (way_ == Way::Fill) return FillOne(field);
    if (way_ == Way::Write) {
      if (!IsSame(field, missing)) into_->Add(key, To(field));  // throws for a key used twice
      return;
    }
    field = missing;
    if (way_ != Way::Read || !from_->ContainsKey(key)) return;
    const Value value = from_->Item(key);
    MakeNew(value, field);
    From(value, field);
  }

 private:
  enum class Way { Begin, Write, Read, Fill };

  Saved(Way way, const JsonObject* ownRow);  // record.cpp

  template <class T>
  static constexpr bool kIsNumber = std::is_arithmetic_v<T> || std::is_enum_v<T>;
  template <class T>
  static constexpr bool kIsRecord = requires(const T& field) {
    field.get();
  };

  template <class T>
  static bool IsSame(const T& a, const T& b) {
    if constexpr (requires { a.Empty(); })
      return a.Empty() && b.Empty();
    else
      return a == b;
  }

  static Value To(bool field) { return field ? 1 : 0; }
  template <class T>
  requires kIsNumber<T>
  static Value To(T field) {
    if constexpr (std::is_floating_point_v<T>)
      return Exactly(field);
    else
      return field;
  }
  static double Exactly(float field);  // with all digits that it takes to read the same again
  static Value To(const std::string& field) { return field; }
  static Value To(const Ref<JsonObject>& row) { return row; }  // of who was made up in the game
  template <class T>
  static Value To(const Ref<T>& record) {
    const Ref<JsonObject> object = Make<JsonObject>();
    if constexpr (requires { record->Write(*object); })
      record->Write(*object);
    else
      Write(*record, *object);
    return object;
  }
  template <class T>
  static Value To(const std::vector<T>& field) {
    const Ref<JsonArray> array = Make<JsonArray>();
    for (const T& item : field) array->Add(To(item));
    return array;
  }
  template <class T>
  static Value To(const engine::TextMap<T>& field) {
    const Ref<JsonObject> object = Make<JsonObject>();
    for (const auto& [key, item] : field) object->SetItem(key, To(item));
    return object;
  }
  template <class T>
  static Value To(const std::map<int32_t, T>& field) {
    const Ref<JsonObject> object = Make<JsonObject>();
    for (const auto& [key, item] : field) object->SetItem(std::to_string(key), To(item));
    return object;
  }

  template <class T>
  requires kIsNumber<T>
  static void From(const Value& value, T& field) {
    if constexpr (std::is_floating_point_v<T>)
      field = ValueConvert::ToFloat(value);
    else
      field = static_cast<T>(ValueConvert::ToLong(value));
  }
  static void From(const Value& value, std::string& field) {
    field = ValueConvert::ToString(value);
  }
  static void From(const Value& value, Ref<JsonObject>& row) { row = value.As<JsonObject>(); }
  template <class T>
  static void From(const Value& value, Ref<T>& record) {
    if (!record) return;
    const Ref<JsonObject> object =
        value.As<JsonObject>() ? value.As<JsonObject>() : Make<JsonObject>().get();
    engine::Guarded("a saved record", [&] {  // a damaged one doesn't cost the others
      if constexpr (requires { record->Read(*object); })
        record->Read(*object);
      else
        Read(*record, *object);
    });
  }
  template <class T>
  static void From(const Value& value, std::vector<T>& field) {
    const JsonArray* array = value.As<JsonArray>();
    if (!array) return;
    for (const Value& item : array->items) MakeNew(item, field.emplace_back());
    for (size_t i = 0; i < field.size(); ++i) From(array->items[i], field[i]);
    if constexpr (kIsRecord<T>) std::erase_if(field, [](const T& record) { return !record; });
  }
  template <class T>
  static void From(const Value& value, engine::TextMap<T>& field) {
    const JsonObject* object = value.As<JsonObject>();
    if (!object) return;
    for (const auto& [key, item] : *object) MakeNew(item, field[key.View()]);
    for (const auto& [key, item] : *object) {
      From(item, field[key.View()]);
      if constexpr (kIsRecord<T>) {
        if (!field[key.View()]) field.Remove(key.View());
      }
    }
  }
  template <class T>
  static void From(const Value& value, std::map<int32_t, T>& field) {
    const JsonObject* object = value.As<JsonObject>();
    if (!object) return;
    for (const auto& [key, item] : *object) From(item, field[ValueConvert::ToInt(key.View())]);
  }

  // Records of one list are all made before the first is read, so that they find each other. A
  // class of several kinds makes the right one from what is saved: static Ref<T>
  // T::MakeSaved(object). What it gives up on (null) is left out.
  template <class T>
  static void MakeNew(const Value&, T&) {}
  template <class T>
  static void MakeNew(const Value& value, Ref<T>& record) {
    if constexpr (requires(const JsonObject& saved) { T::MakeSaved(saved); }) {
      const JsonObject* saved = value.As<JsonObject>();
      engine::Guarded("a saved record",
                      [&] { record = T::MakeSaved(saved ? *saved : *Make<JsonObject>()); });
    } else {
      record = Make<T>();
    }
  }

  template <class T>
  requires kIsNumber<T>
  void FillOne(T& field) {
    if constexpr (std::is_same_v<T, bool>)
      field = !field;
    else
      field = static_cast<T>(++filled_);
  }
  void FillOne(std::string& field) { field = std::to_string(++filled_); }
  void FillOne(Ref<JsonObject>& row) {
    row = Make<JsonObject>();
    row->SetItem("id", ++filled_);
  }
  template <class T>
  void FillOne(Ref<T>& record) {
    MakeNew(Value(), record);
    if (record) record->Fields(*this);
  }
  template <class T>
  void FillOne(std::vector<T>& field) {
    field.assign(1, T());
    FillOne(field[0]);
  }
  template <class T>
  void FillOne(engine::TextMap<T>& field) {
    field.Clear();
    FillOne(field[std::to_string(++filled_)]);
    if constexpr (kIsRecord<T>) {
      if (!field.At(0).value) field.Clear();  // of a kind that has to be known
    }
  }
  template <class T>
  void FillOne(std::map<int32_t, T>& field) {
    field.clear();
    FillOne(field[++filled_]);
  }

  Way way_;
  JsonObject* into_ = nullptr;
  const JsonObject* from_ = nullptr;
  int32_t filled_ = 1000;
};
