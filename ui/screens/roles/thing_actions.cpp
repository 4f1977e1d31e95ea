/*
 * Decides what follows when the player uses, toggles, learns, sells or cures something. Use and
 * Toggle look at the thing's kind and pass it to the helper for that kind, whose casts rely on
 * this choice. Many paths only open a window or a question and return; the rest happens in
 * callbacks, which therefore hold their things with a Ref. Items end in UseTimes, which refuses a
 * use that would be wasted.
 */
#include "ui/screens/roles/thing_actions.h"

#include <algorithm>

#include "framework/data/game_config.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/deeds/trade.h"
#include "game/log/news.h"
#include "game/places/place.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_gear.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_location.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/equip_thing.h"
#include "game/things/item_thing.h"
#include "game/things/role_state_thing.h"
#include "game/things/shop_system.h"
#include "game/things/skill_record.h"
#include "game/things/small_things.h"
#include "game/things/thing_system.h"
#include "game/things/upgradable_thing.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/roles/ui_dialog_give.h"
#include "ui/screens/roles/ui_property_thing.h"
#include "ui/screens/roles/ui_thing_info.h"
#include "ui/screens/roles/ui_thing_select.h"

namespace {

std::string Text(int32_t id) { return GameConfig::Text(id); }

// One window for both: the thing's key, and whose it is.
void ShowSkillUp(const Thing& skill, const Role& owner) {
  GameHelper::ShowWindow("UISkillUp", skill.Key() + ";" + owner.tid);
}

void UseItem(Thing& item, int32_t n) {
  // Without a target UseTimes takes the player himself.
  if (item.IsPlayerOnly()) return ThingActions::UseTimes(item, n, nullptr);
  const RoleList team = item.FindOwner()->team->Roles();
  // Nobody to choose from, so the owner gets it without a window.
  if (team.size() < 2) return ThingActions::UseTimes(item, n, item.FindOwner());
  const Ref<Thing> thing = &item;
  UIThingSelect::Select({.things = {team.begin(), team.end()},
                         .title = Text(3714),
                         .onChosen = [thing, n](const auto& chosen) {
                           // If what was chosen were no role, the cast would give null, and
                           // UseTimes would fall back on the player.
                           ThingActions::UseTimes(*thing, n,
                                                  dynamic_cast<Role*>(chosen.front().get()));
                         }});
}

void AskHowMany(ItemThing& item) {
  if (!Uses().CanUse(item.tid)) return Screen::Tip(4116);
  const auto [money, mind] = item.PriceOfWork();
  // The price is asked for only while this round's work is still undone, and a yes uses the item
  // once. Without a price, or once it is done, the item goes on like any other.
  if (money + mind > 0 && !item.IsDoneForThisRound()) {
    Ids price;
    if (money > 0) price.push_back(GameText::Change("money", -money));
    if (mind > 0) price.push_back(GameText::Change("mind", -mind));
    return Screen::Ask({.text = GameConfig::Format(85010, {item.Name(), GameText::List(price)}),
                        .no = "",
                        .onYes = [thing = Ref(&item)] { UseItem(*thing, 1); }});
  }
  // The amount is asked only if the row has "multi" at 1 and there is more than one; otherwise a
  // single piece is used at once.
  const bool several = item.Row() && item.Row()->Int("multi") == 1 && item.Count() > 1;
  if (!several) return UseItem(item, 1);
  const Ref<Thing> thing = &item;
  UIDialogGive* dialog = UIDialogGive::ShowNum(item.Key(), item.Count(), Text(3814),
                                               [thing](int n) { UseItem(*thing, n); });
  dialog->textMoney->SetTextFormatId(3815, {item.Count()});
}

void AskToBuyCure(const RoleStateThing& state, Thing& cure) {
  // The patient is held by himself, not by way of his state, which may be gone by the time the
  // question is answered.
  const Ref<Role> patient = state.FindOwner();
  const auto take = [patient, cure = Ref(&cure)] {
    Role& payer = Player::Get();
    if (!Trade::Buy(payer, *cure)) return;
    // The bought piece is looked up among the payer's things, for it is he who owns it, while the
    // patient is the one it works on.
    if (const Ref<Thing> bought = payer.things->Find(cure->tid)) bought->Use(*patient);
  };
  Screen::Ask({.text = GameConfig::Format(84901, {state.Name(), cure.Name(), Trade::PriceOf(cure)}),
               .no = "",
               .onYes = take,
               .other = Text(2060),
               .onOther = [patient] { GameHelper::ShowShopFor(*patient); }});
}

void Rename(Thing& thing) {
  constexpr int32_t kLongest = 10;
  const Ref<Thing> named = &thing;
  Screen::AskText({.title = Text(3557),
                   .maxLength = kLongest,
                   .onText =
                       [named](const std::string& text) {
                         // An empty text changes nothing but brings news of it; an invalid one is
                         // replaced by text 3336 before the name is set.
                         if (text.empty()) return News::Bad(3558, {}, named->Name());
                         named->SetName(GameConfig::IsValidName(text) ? text : Text(3336));
                         News::Good(3559, {}, named->Name());
                       },
                   .initial = thing.ConfigName()});
}

void ToggleSkill(SkillRecord& skill) {
  // Fixed before anything changes, since both the skill and its basic one are set to it.
  const bool on = !skill.Equipped();
  switch (skill.Type()) {
    case SkillType::Basic:
      return Screen::Tip(5067);
    case SkillType::Advance: {  // the basic one of its weapon goes along
      // Ids of basic skills run from 1001 in the order of the weapon kinds: kind 2 needs 1003. If
      // the owner doesn't have it, he gets a tip and nothing is changed.
      const std::string basicId = std::to_string(1001 + static_cast<int32_t>(skill.WeaponKind()));
      Thing* basic = skill.FindOwner()->things->FindByKey(basicId);
      if (!basic || basic->Count() < 1) return Screen::Tip(76962);
      basic->SetEquipped(on);
      break;
    }
    default:
      break;
  }
  // Whatever is in use has to be found before SetEquipped, which may take it off. Afterwards it is
  // asked again, and the tip appears only if the new skill really pushed the old one aside.
  const std::vector<Ref<SkillRecord>> known = skill.FindOwner()->gear->Skills(skill.Type());
  const auto used = std::ranges::find_if(known, [](const auto& each) { return each->Equipped(); });
  skill.SetEquipped(on);
  constexpr int32_t kPutAside = 87553;
  if (on && used != known.end() && !(*used)->Equipped()) Screen::Tip(kPutAside, {(*used)->Name()});
}

void ShowEquip(EquipThing& equip) {
  const auto sell = [equip = Ref(&equip)] { GameHelper::SellEquip(*equip); };
  // Things for the body are only put on here and never taken off; everything else is switched
  // over.
  const auto wear = [equip = Ref(&equip)] {
    if (ThingActions::IsWornOnBody(*equip)) {
      const int32_t level = Player::Get().growth->Level();
      // Whoever has reached the highest level may wear a piece of any level.
      if (level < equip->Level() && level < RoleGrowth::MaxLevel()) {
        return Screen::Tip(87005, {equip->Level()});
      }
      equip->SetEquipped(true);
      return GameHelper::ShowRole("", 1);
    }
    equip->SetEquipped(!equip->Equipped());
    Screen::Tip(equip->Equipped() ? 76904 : 76905, {equip->Name()});
  };
  if (!UIPropertyThing::ShowEquip(equip, sell, wear)) wear();  // there is nothing to tell of it
}

// "Goose Hat (you are wearing it), Hot Chestnut x2"; of many how many there are, and the best.
std::string NamesOf(const std::vector<Ref<EquipThing>>& equips) {
  // Pieces are counted by name, and a worn one goes under a name of its own. Two hats, a sword, a
  // ring and boots are four names, so the text tells of 5 pieces and the one with the most power.
  constexpr size_t kMostNames = 3;
  CountList counts;
  for (const Ref<EquipThing>& equip : equips) {
    const std::string name =
        equip->Equipped() ? GameConfig::Format(4065, {equip->Name()}) : equip->Name();
    counts.Set(name, counts.Get(name) + 1);
  }
  if (counts.Count() > kMostNames) {
    const EquipThing& best = **std::ranges::max_element(equips, {}, &EquipThing::Power);
    return GameConfig::Format(85002, {equips.size(), best.Name()});
  }
  Ids names;
  for (const auto& [name, count] : counts) {
    names.push_back(count == 1 ? name : GameConfig::Format(78862, {name, count}));
  }
  return GameText::Names(names);
}

}  // namespace

