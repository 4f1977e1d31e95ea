// One part of the simulated world: what it does each round, and what of it is saved. systems.cpp
// lists them all.
//
// A system lives as long as the game's scene. For each game it is filled from a save or begins
// anew, starts, has its rounds, hears that the game is over, and stops.
#pragma once

#include <stdexcept>
#include <string>
#include <typeinfo>
#include <vector>

#include "framework/core/base_script.h"
#include "game/core/part.h"

class GameSystem : public BaseScript, public HasParts {
 public:
  static constexpr std::string_view eUpdateRoundStart = "eUpdateRoundStart";
  static constexpr std::string_view eUpdateRoundUpdate = "eUpdateRoundUpdate";

  // Its key in the save and in what the round tells.
  const std::string& Name() const { return name_; }
  bool Started() const { return started_; }

  // A game's life. Overrides call the base.
  virtual void Start() { started_ = true; }
  virtual void Stop();  // the fields are as in a new game again
  virtual void Over(const std::string& reason) {}
  virtual void Update() {}                     // every frame of a running game
  virtual Task<> UpdateRound() { co_return; }  // may take many frames

  virtual void Fields(Saved& saved);  // overrides call the base first
  virtual void AfterLoad() {}         // everything has been read: mends what needs two

  void Init() override;
  void Remove() override;

  // The one of the running game. Throws without a game.
  template <class System>
  static System& Of() {
    static Weak<System> known;
    if (!known) known = Find<System>();
    if (!known) throw std::logic_error(std::string("no game runs with a ") + typeid(System).name());
    return *known;
  }
  template <class System>
  static System* Find() {
    for (const Weak<GameSystem>& system : running_) {
      if (System* found = dynamic_cast<System*>(system.get())) return found;
    }
    return nullptr;
  }

 protected:
  explicit GameSystem(std::string name) : name_(std::move(name)) {}

  // Tells the round view how far the work of this round is: from 0 to 1.
  void ReportProgress(float progress, const std::string& text = {});

 private:
  static inline std::vector<Weak<GameSystem>> running_;

  std::string name_;
  bool started_ = false;
};
