/*
 * Ties a record to its table row and to its saved form. The column, name, description and icon
 * readers go through Row, so a row given by SetRow reaches them too. Serialize and Deserialize
 * settle which JSON object is used and leave the members to Write and Read, which subclasses
 * extend.
 */
#include "framework/data/config_object.h"

#include <algorithm>

#include "engine/core/type_info.h"
#include "engine/render/sprite.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"

JsonObject* ConfigObject::Row() const {
  // A row once found stays, even when tid changes afterwards; SetRow(nullptr) makes the next read
  // look it up again.
  if (!row_) row_ = App::Config()->GetJson(TableName(), tid);
  return row_;
}

void ConfigObject::SetRow(JsonObject* row) { row_ = row; }

std::string ConfigObject::TableName() const {
  std::string name(engine::TypeInfo::NameOf(*this));
  // Only A to Z are changed, so a class "SoundItem" would read the table "sounditem".
  std::transform(name.begin(), name.end(), name.begin(),
                 [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
  return name;
}

int32_t ConfigObject::RowInt(std::string_view column) const {
  const JsonObject* row = Row();
  return row ? row->Int(column) : 0;
}
std::string ConfigObject::RowText(std::string_view column) const {
  const JsonObject* row = Row();
  return row ? row->Text(column) : "";
}

std::string ConfigObject::ConfigName() const { return ConfigText::Name(Row()); }
std::string ConfigObject::ConfigDesc() const { return ConfigText::Desc(Row()); }
std::string ConfigObject::IconName() const { return ConfigText::IconName(Row()); }
Ref<engine::Sprite> ConfigObject::Icon() const { return ConfigText::IconOf(IconName()); }

std::string ConfigObject::Serialize(JsonObject* into) {
  const Ref<JsonObject> object = into ? Ref(into) : Make<JsonObject>();
  Write(*object);
  return into ? std::string() : JsonParser::ToJson(object);
}

void ConfigObject::Deserialize(const std::string& text, JsonObject* from) {
  const Ref<JsonObject> object = from ? Ref(from) : JsonParser::ParseAs<JsonObject>(text);
  // When the text yields no object, Read gets an empty one and so meets missing members instead of
  // null.
  Read(object ? *object : *Make<JsonObject>());
}

void ConfigObject::Write(JsonObject& into) const { into.SetItem("tid", tid); }
void ConfigObject::Read(const JsonObject& from) { tid = from.Text("tid"); }

bool ConfigObject::NeedSerialize() const {
  if (needCheck_) needSerialize_ = CheckNeedSerialize();
  return needSerialize_;
}
