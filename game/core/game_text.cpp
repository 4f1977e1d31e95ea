/*
 * Builds phrases out of numbered texts of the config, so that word order, commas and counting
 * words are up to each language. Small formatters feed the larger ones: Things joins what Amount
 * says of each entry, Change puts a signed number behind a name, and People shortens a list with
 * Several before Together adds the "and". Texts that differ for one and for several hold both
 * ways, split at "|".
 */
#include "game/core/game_text.h"

#include <algorithm>
#include <cmath>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "framework/core/app_util.h"
#include "framework/data/game_config.h"
#include "framework/data/var_object.h"
#include "game/roles/role.h"
#include "game/things/thing.h"
#include "game/things/thing_id.h"
#include "ui/framework/windows/game_helper_base.h"

namespace {
std::string Colored(std::string_view color, const std::string& text) {
  return "<color=#" + std::string(color) + ">" + text + "</color>";
}

// The text that says how one such thing is told and, behind "|", how several are. Names that could
// be sentences stand in quotes: you learned "After You".
int32_t UnitOf(std::string_view thing) {
  constexpr int32_t kPieces = 87510, kSkills = 87515, kSayings = 87516, kGear = 84612;
  const JsonObject* row = ThingId::Row(thing);
  // A unit in the thing's own row wins; 0 or a missing row leaves the choice to its kind.
  if (const int32_t own = row ? row->Int("unit") : 0) return own;
  switch (ThingId::Kind(thing)) {
    case ThingKind::Skill:
      return kSkills;
    case ThingKind::Equipment:
      return kGear;
    case ThingKind::RoleState:
    case ThingKind::Talent:
      return kSayings;
    default:
      return kPieces;
  }
}
std::string Counted(std::string_view thing, int64_t count, const std::string& name) {
  const Ids ways = engine::text::Split(GameConfig::Text(UnitOf(thing)), '|');
  // A count of 0 takes the form for several. A text without "|" has a single part, which is then
  // both front and back.
  return GameConfig::FormatText(count == 1 ? ways.front() : ways.back(),
                                {GameText::BigNumber(count), name});
}
}  // namespace

std::string GameText::BigNumber(int64_t value, int32_t decimals, bool plusSign) {
  return GameHelperBase::FormatBigNumber(value, decimals, plusSign);
}

std::string GameText::Tenths(double value) {
  // Rounds first, so that 3.46 becomes 34.6, then 35, then 3.5, while 4.04 ends as 4.
  return engine::GeneralText(std::round(value * 10) / 10);
}

std::string GameText::Signed(int64_t value) { return BigNumber(value, 1, true); }

std::string GameText::Figure(const std::string& name, const Value& value) {
  constexpr int32_t kNameAndValue = 77606;  // languages differ in the blank between them
  return GameConfig::Format(kNameAndValue, {name, value});
}

std::string GameText::Change(std::string_view attribute, int64_t amount) {
  const std::vector<std::string>& rates = VarObject::SubAttrs();
  // An attribute is told in percent if it is listed among the sub-attributes or ends in "_p". The
  // ending is cut off before the display name is looked up, so "x_p" with 5 gives the name of "x"
  // with "+5%".
  bool isPercent = std::ranges::find(rates, attribute) != rates.end();
  if (attribute.ends_with("_p")) {
    attribute.remove_suffix(2);
    isPercent = true;
  }
  const std::string text = Figure(VarObject::AttrDisplayName(attribute), Signed(amount));
  return isPercent ? text + "%" : text;
}

std::string GameText::RoleName(const std::string& plain) { return Colored("51CFD8FF", plain); }
std::string GameText::PlaceName(const std::string& plain) { return Colored("84C543FF", plain); }

std::string GameText::ThingName(const std::string& plain, int32_t quality) {
  return Colored(QualityColor(quality), plain);
}

std::string GameText::QualityColor(int32_t quality) {
  return AppUtil::ColorToHex(GameHelperBase::QualityColor(quality));
}

std::string GameText::List(const Ids& parts) {
  constexpr int32_t kComma = 77610;
  return engine::text::Join(parts, GameConfig::Text(kComma));
}

std::string GameText::Names(const Ids& names) {
  constexpr int32_t kBetweenNames = 87520;
  return engine::text::Join(names, GameConfig::Text(kBetweenNames));
}

std::string GameText::Together(Ids names) {
  constexpr int32_t kAnd = 85022;
  if (names.size() < 2) return Names(names);
  // A copy, not a reference, because pop_back destroys the element. Without names or with just
  // one, the return above leaves out the "and".
  const std::string last = names.back();
  names.pop_back();
  return Names(names) + GameConfig::Text(kAnd) + last;
}

std::string GameText::People(const RoleList& people, size_t most) {
  constexpr int32_t kOthers = 86207;
  Ids names;
  for (const Role* role : people) names.push_back(role->Name());
  if (names.size() > most) {
    // The phrase for the others takes up one of the places itself. Five people where three fit: 5
    // - 3 + 1 = 3 others, two names stay, and the list has three parts. Shortening leaves out at
    // least two people. The limit has to be 1 or more, since most - 1 is unsigned.
    const auto others = static_cast<int64_t>(names.size() - most + 1);
    names.resize(most - 1);
    names.push_back(Several(kOthers, others));
  }
  return Together(std::move(names));
}

std::string GameText::Amount(std::string_view thing, int64_t count) {
  return Counted(thing, count, ThingId::Name(thing));
}

std::string GameText::Piece(const Thing& thing) { return Counted(thing.tid, 1, thing.Name()); }

std::string GameText::Things(const CountList& things) {
  Ids parts;
  for (const auto& [id, count] : things) parts.push_back(Amount(id, count));
  return Names(parts);
}

// The text says it of one and, behind "|", of several. Few are told in words: "two", "three".
std::string GameText::Several(int32_t textId, int64_t count) {
  constexpr int32_t kFromTwo = 84952;
  const Ids ways = engine::text::Split(GameConfig::Text(textId), '|');
  if (count == 1) return ways.front();
  const Ids words = engine::text::Split(GameConfig::Text(kFromTwo), ';');
  // The words begin at two, so 2 takes index 0. A count of 0 turns into a huge index when cast and
  // so falls back to digits, as do counts beyond the list.
  const auto word = static_cast<size_t>(count - 2);
  return GameConfig::FormatText(ways.back(),
                                {word < words.size() ? words[word] : BigNumber(count)});
}

std::string GameText::Stars(int32_t count) {
  constexpr int32_t kNoStar = 3630;
  // The texts stand in a row by number of stars: 0 reads 3630 and 2 reads 3632.
  return GameConfig::Text(kNoStar + count);
}
