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
  LanguageCode saved = LanguageCode::None;
  engine::Guarded("reading the saved language",
                  [&saved] { saved = static_cast<LanguageCode>(SecurePrefs::GetInt("lang", -1)); });
  return saved;
}

// The row's text, in English when the language lacks it.
std::string TextIn(const JsonObject& row, LanguageCode language) {
  const std::string found = row.Text(std::to_string(static_cast<int>(language)));
  if (!found.empty() || language == LanguageCode::English) return found;
  return TextIn(row, LanguageCode::English);
}

}  // namespace

void AppUtil::ChooseLanguage(const std::vector<LanguageCode>& supported) {
  if (supported.empty()) return;
  const LanguageCode saved = SavedLanguage();
  if (saved != LanguageCode::None) {
    language_ = saved;
    return;
  }
  LanguageCode system = static_cast<LanguageCode>(engine::Device::Language());
  if (system == LanguageCode::Chinese) system = LanguageCode::ChineseSimplified;
  const bool isSupported = std::find(supported.begin(), supported.end(), system) != supported.end();
  language_ = isSupported ? system : supported.front();
}

std::string AppUtil::Text(std::string_view key) { return Text(key, language_); }

std::string AppUtil::Text(int id) { return Text(std::to_string(id), language_); }

std::string AppUtil::Text(std::string_view key, LanguageCode language) {
  const ConfigSystem* config = App::Config();
  const JsonObject* row = config ? config->GetJson("lang", key) : nullptr;
  if (!row) return "Missing String" + std::string(key);
  std::string found = TextIn(*row, language);
  return found.find('\\') == found.npos ? found : text::Replace(std::move(found), "\\n", "\n");
}

std::string AppUtil::TextZh(std::string_view key) {
  return Text(key, LanguageCode::ChineseSimplified);
}

std::string AppUtil::Format(std::string_view format, const Args& args) {
  bool complete = true;
  std::string result = text::Format(format, args, &complete);
  if (!complete) Log::Error("a format lacks an argument: " + std::string(format));
  return result;
}

std::string AppUtil::Format(int id, const Args& args) { return Format(Text(id), args); }
