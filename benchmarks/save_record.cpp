/*
 * Builds a large JSON text out of made-up characters, their things and feelings, and a long log.
 * SaveRecord makes it at the first call and keeps it, so callers should fetch it before they start
 * a clock. All numbers come from one generator with a fixed seed, drawn in the order in which the
 * functions call each other. One more draw anywhere changes everything after it, and with it what
 * the figures are measured on.
 */
#include "benchmarks/save_record.h"

#include "engine/core/random.h"
#include "framework/data/json.h"

namespace {

// A global, so SaveRecord must not be called while static variables of other files are still being
// initialised: this might not be ready yet.
engine::Random dice(20);

Ref<JsonObject> Attributes(std::initializer_list<const char*> keys) {
  const Ref<JsonObject> object = Make<JsonObject>();
  for (const char* key : keys) object->SetItem(key, dice.Range(1, 50000));
  return object;
}

Ref<JsonObject> Thing(int id) {
  const Ref<JsonObject> thing = Make<JsonObject>();
  thing->SetItem("tid", std::to_string(id));
  // Things below 2000 carry more fields than the others, so the objects differ in size and shape.
  if (id < 2000) {
    thing->SetItem("prop", Attributes({"atk", "crit", "hit"}));
    thing->SetItem("level", dice.Range(1, 90));
    // Gives fractions such as 0.437, so that the text holds more than whole numbers.
    thing->SetItem("prog", dice.Range(0, 1000) / 1000.0);
  }
  // The thousands of the number: 3451 is of type 3.
  thing->SetItem("type", id / 1000);
  thing->SetItem("count", dice.Range(1, 5000));
  return thing;
}

Ref<JsonObject> Character(int id) {
  const Ref<JsonObject> character = Make<JsonObject>();
  character->SetItem("tid", std::to_string(id));
  character->SetItem("prop", Attributes({"fpmax", "force", "wisdom", "cmd", "politics", "speed"}));
  character->SetItem("name", "欧阳清风");
  for (const char* key : {"type", "age", "life", "good", "initPower", "fp", "level", "sex"}) {
    character->SetItem(key, dice.Range(0, 3000));
  }
  const Ref<JsonObject> things = Make<JsonObject>();
  for (int i = 0; i < 40; ++i) {
    // A number can be drawn twice; its key is then simply set again.
    const int thing = dice.Range(1001, 9999);
    things->SetItem(std::to_string(thing), Thing(thing));
  }
  character->SetItem("things", things);
  const Ref<JsonObject> feelings = Make<JsonObject>();
  for (int i = 0; i < 30; ++i) {
    // These numbers lie within those that Make5MB gives out, 100001 to 101680, so each feeling is
    // for a character of the record.
    feelings->SetItem(std::to_string(dice.Range(100001, 101001)), dice.Range(-10000, 10000));
  }
  character->SetItem("rela", feelings);
  return character;
}

std::string Make5MB() {
  const Ref<JsonObject> record = Make<JsonObject>();
  const Ref<JsonObject> characters = Make<JsonObject>();
  for (int i = 0; i < 1680; ++i) {
    const int id = 100001 + i;
    characters->SetItem(std::to_string(id), Character(id));
  }
  record->SetItem("role", characters);

  std::string log;
  for (int i = 0; i < 4000; ++i) {
    // Characters of several bytes, and line breaks that JSON has to escape, in one string of 4000
    // lines.
    log += "<color=#00FF00>欧阳清风</color> 在青石镇切磋获胜，名望 +" + std::to_string(i) + "\n";
  }
  record->SetItem("log", log);
  return JsonParser::ToJson(record);
}

}  // namespace

const std::string& SaveRecord() {
  static const std::string text = Make5MB();
  return text;
}
