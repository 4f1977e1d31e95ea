// Hidden weapons and point strikes: what somebody does to another between two blows.
#pragma once

class EquipThing;
class Role;
class SkillRecord;
class Thing;

namespace HideWeapon {

// Throws it: the one that he wears, unless it is given. A given skill has hit already. Returns the
// state that it causes; null when it missed, was refused, or there is none.
Thing* Use(Role& role, Role& target, EquipThing* weapon = nullptr, SkillRecord* skill = nullptr);

// What a strike does, the harder the better the skill.
Thing* ApplyState(Role& role, Role& target, SkillRecord* skill = nullptr);

}  // namespace HideWeapon
