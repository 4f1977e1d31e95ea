// What a force's people are under way for.
#pragma once

#include <string>
#include <vector>

#include "framework/core/types.h"
#include "game/core/kinds.h"
#include "game/core/part.h"

class Force;
class Place;
class PlaceCmd;
enum class PlaceCmdType : int32_t;

class ForceCommands : public Part {
 public:
  explicit ForceCommands(Force& force);
  ~ForceCommands() override;

  // The first role leads. What target and parameter are, depends on the type: see CmdKind.
  Ref<PlaceCmd> Send(const Place& home, PlaceCmdType type, const RoleList& roles,
                     const std::string& target, const std::string& param = {},
                     const std::string& giverId = {});
  void EndAll();
  // `fallen`: a place that is being lost, where nobody can leave his soldiers.
  void End(PlaceCmd& command, const Place* fallen = nullptr);
  void EndOf(const Role& role, const Place* fallen = nullptr);
  void EndAimedAt(const Force& force);
  // Who is away for nothing goes home. So does who has lost his place: to the nearest other one.
  void CallHome();

  bool Has(const PlaceCmd& command) const;
  PlaceCmd* FindOf(const Role& role) const;
  const std::vector<Ref<PlaceCmd>>& All() const { return commands_; }
  std::vector<Ref<PlaceCmd>> All(PlaceCmdType type) const;

  static int32_t RewardPerRole();  // what it costs to reward one of the force's people

  void Fields(Saved& saved) override;

 private:
  const Place* FindHome(const Role& role) const;
  void Trace(const Role& role, const PlaceCmd* command) const;

  std::vector<Ref<PlaceCmd>> commands_;

  // not saved
  Force& force_;
};
