// AppUtil's texts in the player's language.
#include <algorithm>

#include "engine/core/text.h"
#include "engine/platform/device.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/data/json.h"
#include "framework/storage/secure_prefs.h"

namespace text = engine::text;

namespace {

LanguageCode SavedLanguage() {
  // Stays None unless the read assigns it, and ChooseLanguage takes None for no saved choice.
  LanguageCode saved = LanguageCode::None;
  engine::Guarded("reading the saved language",
                  [&saved] { saved = static_cast<LanguageCode>(SecurePrefs::GetInt("lang", -1)); });
  return saved;
}

// The row's text, in English when the language lacks it.
std::string TextIn(const JsonObject& row, LanguageCode language) {
  // A row's columns are named by the number of the language. The second call asks for English and
  // returns what it finds, even an empty text, so the recursion ends there.
  const std::string found = row.Text(std::to_string(static_cast<int>(language)));
  if (!found.empty() || language == LanguageCode::English) return found;
  return TextIn(row, LanguageCode::English);
}

// A part of a text in double brackets is left out when a placeholder in it gets no text or an
// amount of 0: "{0} joined you.[[ Power {1}.]]".
bool IsNothing(const Value& arg) {
  // The written form decides, so the text "0" counts as nothing just as an amount does, while "0%"
  // is kept.
  const std::string written = engine::ToText(arg);
  return written.empty() || written == "0" || written == "+0" || written == "-0";
}

bool IsFilled(std::string_view part, const Args& args) {
  for (size_t at = part.find('{'); at != part.npos; at = part.find('{', at + 1)) {
    const size_t index = static_cast<size_t>(part[at + 1] - '0');
    // An index past the arguments leaves the part in, so that Format meets the placeholder and
    // reports the lack. A character below '0' wraps to a huge index and is passed over the same
    // way.
    if (index < args.size() && IsNothing(args[index])) return false;
  }
  return true;
}

// Moves the text before each "[[" to the result, then the part without its brackets if it is
// filled, and cuts both off the front of the view. With "Ann" and 0, "{0} joined you.[[ Power
// {1}.]]" becomes "{0} joined you."; with "Ann" and 5 it becomes "{0} joined you. Power {1}.".
std::string WithoutEmptyParts(std::string_view format, const Args& args) {
  std::string kept;
  size_t start = format.find("[[");
  for (; start != format.npos; start = format.find("[[")) {
    const size_t end = format.find("]]", start);
    // An opening without its end stops the loop, and the rest stays as written, brackets included.
    if (end == format.npos) break;
    kept += format.substr(0, start);
    const std::string_view part = format.substr(start + 2, end - start - 2);
    if (IsFilled(part, args)) kept += part;
    format.remove_prefix(end + 2);
  }
  return kept += format;
}

}  // namespace

void AppUtil::ChooseLanguage(const std::vector<LanguageCode>& supported) {
  // An empty list leaves the language as it was; front() below needs at least one entry.
  if (supported.empty()) return;
  const LanguageCode saved = SavedLanguage();
  if (saved != LanguageCode::None) {
    language_ = saved;
    return;
  }
  LanguageCode system = static_cast<LanguageCode>(engine::Device::Language());
  // Chinese without a script counts as simplified, and this must come before the search in the
  // supported ones.
  if (system == LanguageCode::Chinese) system = LanguageCode::ChineseSimplified;
  const bool isSupported = std::find(supported.begin(), supported.end(), system) != supported.end();
  language_ = isSupported ? system : supported.front();
}

std::string AppUtil::Text(std::string_view key) { return Text(key, language_); }

std::string AppUtil::Text(int id) { return Text(std::to_string(id), language_); }

std::string AppUtil::Text(std::string_view key, LanguageCode language) {
  const ConfigSystem* config = App::Config();
  const JsonObject* row = config ? config->GetJson("lang", key) : nullptr;
  // The key in the text shows on the screen which entry is lacking. The same text appears while
  // there is no configuration system.
  if (!row) return "Missing String" + std::string(key);
  std::string found = TextIn(*row, language);
  // Tables write a line break as a backslash and an "n"; a text without a backslash skips the
  // replacement.
  return found.find('\\') == found.npos ? found : text::Replace(std::move(found), "\\n", "\n");
}

std::string AppUtil::TextZh(std::string_view key) {
  return Text(key, LanguageCode::ChineseSimplified);
}

std::string AppUtil::Format(std::string_view format, const Args& args) {
  bool complete = true;
  // Parts are dropped before the arguments go in, so double brackets inside an argument, such as a
  // player's name, stay untouched.
  std::string result = text::Format(WithoutEmptyParts(format, args), args, &complete);
  if (!complete) Log::Error("a format lacks an argument: " + std::string(format));
  return result;
}

std::string AppUtil::Format(int id, const Args& args) { return Format(Text(id), args); }