bool ThingActions::IsWornOnBody(const Thing& equip) {
  // Compares slot numbers, so it depends on the enum having all slots of the body before
  // HideWeapon.
  return equip.SubKind() < static_cast<int32_t>(EquipSlot::HideWeapon);
}

void ThingActions::ShowInfo(Thing& thing, bool properties) {
  if (properties) {
    UIPropertyThing::ShowThing(thing);
  } else {
    UIThingInfo::ShowThing(thing);
  }
}

// Three ways in order of effort: a cure of his own, one from the shop, then somebody who holds
// one. The first that works ends the search, and his own things are gone through for all cures
// before the shop is looked at.
void ThingActions::SeekCure(const RoleStateThing& state) {
  const Ids cures = state.Cures();
  for (const std::string& cure : cures) {
    if (const Ref<Thing> own = state.FindOwner()->things->Find(cure)) {
      return own->Use(*state.FindOwner());
    }
  }
  Ids holders;
  for (const std::string& cure : cures) {
    const Ref<Thing> goods = Shop().Count(cure) > 0 ? Shop().Goods(cure) : nullptr;
    // Holders are merely gathered in this loop, so a later cure that the shop has still goes
    // before people who hold an earlier one.
    if (goods) return AskToBuyCure(state, *goods);
    for (const std::string& id : AllRoles().rows->HoldersOf(cure)) holders.push_back(id);
  }
  // A holder for whom FindMade gives null stays in the list, as nothing is known of a prison.
  std::erase_if(holders, [](const std::string& id) {
    const Role* holder = Role::FindMade(id);
    return id == kPlayerId || (holder && holder->location->IsInPrison());  // nobody gets to him
  });
  if (holders.empty()) return Screen::Tip(4062);
  // Somebody who holds two cures may be listed twice, which makes no difference to the search for
  // the least power.
  const auto weakest = std::ranges::min_element(
      holders, {}, [](const std::string& id) { return AllRoles().rows->PowerOf(id); });
  GameHelper::TryFindRole(*state.FindOwner(), *weakest);
}

