// What a place has its people do elsewhere: each of these sends them on their way, the first one
// leads. Their force keeps the command until they are back.
#pragma once

#include <vector>

#include "framework/data/count_list.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;
class Place;
class PlaceCmd;
enum class PlaceCmdType : int32_t;

class PlaceCommands : public Part {
 public:
  explicit PlaceCommands(Place& place) : place_(place) {}

  static std::string NameOf(PlaceCmdType type);

  // Whom or what it is about, comes by id: the type's CmdKind says what it is.
  void Send(PlaceCmdType type, const RoleList& roles, const std::string& target,
            const std::string& second = {}, const std::string& giverId = {});
  // They fight as one team; that of the edited one stays as it is.
  void FightPlace(const RoleList& roles, const Place& target);
  void FightTransport(const RoleList& roles, int32_t soldiers, const Place& target);
  // The things, by their keys, leave their giver at once: the force's leader, or who is named.
  void ForceGive(const RoleList& roles, const Force& target, const CountList& things,
                 Role* giver = nullptr);
  void End(PlaceCmd& command);

  // The player may use each kind once a round.
  bool IsUsed(PlaceCmdType type) const;
  void SetUsed(PlaceCmdType type, bool used = true);
  void ForgetUsed() { used_.clear(); }

  // Whose team the player is putting together; it breaks up when he turns to another.
  const std::string& EditTeam() const { return editTeam_; }
  void SetEditTeam(const std::string& roleId);

  // After a load: a team that was never sent out.
  void DropEditTeam();

  void Fields(Saved& saved) override;

 private:
  std::vector<PlaceCmdType> used_;
  std::string editTeam_;

  // not saved
  Place& place_;
};
