#include "game/online/deliveries.h"

#include <algorithm>

#include "framework/core/app.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/goals/inherit_system.h"
#include "game/log/news.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing_id.h"

namespace {

constexpr const char* kWaiting = "deliveries";  // preferences
constexpr const char* kExpected = "letters_expected";
constexpr int32_t kMostSeparate = 100;  // pieces of what isn't piled

Role* Receiver() {
  const GameSmall* game = FindGame();
  return game && game->Started() && !game->Ending() ? game->FindPlayer() : nullptr;
}

void Keep(const CountList& things) {
  std::string waiting = SecurePrefs::GetString(kWaiting);
  if (!waiting.empty()) waiting += ";";
  SecurePrefs::SetString(kWaiting, waiting + FormatCountList(things));
  SecurePrefs::Save();
}

void Tell(const CountList& things) { News::Good(3251, {GameText::Things(things)}, 3337); }

// By the letters' ids.
Ref<JsonObject> Expected() {
  Ref<JsonObject> letters;
  engine::Guarded("the letters on their way", [&letters] {
    const std::string text = SecurePrefs::GetString(kExpected);
    if (!text.empty()) letters = JsonParser::ParseAs<JsonObject>(text);
  });
  return letters ? letters : Make<JsonObject>();
}

}  // namespace

CountList Deliveries::Sound(const CountList& things) {
  CountList sound;
  for (const auto& [id, count] : things) {
    const bool isThing = ThingId::Table(id) == std::string_view("thing");  // no person, no place
    if (count < 1 || !isThing || !ThingId::Row(id)) continue;
    sound.Set(id, ThingId::IsSeparate(id) ? std::min(count, kMostSeparate) : count);
  }
  return sound;
}

void Deliveries::SetAccountItems(const std::string& items) {
  App::Data()->SetUserItem(FormatCountList(Sound(ParseCountList(items))));
}

void Deliveries::Give(const CountList& things) {
  const CountList sound = Sound(things);
  Role* player = Receiver();
  if (!player) return Keep(sound);
  for (const auto& [id, count] : sound) player->things->Add(id, count);
}

void Deliveries::Import(const CountList& things) {
  const CountList sound = Sound(things);
  if (!Receiver()) return Keep(sound);
  Heirs().Import(sound);
}

void Deliveries::OnGameStart(const Args&) {
  const CountList waiting = ParseCountList(SecurePrefs::GetString(kWaiting));
  if (waiting.Empty() || !Receiver()) return;
  SecurePrefs::SetString(kWaiting, {});
  Import(waiting);
  Tell(waiting);
}

void Deliveries::Expect(const std::string& letterId, const CountList& things) {
  const Ref<JsonObject> letters = Expected();
  letters->SetItem(letterId, FormatCountList(things));
  SecurePrefs::SetString(kExpected, letters->ToText());
}

void Deliveries::Arrive(const std::string& letterId) {
  const Ref<JsonObject> letters = Expected();
  if (!letters->ContainsKey(letterId)) return;
  const CountList things = Sound(ParseCountList(letters->Text(letterId)));
  letters->Remove(letterId);
  SecurePrefs::SetString(kExpected, letters->ToText());
  if (things.Empty()) return;
  Import(things);
  Tell(things);
}
