// What relations are called, and what follows from them.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "game/core/kinds.h"

namespace RelationKindText {

// Bonds that are asked for and give strength. Their index picks factors, prices and buffers.
inline constexpr std::array<int32_t, 3> kSpecialKinds{kMaster, kLover, kRelative};

// Who has one of these with the player gets older with him. Nobody else does.
inline constexpr int32_t kGrowOldTogether = kGoodRelations | kRelativeParent | kMasterTeacher;

std::string KindNames(int32_t kinds);                        // "Lover,Friend"
std::string SubKindNames(int32_t kinds, RelationKind main);  // of masters and relatives

constexpr bool IsGood(int32_t kinds) { return (kinds & (kGoodRelations | kMasterTeacher)) != 0; }
constexpr bool IsHatred(int32_t kinds) { return (kinds & kHatred) != 0; }
constexpr bool IsFriend(int32_t kinds) { return (kinds & kFriend) != 0; }

int32_t SpecialIndex(int32_t kinds);       // -1: not exactly one of the special kinds
std::string BufferThingId(int32_t kinds);  // the state that such a bond gives; empty: none

std::vector<int32_t> SplitKinds(int32_t kinds);  // the main ones, one by one
void DiffKinds(int32_t before, int32_t after, std::vector<int32_t>& added,
               std::vector<int32_t>& removed);

}  // namespace RelationKindText
