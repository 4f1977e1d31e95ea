// A row of a table, matches of a regular expression, and a record read from JSON, all in the log.
#include "engine/core/regex.h"
#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/json_mapper.h"

namespace {

// Two scripts that share nothing but the log. This one waits for the app to start, looks up one
// row of a table by its id and logs two of its fields; table, id and fields can be set in the
// scene. TestEvent does its work in Init, without waiting: it searches a text with a regular
// expression and then maps JSON that doesn't fit the record.
class TestConfigSystem : public engine::Script {
 public:
  std::string table = "lang";
  std::string id = "1";
  std::string field1 = "10";
  std::string field2 = "40";

 protected:
  void OnStarted() override { StartTask(Run()); }

 private:
  Task<> Run() {
    Task<> start = App::WaitStart();
    co_await start;
    const JsonObject* row = App::Config()->GetJson(table, id);
    // A missing row gives empty texts instead of a fault, so the line would then read "lang[1]:
    // 10=, 40=".
    const auto value = [row](const std::string& field) { return row ? row->Text(field) : ""; };
    Log::Info(AppUtil::Format("{0}[{1}]: {2}={3}, {4}={5}",
                              {table, id, field1, value(field1), field2, value(field2)}));
  }
};
const auto configType = engine::Register<TestConfigSystem, engine::Script>("TestConfigSystem")
                            .Fields<&TestConfigSystem::table, &TestConfigSystem::id,
                                    &TestConfigSystem::field1, &TestConfigSystem::field2>();

struct EventData : Object {
  std::string x;
  int y = 0;
};
const auto dataType =
    engine::Register<EventData>("TestEvent.Data").Fields<&EventData::x, &EventData::y>();

struct EventRoot : Object {
  std::vector<Ref<EventData>> list;
  int number = 0;
  std::string text;
};
// In JSON, number and text go by the shorter names "i" and "s"; only list keeps its own.
const auto rootType = engine::Register<EventRoot>("TestEvent.Root")
                          .Fields<&EventRoot::list>()
                          .Field("i", &EventRoot::number)
                          .Field("s", &EventRoot::text);

class TestEvent : public BaseScript {
 public:
  void Init() override {
    BaseScript::Init();
    // The braces are looked at but are not part of the match. Inside them a small letter and at
    // least one more character must follow, so {0}, {1}, {2} and {3} drop out, [bbb has no brace
    // before it, and "tttt2,r221" is logged.
    const engine::Regex pattern(R"((?<={)[a-z][^{}]+(?=}))");
    std::vector<std::string> found;
    for (const auto& match : pattern.FindAll("[aaa]{0}{tttt2}{1}[bbb{3}]{2}{r221}")) {
      found.emplace_back(match.text);
    }
    Log::Info(engine::text::Join(found, ","));
    try {
      // "a" and "b" are no fields of the record; the object given for "list" is what raises the
      // fault.
      JsonMapper::FillKnown(*Make<EventRoot>(), *JsonParser::ParseAs<JsonObject>(
                                                    R"({"a":null,"b":{"c":3},"list":{}})"));
    } catch (const std::invalid_argument& fault) {  // an object is no list
      Log::Info(fault.what());
    }
  }
};
const auto eventType = engine::Register<TestEvent, BaseScript>("TestEvent");

}  // namespace
