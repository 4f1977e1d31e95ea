/*
 * Reads and sets the paths of event scripts, and fills the tags in texts with what those paths
 * give. A path is cut at its dot; its head becomes either plain text or an object with variables,
 * which is then asked or told the field. Heads that name a function are caught before that when
 * they are set, and work only on what Events() remembers. That memory is shared by all scripts, so
 * numbered results such as "1" and "2" have to be used before another order or function writes
 * over them.
 */
#include "game/events/script_text.h"

#include <climits>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/events/game_event_system.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/things/thing_factory.h"
#include "game/world/force.h"

namespace {

constexpr const char* kPlayerForceId = "99";
constexpr int kMaxDepth = 8;  // what is remembered may name what is remembered

// What isn't remembered reads as 0 here and as "0" in TextOf.
int64_t VarOf(const std::string& name) { return Events().Var(name); }
std::string TextOf(std::string_view name) { return Events().VarText(name, "0"); }

// ---- what a path begins with ----

// Something remembered: by its number, or by the field's name.
class Memory : public Object, public IVarAccess {
 public:
  // "v3" brings the number "3", which then wins over any field; "v.told" brings none, and the
  // field "told" is the name.
  explicit Memory(std::string number) : number_(std::move(number)) {}

  std::string GetVar(std::string_view key) const override {
    return TextOf(number_.empty() ? key : number_);
  }
  void SetVar(std::string_view key, const std::string& value) override {
    Events().SetVar(number_.empty() ? key : number_, value);
  }

 private:
  std::string number_;
};

struct Head {
  Head(std::string plain) : text(std::move(plain)) {}
  Head(IVarAccess* record, Object* owner) : vars(record), kept(owner) {}
  // A null record, as when nobody is found, leaves a Head with neither object nor text: reading it
  // gives an empty text, and setting it only logs a warning.
  template <class Record>
  Head(Record* record) : Head(record, record) {}

