/*
 * Seats two groups and lets time pass in beats as long as the fastest fighter's interval. A beat
 * cools skills down, runs states and queues those who are ready; while anyone is queued, time
 * stands still. A turn goes through Decide or Use, then Begin, Land for its targets and End, which
 * takes it off the queue. Whoever falls gives up his seat at once, but reserves come in when the
 * queue is empty. A defeated group ends the fight, as does too long a wait.
 */
#include "game/battle/fight.h"

#include <algorithm>

#include "game/places/place_rules.h"
#include "game/roles/role.h"
#include "game/roles/role_body.h"
#include "game/roles/role_buffers.h"
#include "game/roles/role_formation.h"
#include "game/roles/role_team.h"
#include "game/roles/role_things.h"
#include "game/things/buffer_state.h"
#include "game/things/skill_record.h"
#include "game/things/thing_factory.h"

// ---- a fighter ----

Fighter::Fighter(Role& role, int32_t side, int32_t seat)
    : role_(&role), side_(side), seat_(seat), interval_(role.ActionInterval()) {
  for (const Ref<Thing>& thing : role.things->All(ThingKind::Skill)) {
    if (!thing->Equipped() || !thing->IsBattleUsable()) continue;
    auto* skill = dynamic_cast<SkillRecord*>(thing.get());
    if (!skill) continue;
    // A third of the cooldown is still to run when the fight starts: 9 seconds leave 3.
    skill->SetCooldownLeft(skill->Cooldown() / 3);
    skills_.emplace_back(skill);
  }
}

Fighter::~Fighter() = default;

int32_t Fighter::Column() const {
  const int32_t line = seat_ / 3;  // 0 stands in front
  return side_ == 0 ? 1 - line : 2 + line;
}

bool Fighter::IsAlive() const { return !role_->body->IsSpEmpty(); }
bool Fighter::CanAct() const { return IsAlive() && role_->buffers->CanOperate(); }

// ---- lining up ----

Fight::Fight(BattleGroup& left, BattleGroup& right, int32_t walls) : groups_{&left, &right} {
  for (int32_t side = 0; side < 2; ++side) {
    BattleGroup& group = *groups_[side];
    for (const Ref<Role>& role : group.Roles()) {
      const int32_t seat = group.Seat(*role);
      // Of two roles with the same seat the earlier one keeps it. Whoever isn't placed loses his
      // seat in the group too, so that the group and fighters_ agree.
      const bool isFree = seat >= 0 && seat < BattleGroup::kSeats && !FindFighter(side, seat);
      if (isFree && !role->body->IsSpEmpty()) {
        fighters_.push_back(Make<Fighter>(*role, side, seat));
      } else {
        group.SetSeat(*role, -1);
      }
    }
  }
  FillSeats();
  for (int32_t side = 0; side < 2; ++side) {
    if (Fighter* leader = FindFirst(side, true)) {
      AddOpening(*leader, leader->role_->formation->Skill());
    }
  }
  Fighter* defender = walls > 0 ? FindFirst(1) : nullptr;
  if (defender) AddOpening(*defender, PlaceRules::DefenceSkillId, walls);
  SkipLostTurns();
}

Fight::~Fight() = default;

// Queues a turn together with the skill, so a fighter with two openings has two turns, and Decide
// hands them out in the order they were added. Level 0 keeps the level that the factory gave.
void Fight::AddOpening(Fighter& fighter, std::string_view skillId, int32_t level) {
  if (skillId.empty() || skillId == "0") return;
  const Ref<Thing> thing = ThingFactory::Create(skillId);
  auto* skill = dynamic_cast<SkillRecord*>(thing.get());
  if (!skill) return;
  if (level > 0) skill->SetLevel(level);
  openings_.push_back({&fighter, skill});
  turns_.emplace_back(&fighter);
}

Fighter* Fight::FindFirst(int32_t side, bool leadsTeam) const {
  for (const Ref<Role>& role : groups_[side]->Roles()) {
    if (leadsTeam && role->team->IsMember()) continue;
    for (const Ref<Fighter>& fighter : fighters_) {
      if (fighter->role_ == role && fighter->side_ == side) return fighter.get();
    }
  }
  return nullptr;
}

Fighter* Fight::FindFighter(int32_t side, int32_t seat) const {
  for (const Ref<Fighter>& fighter : fighters_) {
    if (fighter->side_ == side && fighter->seat_ == seat) return fighter.get();
  }
  return nullptr;
}

