/*
 * Turns relation flags into texts, indexes and differences. One number may hold several kinds at
 * once, so naming and splitting go through a table and take the flags that are set, in the table's
 * order. SpecialIndex compares the whole number instead, and BufferThingId builds on it.
 */
#include "game/relations/relation_kind.h"

#include <algorithm>
#include <span>

#include "framework/data/game_config.h"
#include "game/core/game_text.h"

namespace {

struct KindName {
  int32_t kind, text;
};
constexpr KindName kMainNames[] = {
    {kHatred, 3003}, {kMaster, 3004}, {kLover, 3005}, {kRelative, 3006}, {kFriend, 3144}};
constexpr KindName kMasterNames[] = {{kMasterTeacher, 3799}, {kMasterStudent, 3800}};
constexpr KindName kRelativeNames[] = {
    {kRelativeParent, 3801}, {kRelativeBro, 3802}, {kRelativeChild, 3803}, {kRelativeHeir, 3805}};

constexpr int32_t kNeighbours = 3011;  // what people are without any relation
constexpr int32_t kFirstBuffer = 6101;

std::string NamesOf(int32_t kinds, std::span<const KindName> names) {
  Ids found;
  for (const auto& [kind, textId] : names) {
    if (kinds & kind) found.push_back(GameConfig::Text(textId));
  }
  return GameText::Names(found);
}

}  // namespace

std::string RelationKindText::KindNames(int32_t kinds) {
  const std::string names = NamesOf(kinds, kMainNames);
  return names.empty() ? GameConfig::Text(kNeighbours) : names;
}

std::string RelationKindText::SubKindNames(int32_t kinds, RelationKind main) {
  if (main == kRelative) return NamesOf(kinds, kRelativeNames);
  // The other main kinds have no finer names here, and give an empty text.
  return main == kMaster ? NamesOf(kinds, kMasterNames) : std::string();
}

int32_t RelationKindText::SpecialIndex(int32_t kinds) {
  // The whole number must match: kLover gives 1, but kLover together with kFriend gives -1.
  const auto found = std::find(kSpecialKinds.begin(), kSpecialKinds.end(), kinds);
  return found == kSpecialKinds.end() ? -1 : static_cast<int32_t>(found - kSpecialKinds.begin());
}

std::string RelationKindText::BufferThingId(int32_t kinds) {
  const int32_t index = SpecialIndex(kinds);
  // kLover has index 1, which gives "6102".
  return index < 0 ? std::string() : std::to_string(kFirstBuffer + index);
}

std::vector<int32_t> RelationKindText::SplitKinds(int32_t kinds) {
  std::vector<int32_t> single;
  // Flags without an entry in kMainNames are left out, so DiffKinds doesn't report them either.
  for (const auto& [kind, textId] : kMainNames) {
    if (kinds & kind) single.push_back(kind);
  }
  return single;
}

void RelationKindText::DiffKinds(int32_t before, int32_t after, std::vector<int32_t>& added,
                                 std::vector<int32_t>& removed) {
  // From kFriend to kFriend | kLover, added becomes kLover alone and removed becomes empty. What
  // both lists held before is replaced.
  added = SplitKinds(after & ~before);
  removed = SplitKinds(before & ~after);
}