void ThingActions::Use(Thing& thing) {
  switch (thing.Kind()) {
    case ThingKind::Skill:
      return ShowSkillUp(thing, *thing.FindOwner());
    case ThingKind::Equipment:
      GameHelper::ShowWindow("UIDialogEquip", thing.Key());
      return;
    case ThingKind::Item:
      return AskHowMany(static_cast<ItemThing&>(thing));
    case ThingKind::RoleState:
      return SeekCure(static_cast<RoleStateThing&>(thing));
    case ThingKind::Baby:
      return Rename(thing);
    default:
      return;
  }
}

void ThingActions::Toggle(Thing& thing) {
  if (!thing.CanEquip()) return Screen::Tip(3515);
  switch (thing.Kind()) {
    case ThingKind::Skill:
      return ToggleSkill(static_cast<SkillRecord&>(thing));
    case ThingKind::Baby:
      thing.SetEquipped(!thing.Equipped());
      return Screen::Tip(thing.Equipped() ? 3555 : 3556, {thing.Name()});
    case ThingKind::Equipment:
      return ShowEquip(static_cast<EquipThing&>(thing));
    default:
      return ShowInfo(thing, false);
  }
}

bool ThingActions::IsPupils(const Thing& skill) {
  const Role* owner = skill.FindOwner();
  return skill.Kind() == ThingKind::Skill && owner && IsPupil(*owner);
}
// The player is nobody's pupil. Others are if they are in his team or if their home is a place
// that he commands; without a home only the team counts.
bool ThingActions::IsPupil(const Role& role) {
  const Place* home = Place::Of(role);
  return !role.IsPlayer() && (Player::InTeam(role) || (home && Player::Commands(*home)));
}

