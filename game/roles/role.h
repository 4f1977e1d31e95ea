// A person: the player, everybody else, and the role that stands for a place and holds what the
// place owns. The record itself knows who it is; what it has and does lies in its parts.
#pragma once

#include "game/things/thing.h"

class RoleAppoints;
class RoleBody;
class RoleBuffers;
class RoleCommand;
class RoleFormation;
class RoleGear;
class RoleGrowth;
class RoleLocation;
class RoleMind;
class RolePasses;
class RolePower;
class RoleStock;
class RoleTeam;
class RoleThings;
class RoleTraits;

class Role : public Thing {
 public:
  Role();
  ~Role() override;

  static Role* Find(std::string_view id);  // made when first asked for; null: nobody, or no more
  static Role& Get(std::string_view id);   // throws for nobody
  static Role* FindMade(std::string_view id);
  static RoleList FindAll(const Ids& ids);  // without those who are no more
  static Ref<Role> MakeSaved(const JsonObject& saved);

  // Parts are saved and read in this order: what leans on another stands below it.
  Own<RoleGrowth> growth;      // level, stars, age and life
  Own<RoleTraits> traits;      // what it is like: abilities, sex, speed, luck, fame
  Own<RoleLocation> location;  // where it belongs, where it is, who holds it prisoner
  Own<RoleThings> things;      // all that it owns
  Own<RoleStock> money;        // four of them, counted all day
  Own<RoleStock> exp;          // raises the level by itself
  Own<RoleStock> pot;          // pays for stars
  Own<RoleStock> food;
  Own<RoleGear> gear;            // what it wears, and its skills
  Own<RoleBuffers> buffers;      // states that last
  Own<RolePasses> passes;        // graded tracks of the player
  Own<RolePower> power;          // all attributes added up
  Own<RoleBody> body;            // health, force points, morale
  Own<RoleAppoints> appoints;    // fights and meetings that were agreed on
  Own<RoleMind> mind;            // what it can still do in this round
  Own<RoleTeam> team;            // whom it leads, or who leads it
  Own<RoleFormation> formation;  // how its team stands in a fight
  Own<RoleCommand> command;      // what its place has it do

  // ---- who it is ----
  static RoleScope ScopeOf(const JsonObject* row);
  static RoleScope ScopeOf(std::string_view id);
  static const JsonObject* RowOf(std::string_view id);
  static std::string NameOf(std::string_view id);  // without making it
  RoleScope Scope() const { return scope_; }
  void SetScope(RoleScope scope) { scope_ = scope; }
  bool IsClass() const { return Scope() == RoleScope::Class; }  // stands for a place
  bool IsPlayer() const { return isPlayer_; }                   // not a copy of the player either
  std::string Alias() const;                                    // its by-name
  std::string ConfigName() const override;
  std::string Name() const override;          // in colour
  Ref<engine::Sprite> Icon() const override;  // its face
  std::optional<Rank> IconRank() const override;
  int32_t Quality() const override { return 0; }
  JsonObject* Row() const override;

  // The last one who beat it, or whom it beat. Null after a load.
  Role* FindLastOpponent() const { return lastOpponent_; }
  void SetLastOpponent(Role* role) { lastOpponent_ = role; }
  bool HasFought() const { return fought_; }
  void SetFought(bool fought) { fought_ = fought; }

  // ---- named values, as conditions, events and items know them ----
  int32_t GetAttrOr(std::string_view key, int32_t missing) const override;
  int32_t GetAttr(std::string_view key) const override;
  std::string GetVar(std::string_view key) const override;  // role_words.cpp
  void SetVar(std::string_view key, const std::string& value) override;
  // Adds to a value, or that many percent of it. Returns how much it was.
  int32_t ChangeAttr(std::string_view key, int32_t amount, bool percent = false);
  int32_t CombatPower() const override;

  // ---- its life as a record ----
  void UpdateRound();       // its own round
  void OnRound() override;  // somebody holds it
  Ref<Role> Clone() const;
  void Init() override;
  void Destroy() override;
  void Fields(Saved& saved) override;
  void Write(JsonObject& into) const override;
  void Read(const JsonObject& from) override;

  // While one lives, people are saved by their id alone: as somebody's things.
  struct AsThing {
    AsThing() : before(std::exchange(active, true)) {}
    ~AsThing() { active = before; }
    AsThing(const AsThing&) = delete;

    static inline bool active = false;
    const bool before;
  };

 protected:
  std::string TableName() const override { return "role"; }
  std::span<const std::string_view> RowAttrs() const override;

 private:
  friend class RoleSystem;

  bool fought_ = false;

  // not saved
  RoleScope scope_ = RoleScope::Role;
  bool isPlayer_ = false;
  Weak<Role> lastOpponent_;
};