// The dead make room for those who wait behind them.
void Fight::FillSeats() {
  // Goes by isDead_ rather than IsAlive, so nobody vanishes before CheckDeath has unseated and
  // announced him.
  std::erase_if(fighters_, [](const Fighter* fighter) { return fighter->isDead_; });
  for (int32_t side = 0; side < 2; ++side) {
    for (int32_t seat = 0; seat < BattleGroup::kSeats; ++seat) {
      if (FindFighter(side, seat)) continue;
      Role* reserve = groups_[side]->FindReserve();
      if (!reserve) break;
      groups_[side]->SetSeat(*reserve, seat);
      fighters_.push_back(Make<Fighter>(*reserve, side, seat));
      if (watcher_) watcher_->OnEnter(*fighters_.back());
    }
  }
  // Beat relies on the fastest being in front, and FindEnemy on the same order. Equally fast
  // fighters keep their places.
  std::stable_sort(fighters_.begin(), fighters_.end(),
                   [](const Fighter* a, const Fighter* b) { return a->interval_ < b->interval_; });
}

// ---- time ----

void Fight::Run() {
  while (!over_) {
    // End has to follow every action, or FindTurn would give the same fighter for ever. Openings
    // are queued by the constructor, so they are played before the first beat.
    while (Fighter* fighter = FindTurn()) {
      FightAction action = Decide(*fighter);
      Begin(action);
      for (const Ref<Fighter>& target : action.targets) Land(action, *target);
      End(action);
    }
    if (!over_) Step();
  }
}

float Fight::Beat() const { return fighters_.empty() ? 0 : fighters_.front()->interval_; }

void Fight::Pass(float seconds) {
  if (over_ || FindTurn()) return;
  waited_ += seconds;
  if (waited_ < Beat()) return;
  // The surplus stays for later calls: with a beat of 2 seconds, 1.5 and then 0.7 leave 0.2. One
  // call makes one beat at most.
  waited_ -= Beat();
  Step();
}

float Fight::Progress(const Fighter& fighter) const {
  const float waited = turns_.empty() && fighter.CanAct() ? waited_ : 0;
  return std::min((fighter.time_ + waited) / fighter.interval_, 1.f);
}

void Fight::Step() {
  const float beat = Beat();
  time_ += beat;
  const std::vector<Ref<Fighter>> all = fighters_;
  for (const Ref<Fighter>& fighter : all) {
    if (fighter->IsAlive()) Advance(*fighter, beat);
    if (over_) return;
  }
  SkipLostTurns();
  if (turns_.empty()) {
    FillSeats();  // states can kill
    if (++idleBeats_ > kMaxRounds) EndUndecided();
    return;
  }
  idleBeats_ = 0;
  // The 100th beat with turns ends the fight before they are played; of beats without any, it
  // takes 101 in a row.
  if (++round_ >= kMaxRounds) EndUndecided();
}

void Fight::Advance(Fighter& fighter, float seconds) {
  for (const Ref<SkillRecord>& skill : fighter.skills_) {
    if (skill->CooldownLeft() > 0) skill->SetCooldownLeft(skill->CooldownLeft() - seconds);
  }
  float stunned = 0;  // of these seconds
  for (const Ref<BufferState>& state : fighter.role_->buffers->All()) {
    // Has to be read before the state's own time runs on. Stuns overlap instead of adding up: in a
    // beat of 2 seconds, stuns of 0.5 and 1.5 leave him 0.5.
    if (state->IsStun()) stunned = std::max(stunned, std::min(state->TimeLeft(), seconds));
    state->Advance(seconds);
  }
  CheckDeath(fighter);
  if (!fighter.CanAct()) return;
  fighter.time_ += seconds - stunned;
  if (fighter.time_ < fighter.interval_) return;
  // Keeps what is left over: with an interval of 3 and beats of 2, the second beat brings a turn
  // and leaves 1. As no beat is longer than his interval, he gets one turn a beat at most.
  fighter.time_ -= fighter.interval_;
  turns_.emplace_back(&fighter);
}

// ---- turns ----

Fighter* Fight::FindTurn() const { return turns_.empty() ? nullptr : turns_.front().get(); }

void Fight::End(const FightAction& action) {
  const auto turn = std::ranges::find(turns_, action.fighter);
  if (turn != turns_.end()) turns_.erase(turn);  // another opening may be his as well
  SkipLostTurns();
  if (turns_.empty() && !over_) FillSeats();
}

// Of those who have fallen meanwhile, or can't move.
void Fight::SkipLostTurns() {
  while (!turns_.empty() && !turns_.front()->CanAct()) turns_.pop_front();
}

void Fight::CheckDeath(Fighter& fighter) {
  // The flag makes a death count once, however often it is checked.
  if (fighter.isDead_ || fighter.IsAlive()) return;
  fighter.isDead_ = true;
  BattleGroup& group = *groups_[fighter.side_];
  group.SetSeat(*fighter.role_, -1);
  if (watcher_) watcher_->OnDeath(fighter);
  if (!group.IsDefeated()) return;
  over_ = true;
  // With no turns left Run stops, and over_ keeps Land from hitting the remaining targets.
  turns_.clear();
}

void Fight::EndUndecided() {
  for (const Ref<BattleGroup>& group : groups_) group->SetLost();
  over_ = true;
  turns_.clear();
}
