// What an event takes from whom it is about, so that he hears the price before he answers.
#include <algorithm>
#include <cstdint>

#include "engine/core/text.h"
#include "framework/data/value_convert.h"
#include "game/events/game_event.h"
#include "game/events/game_event_system.h"
#include "game/events/script_text.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"

namespace {

// Empty: nothing that one pays with, such as health or fame.
std::string PaidWith(const std::string& word) {
  // The words for money and food become thing ids, so that they add up with the same things named
  // by number.
  if (word == "money") return kMoneyId;
  if (word == "food") return kFoodId;
  // An empty word has to be ruled out by itself, since the search for a character other than a
  // digit finds none there either.
  const bool isThing = !word.empty() && word.find_first_not_of("0123456789") == std::string::npos;
  return isThing || word == "mind" ? word : "";
}

// "5", "5 9" (by chance), "v2", "%20" of what he has.
Stake StakeOf(const std::string& id, const std::string& amount) {
  // Changes are written from his side: "-5" is a loss of 5, while a gain counts as 0.
  const auto loss = [](const std::string& number) {
    const int64_t change =
        ValueConvert::ToLong(number[0] == 'v' ? EventVarScript::GetValue(number) : number);
    return std::max<int64_t>(-change, 0);
  };
  if (amount.starts_with('%')) {
    const int64_t owned = std::max(Events().GetRole().things->Count(id), 0);
    // Whole numbers, rounded down: "%-20" of 45 is 9.
    const int64_t part = owned * loss(amount.substr(1)) / 100;
    return {part, part};
  }
  const std::vector<std::string> bounds = engine::text::Split(amount, ' ');
  // The bounds may come in either order, and a single one serves as both: "-9 -5" gives 5 to 9, "3
  // -9" gives 0 to 9. The braces matter: with a list minmax() returns values, with two temporaries
  // it would return references to them.
  const auto [least, most] = std::minmax({loss(bounds.front()), loss(bounds.back())});
  return {least, most};
}

void Add(Stakes& all, const Stakes& more) {
  for (const auto& [id, stake] : more) {
    // A thing not seen before starts at 0 to 0.
    Stake& sum = all[id];
    sum = {sum.least + stake.least, sum.most + stake.most};
  }
}

// Of several ways it will be one.
Stakes OneOf(const std::vector<Stakes>& ways) {
  Stakes all;
  for (const Stakes& way : ways) {
    // All ids are gathered first, with bounds that any way will replace. Otherwise a thing that
    // only the second way takes wouldn't be compared with the first.
    for (const auto& [id, stake] : way) all.Set(id, {INT64_MAX, 0});
  }
  for (auto& [id, stake] : all) {
    for (const Stakes& way : ways) {
      // A way without this thing counts as taking 0. If one way costs 5 coins and the other 2
      // food, the stakes are 0 to 5 coins and 0 to 2 food.
      const Stake his = way.Get(id);
      stake = {std::min(stake.least, his.least), std::max(stake.most, his.most)};
    }
  }
  return all;
}

}  // namespace

Stakes GameEvent::AtStake() const {
  const auto action = static_cast<Action>(RowInt("type"));
  if (action == Action::Thing) return OwnStakes(',');
  if (action == Action::Property) return OwnStakes(' ');
  // Fights, questions and the like name no price of their own.
  if (action != Action::Combine) return {};
  const std::string text = RowText("param0");
  const size_t end = text.find(';');
  const std::vector<std::string> groups = engine::text::Split(text.substr(0, end), ' ');
  // All of them happen, so their stakes add up. Groups behind a condition are only compared,
  // without testing which of them it would be.
  if (end == std::string::npos) return Events().AtStake(groups);
  std::vector<Stakes> ways;
  for (const std::string& group : groups) {
    ways.push_back(Events().AtStake(engine::text::Split(group, ',')));
  }
  return OneOf(ways);
}

Stakes GameEvent::OwnStakes(char parting) const {
  const std::string whose = RowText("param1");
  // What others lose is no price for him.
  if (whose != "0" && whose != Events().RoleId()) return {};
  // Only assignments to memory are made, as amounts like "v2" may need them. AtStake() of the
  // event system puts the former values back.
  Events().SetVars(RowText("var"), true);
  Stakes stakes;
  for (const std::string& change : engine::text::Split(RowText("param0"), ';')) {
    // The id ends at the first parting, the amount at the next comma. "money -5 -9" parted by a
    // space gives 5 to 9 of kMoneyId.
    const size_t end = change.find(parting);
    const std::string id = PaidWith(change.substr(0, end));
    if (end == std::string::npos || id.empty()) continue;
    const std::string amount = change.substr(end + 1);
    Stakes one;
    one.Set(id, StakeOf(id, amount.substr(0, amount.find(','))));
    Add(stakes, one);
  }
  return stakes;
}

// Each counts with what the ones before it have set, and all of that is forgotten again.
Stakes GameEventSystem::AtStake(const Ids& ids) {
  // A copy of all the variables, as any event in the list, or one that it leads to, may change
  // them.
  const engine::TextMap<std::string> before = vars_;
  Stakes stakes;
  for (const std::string& id : ids) {
    // An event that can't happen now, for instance because its limit is reached, costs nothing.
    if (const Ref<GameEvent> event = FindReady(id)) Add(stakes, event->AtStake());
  }
  vars_ = before;
  return stakes;
}
