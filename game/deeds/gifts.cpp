/*
 * Moves things from a giver to a receiver, values them, and turns that value into feeling.
 * GiveGift runs the whole path: GiveThing moves the things and sums up a Worth, FeelFor makes a
 * capped gain of it, and the gain goes into the receiver's relation to the giver. The Worth counts
 * what was really given, so the news, the feeling and the event agree even if the giver had less
 * than was asked. A trial run of GiveThing yields the same Worth and leaves both sides as they
 * were.
 */
#include <algorithm>

#include "engine/core/numbers.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/value_convert.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/deeds/acts.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/relations/feelings.h"
#include "game/relations/relation_record.h"
#include "game/relations/relation_system.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/upgradable_thing.h"

namespace {

// How much dearer his favourite things are to somebody: "3303-3;3401-1.5".
engine::TextMap<float> Likes(const Role& role) {
  // Keyed by the id of the thing, so the example gives 3303 a factor of 3 and 3401 one of 1.5.
  // What is missing here counts at its plain price.
  engine::TextMap<float> likes;
  const JsonObject* row = role.Row();
  if (!row) return likes;
  AppUtil::SplitEntries(row->Text("like"), [&likes](const std::vector<std::string>& fields) {
    if (fields.size() > 1) likes.Set(fields[0], ValueConvert::ToFloat(fields[1]));
  });
  return likes;
}

// What parents give goes on, and so does what the player is given. Others use theirs up.
bool Keeps(const Role& receiver, const Role& giver) {
  return receiver.IsPlayer() || Relations().IsParent(giver, receiver);
}

// A unique thing changes hands itself, while others are taken away and made anew from their id.
// The caller must hold a reference, since the thing is still read after its removal.
void HandOn(Role& giver, Thing& thing, int32_t count, Role& receiver) {
  if (thing.IsUnique()) {
    thing.SetCanEquip(true);
    CountList one;
    one.Set(thing.Key(), count);
    return giver.things->GiveTo(one, receiver);
  }
  giver.things->RemoveByKey(std::string(thing.Key()), count);
  const Ref<Thing> added = receiver.things->Add(thing.tid, count);
  auto* theirs = dynamic_cast<UpgradableThing*>(added.get());
  // The new thing knows nothing of the old one's upgrades, so level and star are carried over by
  // hand.
  if (const auto* ours = dynamic_cast<const UpgradableThing*>(&thing); ours && theirs) {
    theirs->SetGrade(static_cast<float>(ours->Level()), ours->Star());
  }
}

}  // namespace

Acts::Worth Acts::GiveThing(Role& giver, const CountList& gift, Role& receiver, bool isTrial) {
  const engine::TextMap<float> likes = Likes(receiver);
  const bool isKept = Keeps(receiver, giver);
  int64_t price = 0, liked = 0;
  Worth worth;
  for (const auto& [key, asked] : gift) {
    const Ref<Thing> thing = giver.things->FindByKey(key);
    // Asked for 5 with 3 in stock, he gives 3; a key he does not have gives 0 and is passed over.
    const int32_t count = thing ? std::min(asked, thing->Count()) : 0;
    if (count < 1) continue;
    const int64_t value = int64_t{thing->Price()} * count;
    const float* factor = likes.Find(thing->tid);
    price += value;
    // Three things at 100 with a factor of 1.5 add 300 to the price and 450 to what is liked.
    liked += factor ? engine::Truncate(*factor * static_cast<float>(value)) : value;
    worth.given[thing->tid] += count;
    if (isTrial) continue;
    if (isKept) {
      HandOn(giver, *thing, count, receiver);
    } else {
      giver.things->RemoveByKey(key, count);
    }
  }
  worth.price = engine::Saturate(price);
  worth.liked = engine::Saturate(liked);
  return worth;
}

static std::string Describe(const Acts::Worth& worth) {
  constexpr size_t kMostNames = 3;
  constexpr int32_t kManyThings = 87545;
  if (worth.given.Count() <= kMostNames) return GameText::Things(worth.given);
  return GameConfig::Format(kManyThings, {GameText::BigNumber(worth.price)});
}

// The smallest of three wins: a gain of 80 with a most of 50 and 60 left to feel gives 50. Without
// a most, the gain stands in for it and sets no limit.
int32_t Acts::FeelFor(const Worth& worth, const Role& giver, const Role& receiver,
                      std::optional<int32_t> most) {
  const int32_t gain = engine::Truncate(Feelings::Gain(giver, worth.liked, receiver));
  return std::min({gain, most.value_or(gain), Relations().FeelLeft(receiver, giver)});
}

int32_t Acts::GiveGift(Role& giver, const CountList& gift, Role& receiver,
                       std::optional<int32_t> most) {
  const Worth worth = GiveThing(giver, gift, receiver);
  const Ref<RelationRecord> relation(&Relations().Get(receiver, giver));
  const int32_t feel = FeelFor(worth, giver, receiver, most);
  const News::Page page;
  const Place* home = Place::Of(giver);
  if ((home && Player::Commands(*home)) || Player::HearsOf(giver) || Player::HearsOf(receiver)) {
    constexpr int32_t kContact = 3142, kHearsay = 87501, kGift = 3150, kSpentCoin = 86200;
    // Money alone, to somebody who does not keep it, is told as spent and not as a gift.
    const bool isSpent =
        worth.given.Count() == 1 && worth.given.Contains(kMoneyId) && !Keeps(receiver, giver);
    const bool isOurs = Player::InForce(giver);
    const bool isGood = isOurs || receiver.IsPlayer();
    News::Tell(isGood ? EventLogKind::Good : EventLogKind::Log, isSpent ? kSpentCoin : kGift,
               {receiver.Name(), Describe(worth), feel, giver.Name()},
               isOurs || Player::InForce(receiver) ? kContact : kHearsay);
  }
  relation->AddFeel(feel);
  AppUtil::EmitEvent("role_give", {&giver, &receiver, FormatCountList(worth.given)});
  return feel;
}
