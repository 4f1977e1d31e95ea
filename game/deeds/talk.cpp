// A good talk, and what people say in it.
#include <algorithm>

#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/config_text.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/log/news.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"

namespace {

// Who knows nothing better speaks as he is: patient, kind, merry, curious, restless, hot, proud,
// grudging, cold or solemn.
int32_t WordsOfTemper(const Role& role) {
  constexpr int32_t kPatient = 86217, kTempers = 10, kApart = 15;
  return kPatient + (std::max(role.traits->Same(), 0) + kApart / 2) / kApart % kTempers;
}

// What such people say to the player: a text of several sentences.
int32_t WordsAmong(const Role& player, const Role& role) {
  const int32_t kinds = Relations().KindOf(player, role);
  if (kinds & kRelativeParent) return role.growth->IsChild() ? 84015 : 84016;
  if (kinds & kLover) return Acts::SharedChildren(player, role) > 0 ? 86211 : 84014;
  if (kinds & kRelative) return 86214;
  if (kinds & kHatred) return 86215;
  if (kinds & kMaster) return 86212;
  if (Relations().KindOf(role, player) & kMaster) return 86213;
  if (kinds & kFriend) return 86210;
  const std::string& home = player.location->ClassId();
  const bool isLord = Force::IsLeader(role) || Force::IsLeader(player);  // who pays the others
  const bool isColleague = !home.empty() && home == role.location->ClassId() && !isLord;
  return isColleague ? 86216 : WordsOfTemper(role);
}

// His own sentence comes first, and again after those that others have, too. Who has several of his
// own needs no others; the family has heard them.
Ids SentencesOf(const Role& role) {
  const JsonObject* row = role.Row();
  Ids own = engine::text::Split(ConfigText::ResolveText(row ? row->Text("talk") : ""), '|');
  if (own.size() > 1) return own;
  Ids common = engine::text::Split(GameConfig::Text(WordsAmong(Player::Get(), role)), '|');
  // No two begin with the same one.
  const auto first = static_cast<size_t>(std::max(ValueConvert::ToInt(role.tid), 0));
  std::ranges::rotate(common, common.begin() + static_cast<int64_t>(first % common.size()));
  if (!Player::IsFamily(role)) common.insert(common.begin(), own.front());
  return common;
}

}  // namespace

void Acts::Answer(Role& role) {
  const Ids sentences = SentencesOf(role);
  const int32_t talk = Relations().Get(role, Player::Get()).NextTalk();
  News::Good(sentences[static_cast<size_t>(talk) % sentences.size()], {}, role.Name());
  HearOut(role);
}

void Acts::HearOut(Role& role) {
  Role& player = Player::Get();
  Relations().Get(role, player).AddFeel(kAnswerFeel);
  AppUtil::EmitEvent("role_talk", {&role, &player});
}