  std::string text;
  IVarAccess* vars = nullptr;
  Ref<Object> kept;  // some are made for the question
};

bool IsFunction(std::string_view name) {
  for (const char* known : {"add", "addv", "div", "switch", "if", "split"}) {
    if (name == known) return true;
  }
  return false;
}

Head DrawWeighted(int32_t count) {
  std::vector<int> weights;
  for (int32_t i = 1; i <= count; ++i) {
    // "wt3" reads the memories "1" to "3". They are 64 bits wide, so large ones are cut down to
    // the range of an int instead of wrapping round.
    weights.push_back(engine::Saturate(VarOf(std::to_string(i))));
  }
  return std::to_string(AppUtil::WeightedIndex(weights));
}

Head Resolve(std::string_view head, int depth = 0) {
  const auto [name, number] = EventVarScript::SplitAtNumber(head);
  // The Head takes its own hold on the new object before the temporary one is let go.
  if (name == "v") return Make<Memory>(number).get();
  if (name.starts_with('v')) {
    // With "100023" remembered as "2", "vr2" turns into "r100023". If "v2" is remembered there,
    // "vv2" turns into itself again and again, and this ends it with an empty text.
    if (depth == kMaxDepth) return std::string();
    return Resolve(name.substr(1) + TextOf(number), depth + 1);
  }
  const int32_t n = ValueConvert::ToInt(number);
  if (name == "r") return Role::Find(number.empty() ? Events().RoleId() : number);
  if (name == "f") return Force::Find(number.empty() ? kPlayerForceId : number);
  if (name == "t") return ThingFactory::Create(number).get();
  if (name == "s") return GameConfig::Text(n);
  if (name == "gv") return GameConfig::GlobalText(n);
  if (name == "d") return std::to_string(AppUtil::RandomFrom(n));
  if (name == "wt") return DrawWeighted(n);
  // A path that starts with its dot, such as ".place", has an empty head and means the running
  // game.
  if (head.empty()) return {&Game(), &Game()};
  return IsFunction(name) ? std::string() : std::string(head);
}

// Both parts are views into the path, which has to outlive them. Anything from a second dot on is
// dropped.
std::pair<std::string_view, std::string_view> SplitPath(std::string_view path) {
  const size_t dot = path.find('.');
  if (dot == path.npos) return {path, {}};
  const std::string_view field = path.substr(dot + 1);
  return {path.substr(0, dot), field.substr(0, field.find('.'))};
}

// ---- small sums ----

void Split(const std::string& list, char separator) {
  // "a;b" is remembered as "1" and "2"; higher numbers from an earlier list stay as they were.
  int64_t piece = 0;
  for (const std::string& text : engine::text::Split(list, separator)) {
    Events().SetVar(std::to_string(++piece), text);
  }
}

int64_t Divide(int64_t value, int64_t by) {
  // The lowest 64-bit number divided by -1 doesn't fit and would be undefined, so that case is
  // multiplied with saturation.
  if (by != 0) return by == -1 ? engine::MultiplySaturated(value, -1) : value / by;
  Log::Error("an event divides by 0");
  return 0;
}

// `value` names what is changed, or is the number that decides.
void RunFunction(const std::string& name, const std::string& number, const std::string& value) {
  const int64_t n = ValueConvert::ToLong(number);
  const auto set = [&value](int64_t result) { Events().SetVar(value, std::to_string(result)); };
  // "add5=told" has the name in the value: 10 under "told" becomes 15.
  if (name == "add") return set(engine::AddSaturated(VarOf(value), n));
  if (name == "addv") return set(engine::AddSaturated(VarOf(value), VarOf(number)));
  if (name == "div") return set(Divide(VarOf(value), n));
  // "switch3=1" copies the memory "2" into "3": the choice counts from 0, the memories from 1.
  if (name == "switch") {
    return Events().SetVar(number, TextOf(std::to_string(ValueConvert::ToLong(value) + 1)));
  }
  // "if5=7" compares the memory "5" with 7 and then overwrites it, with the text of "2" when they
  // are equal and of "1" when not.
  if (name == "if") {
    const bool isSame = VarOf(number) == ValueConvert::ToLong(value);
    return Events().SetVar(number, TextOf(isSame ? "2" : "1"));
  }
  if (name == "split") Split(value, n == 0 ? ';' : ',');
}

// ---- tags ----

// Between braces, beginning with a small letter; "{0}" and "{r}" are none.
bool IsTag(std::string_view text) {
  return text.size() > 1 && text[0] >= 'a' && text[0] <= 'z' && text.find('{') == text.npos;
}

std::string Written(const std::string& value) {
  const std::optional<int64_t> number = engine::ParseLong(value);
  return number ? GameText::BigNumber(*number) : value;
}

// Each tag is asked for once, however often it stands there. What it gives isn't read again: names
// may hold braces, which a format doubles.
std::string Fill(std::string_view text, bool isFormat) {
  engine::TextMap<std::string> known;
  std::string filled;
  while (!text.empty()) {
    const size_t open = text.find('{'), close = text.find('}', open);
    if (close == text.npos) break;
    const std::string_view tag = text.substr(open + 1, close - open - 1);
    // Only the opening brace is passed over, so a real tag further on is still found: in
    // "{a{vr2.name}" the inner one is filled.
    if (!IsTag(tag)) {
      filled += text.substr(0, open + 1);
      text.remove_prefix(open + 1);
      continue;
    }
    if (!known.Contains(tag)) known.Set(tag, Written(EventVarScript::GetValue(tag)));
    std::string value = known.Get(tag);
    // The format that follows turns doubled braces back into single ones, so a brace in a name
    // isn't taken for a placeholder.
    if (isFormat) {
      value = engine::text::Replace(engine::text::Replace(value, "{", "{{"), "}", "}}");
    }
    filled.append(text.substr(0, open)).append(value);
    text.remove_prefix(close + 1);
  }
  return filled.append(text);
}

}  // namespace

std::string EventVarScript::GetValue(std::string_view path) {
  const auto [head, field] = SplitPath(path);
  // Held in a variable because it may be all that keeps the object alive while it answers.
  const Head found = Resolve(head);
  return found.vars ? found.vars->GetVar(field) : found.text;
}

void EventVarScript::SetValue(std::string_view path, const std::string& value) {
  const auto [head, field] = SplitPath(path);
  const auto [name, number] = SplitAtNumber(head);
  if (IsFunction(name)) return RunFunction(name, number, value);
  const Head found = Resolve(head);
  if (found.vars) return found.vars->SetVar(field, value);
  Log::Warning("an event can't set " + std::string(path));
}

// "v3" and "add5" are memory, but "vr2.hp" isn't: its name is "vr", and it leads to a person.
bool EventVarScript::IsMemory(std::string_view path) {
  const std::string name = SplitAtNumber(SplitPath(path).first).first;
  return name == "v" || IsFunction(name);
}

std::string EventVarScript::FormatText(std::string_view text) { return Fill(text, false); }

std::string EventVarScript::FormatText(int32_t textId, const Args& args) {
  const std::string text = News::Words(textId);
  // Tags are filled first and "{0}" after them. Without arguments nothing is formatted, so braces
  // must not be doubled.
  return args.empty() ? Fill(text, false) : GameConfig::FormatText(Fill(text, true), args);
}

// Without a digit or minus sign the whole name comes first and the number is empty.
std::pair<std::string, std::string> EventVarScript::SplitAtNumber(std::string_view name) {
  const size_t at = std::min(name.find_first_of("0123456789-"), name.size());
  return {std::string(name.substr(0, at)), std::string(name.substr(at))};
}