// The skill needs an owner and must be an UpgradableThing, for the cast isn't checked.
void ThingActions::Learn(Thing& skill) {
  Role& owner = *skill.FindOwner();
  const Role& player = Player::Get();
  const auto& taught = static_cast<const UpgradableThing&>(skill);
  if (const auto* mine = dynamic_cast<const UpgradableThing*>(player.things->Find(skill.tid))) {
    if (!mine->CanLevelUp()) return Screen::Tip(2023);
    // If he has the skill already, he practises his own up to the teacher's: his 3 against 5 opens
    // the window, his 5 against 5 brings a refusal. Only a skill he lacks gets to Trade::Learn.
    if (mine->Level() < taught.Level()) return ShowSkillUp(*mine, player);
    return News::Bad(3812, {owner.Name()}, 3219);
  }
  Trade::Learn(skill);
}

void ThingActions::AskToSell(const std::vector<Ref<EquipThing>>& equips,
                             const VoidCallback& onSold) {
  if (equips.empty()) return;
  Screen::Ask({.text = GameConfig::Format(
                   4064, {NamesOf(equips), GameText::BigNumber(Trade::WorthOf(equips))}),
               .no = "",
               .onYes = [equips, onSold] {
                 // Called before the sale, so whoever passes onSold still finds the pieces unsold.
                 onSold();
                 GameHelper::SellEquips(equips);
               }});
}

bool ThingActions::IsWasted(const Thing& thing, const Role& who) {
  const std::string what = thing.Row()->Text("param1");
  if (thing.SubKind() == static_cast<int32_t>(ItemThing::Type::Attr)) {
    const RoleBody& body = *who.body;
    // Such a thing restores both, so it is wasted only when health and stamina have each reached
    // HpMax.
    if (what == "hp") return body.Hp() >= body.HpMax() && body.Sp() >= body.HpMax();
    if (what == "morale") return body.Morale() >= RoleBody::MoraleMax();
    if (what == "exp") return who.growth->Level() >= RoleGrowth::MaxLevel();
    return what == "fp" && body.Fp() >= body.FpMax();
  }
  // What stands before "=-" is the id of an illness: "123=-1" looks for 123 and is wasted if he
  // has none of it. Without "=-" the answer is false, and the use goes ahead.
  const size_t takes = what.find("=-");
  return takes != what.npos && who.things->Count(what.substr(0, takes)) < 1;
}

void ThingActions::UseTimes(Thing& thing, int32_t n, Role* target) {
  // Keeps the thing alive, as its last use may take it away from its owner while the loop still
  // asks for its count.
  const Ref<Thing> self = &thing;
  Role& who = target ? *target : Player::Get();
  if (IsWasted(thing, who)) return Screen::Tip(85021, {thing.Name(), who.Name()});
  if (n == 1) return self->Use(who);
  const News::Page page;
  const ItemThing::Sum sum;
  for (int32_t i = 0; i < n && self->Count() > 0; ++i) {
    // An earlier use may have filled him up, so the remaining pieces are spared. The first round
    // needs no check, having had it above.
    if (i > 0 && IsWasted(*self, who)) return;
    self->Use(who);
    if (!Uses().CanUse(self->tid)) return Screen::Tip(4116);
  }
}
