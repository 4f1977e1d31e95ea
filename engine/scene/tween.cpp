/*
 * Describes motions and plays them frame by frame. Functions such as MoveTo build a Motion, and
 * Tween::Start lays a tree of Run objects over it that holds the state of play. RunFrame gives the
 * frame's seconds to the top Run; parts use what they need and leave the rest, so a sequence loses
 * no time between its parts. A change that begins stops others that move the same numbers of the
 * same target.
 */
#include "engine/scene/tween.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/log.h"
#include "engine/core/time.h"

namespace engine {

// Expects a share from 0 to 1. The curves begin at 0 and end at 1.
float Eased(Ease ease, float share) {
  const float rest = 1 - share;
  switch (ease) {
    case Ease::Linear:
      return share;
    case Ease::InQuad:
      return share * share;
    case Ease::OutQuad:
      return 1 - rest * rest;
    case Ease::InOutQuad:
      // The halves meet in the middle: at 0.5 both formulas give 0.5.
      return share < 0.5f ? 2 * share * share : 1 - 2 * rest * rest;
    case Ease::OutBack:
      // Goes past the goal and comes back: a share of 0.5 gives 1 - 0.25 * (1.35 - 1.7) = 1.0875.
      return 1 - rest * rest * (2.7f * rest - 1.7f);
  }
  return share;
}

// ---- descriptions ----

namespace {

// Up to four numbers that change together; `mask` says which of them are meant.
using Numbers = std::array<float, 4>;
// One bit for each number, so masks are joined with | and an overlap is found with &.
enum Mask : unsigned { kFirst = 1, kSecond = 2, kThird = 4, kAll = 15 };

enum class Kind { Change, Hold, Sequence, Together };

}  // namespace

// Serves all kinds: a Change uses the fields from target on, while Sequence and Together use
// parts.
struct Motion::Body {
  Kind kind = Kind::Hold;
  float seconds = 0;
  Ease ease = Ease::Linear;
  bool realTime = false;
  int times = 1;  // 0: endless
  std::string id;
  VoidCallback done;
  std::vector<Motion> parts;

  // A change.
  Weak<Object> target;
  // Tells a target that has gone from one that never was, as in Count. The weak pointer is empty
  // in both cases.
  bool hasTarget = false;
  std::string property;
  unsigned mask = kAll;
  std::function<Numbers()> get;
  std::function<void(const Numbers&)> set;
  Numbers goal{};
};

Motion::Body& Motion::Own() {
  // Copies of a Motion share their body, and a running tween holds it too. Whoever changes a
  // shared one gets a copy first, so the others don't notice.
  if (body_.use_count() > 1) body_ = std::make_shared<Body>(*body_);
  return *body_;
}

Motion& Motion::Eased(Ease ease) {
  Own().ease = ease;
  return *this;
}
Motion& Motion::InRealTime() {
  Own().realTime = true;
  return *this;
}
Motion& Motion::Times(int count) {
  // At least one, since 0 means endless and is left to Forever.
  Own().times = std::max(count, 1);
  return *this;
}
Motion& Motion::Forever() {
  Own().times = 0;
  return *this;
}
Motion& Motion::Named(std::string id) {
  Own().id = std::move(id);
  return *this;
}
Motion& Motion::Then(VoidCallback done) {
  Own().done = std::move(done);
  return *this;
}

static Motion MakeMotion(Motion::Body body) {
  return Motion(std::make_shared<Motion::Body>(std::move(body)));
}

static Motion Change(Object* target, std::string_view property, unsigned mask,
                     std::function<Numbers()> get, std::function<void(const Numbers&)> set,
                     Numbers goal, float seconds) {
  Motion::Body body;
  body.kind = Kind::Change;
  body.seconds = seconds;
  body.target = target;
  body.hasTarget = true;
  body.property = property;
  body.mask = mask;
  body.get = std::move(get);
  body.set = std::move(set);
  body.goal = goal;
  return MakeMotion(std::move(body));
}

static Motion ChangePlace(SceneObject* object, std::string_view property, unsigned mask,
                          Vec3 (SceneObject::*get)() const, void (SceneObject::*set)(Vec3),
                          Vec3 goal, float seconds) {
  // The lambdas hold a plain pointer. That works because Run looks at the weak target before it
  // calls get or set.
  return Change(
      object, property, mask,
      [object, get] {
        const Vec3 now = (object->*get)();
        return Numbers{now.x, now.y, now.z};
      },
      [object, get, set, mask](const Numbers& n) {
        // Axes outside the mask are written back as they are now, so a move in x and one in y can
        // run side by side.
        const Vec3 now = (object->*get)();
        (object->*set)({mask & kFirst ? n[0] : now.x, mask & kSecond ? n[1] : now.y,
                        mask & kThird ? n[2] : now.z});
      },
      {goal.x, goal.y, goal.z}, seconds);
}

static Motion MoveAxes(SceneObject* object, unsigned mask, Vec3 goal, float seconds) {
  return ChangePlace(object, "position", mask, &SceneObject::LocalPosition,
                     &SceneObject::SetLocalPosition, goal, seconds);
}

Motion MoveTo(SceneObject* object, Vec3 position, float seconds) {
  return MoveAxes(object, kAll, position, seconds);
}
Motion MoveTo(SceneObject* object, Vec2 position, float seconds) {
  // The zero for z is never used, as the mask leaves out the third number.
  return MoveAxes(object, kFirst | kSecond, {position.x, position.y, 0}, seconds);
}
Motion MoveToX(SceneObject* object, float x, float seconds) {
  return MoveAxes(object, kFirst, {x, 0, 0}, seconds);
}
Motion MoveToY(SceneObject* object, float y, float seconds) {
  return MoveAxes(object, kSecond, {0, y, 0}, seconds);
}
Motion MoveInWorldTo(SceneObject* object, Vec3 position, float seconds) {
  // Has the same property name as the local moves, so that the two kinds replace each other.
  return ChangePlace(object, "position", kAll, &SceneObject::WorldPosition,
                     &SceneObject::SetWorldPosition, position, seconds);
}
Motion ScaleTo(SceneObject* object, Vec3 scale, float seconds) {
  return ChangePlace(object, "scale", kAll, &SceneObject::LocalScale, &SceneObject::SetLocalScale,
                     scale, seconds);
}
Motion ScaleTo(SceneObject* object, float scale, float seconds) {
  return ScaleTo(object, Vec3{scale, scale, scale}, seconds);
}

Motion ChangeTo(Object* target, std::string_view property, std::function<float()> get,
                std::function<void(float)> set, float value, float seconds) {
  return Change(
      target, property, kFirst, [get = std::move(get)] { return Numbers{get()}; },
      [set = std::move(set)](const Numbers& n) { set(n[0]); }, {value}, seconds);
}

Motion Count(float from, float to, float seconds, std::function<void(float)> set) {
  // Without a target it takes nobody's place, and by itself it isn't found by StopAll for an
  // object.
  Motion::Body body;
  body.kind = Kind::Change;
  body.seconds = seconds;
  body.get = [from] { return Numbers{from}; };
  body.set = [set = std::move(set)](const Numbers& n) { set(n[0]); };
  body.goal = {to};
  return MakeMotion(std::move(body));
}

Motion ColorTo(Object* target, std::function<Color()> get, std::function<void(Color)> set,
               Color color, float seconds) {
  const auto numbers = [](Color c) {
    return Numbers{static_cast<float>(c.r), static_cast<float>(c.g), static_cast<float>(c.b),
                   static_cast<float>(c.a)};
  };
  const auto byte = [](float value) {
    // OutBack overshoots: from 0 to 255 it reaches about 277, which would wrap round to 21 as a
    // byte.
    return static_cast<uint8_t>(std::lround(std::clamp(value, 0.0f, 255.0f)));
  };
  return Change(
      target, "color", kAll, [numbers, get = std::move(get)] { return numbers(get()); },
      [byte, set = std::move(set)](const Numbers& n) {
        set({byte(n[0]), byte(n[1]), byte(n[2]), byte(n[3])});
      },
      numbers(color), seconds);
}

Motion InSequence(std::vector<Motion> parts) {
  Motion::Body body;
  body.kind = Kind::Sequence;
  body.parts = std::move(parts);
  return MakeMotion(std::move(body));
}

Motion Together(std::vector<Motion> parts) {
  Motion::Body body;
  body.kind = Kind::Together;
  body.parts = std::move(parts);
  return MakeMotion(std::move(body));
}

Motion Hold(float seconds) {
  Motion::Body body;
  body.seconds = seconds;
  return MakeMotion(std::move(body));
}

// A hold of no length is done at its first step and uses no time, so the callback comes at once
// when its turn does.
Motion Call(VoidCallback callback) { return Hold(0).Then(std::move(callback)); }

// ---- running ----

// One part of a running motion.
struct Tween::Run {
  enum class State { Running, Done, Stopped };  // stopped ones end without their callback

  explicit Run(std::shared_ptr<Motion::Body> motion) : body(std::move(motion)) {}
  // The list holds plain pointers, so a run has to leave it before it goes.
  ~Run() { std::erase(Changing(), this); }

  // Takes the present value and the place of others that change the same.
  void Begin() {
    // Also called for each new round of a sequence or group, which is why the parts are made
    // afresh and `round` is left alone.
    time = 0;
    at = 0;
    anyDone = false;
    parts.clear();
    for (const Motion& part : body->parts) parts.push_back(std::make_unique<Run>(part.body_));
    if (body->kind == Kind::Together) {
      for (const auto& part : parts) part->Begin();
    } else if (body->kind == Kind::Sequence && !parts.empty()) {
      // Only the first part begins. The others take their start values when their turn comes,
      // after earlier parts may have changed them.
      parts[0]->Begin();
    } else if (body->kind == Kind::Change) {
      BeginChange();
    }
  }

  // Goes on and takes what it uses from `seconds`.
  State Advance(float& seconds) {
    // Time left over goes into the next round: a change of 0.2 seconds that runs twice and gets
    // 0.3 ends its first round with 0.1 left and stands halfway through the second.
    while (true) {
      const float before = seconds;
      const State state = AdvanceOnce(seconds);
      if (state != State::Done) return state;
      if (stopped) return State::Stopped;  // by one of its own callbacks
      // Counts up from 1, so the 0 of an endless motion doesn't end it here.
      if (++round == body->times) break;
      // An endless motion of no length would otherwise never leave this loop. It goes on in the
      // next frame.
      if (seconds == before || seconds <= 0) return BeginAgain();  // never twice without time
      BeginAgain();
    }
    // Once after the last round, not after each.
    if (body->done) Guarded("after a tween", [this] { body->done(); });
    return State::Done;
  }

  void Stop() {
    // Only marks the run. The next step sees the mark and ends without the callback.
    stopped = true;
    for (const auto& part : parts) part->Stop();
  }

  bool Concerns(const SceneObject& object) const {
    if (body->hasTarget && body->target) {
      const Script* script = dynamic_cast<const Script*>(body->target.get());
      if (body->target == &object || (script && script->Owner() == &object)) return true;
    }
    return std::any_of(parts.begin(), parts.end(),
                       [&](const auto& part) { return part->Concerns(object); });
  }

  std::shared_ptr<Motion::Body> body;
  std::vector<std::unique_ptr<Run>> parts;

 private:
  static std::vector<Run*>& Changing() {
    static auto* changing = new std::vector<Run*>;
    return *changing;
  }

  void BeginChange() {
    // There is nothing to read a start value from. AdvanceOnce will stop the run.
    if (body->hasTarget && !body->target) return;
    if (body->hasTarget) {
      // Masks decide who has to give way: x (1) and y (2) share no bit and both go on, while a
      // full move (15) stops either.
      for (Run* other : Changing()) {
        if (other != this && other->body->target == body->target &&
            other->body->property == body->property && (other->body->mask & body->mask)) {
          other->stopped = true;
        }
      }
      std::erase(Changing(), this);
      Changing().push_back(this);
    }
    // Read now and not when the motion was described, so the change starts from wherever the value
    // has got to.
    from = body->get();
  }

  State BeginAgain() {
    if (body->kind != Kind::Change) Begin();  // a single change goes the same way again
    time = 0;
    return State::Running;
  }

  struct Targets {
    bool any = false, alive = false;
  };
  static Targets TargetsOf(const Motion::Body& body) {
    // Goes through the description and not the runs, so parts whose turn hasn't come count as
    // well.
    Targets found{body.hasTarget, body.hasTarget && body.target};
    for (const Motion& part : body.parts) {
      const Targets inner = TargetsOf(*part.body_);
      found.any |= inner.any;
      found.alive |= inner.alive;
    }
    return found;
  }
  // Nothing is left of all that it moves. Its pauses and callbacks end with that.
  bool IsOrphaned() const {
    const Targets targets = TargetsOf(*body);
    return targets.any && !targets.alive;
  }

  State AdvanceOnce(float& seconds) {
    if (stopped || IsOrphaned()) return State::Stopped;
    if (body->kind == Kind::Sequence) return AdvanceSequence(seconds);
    if (body->kind == Kind::Together) return AdvanceTogether(seconds);
    time += seconds;
    // A length of 0 is done at once, so the division below is not reached with it.
    const bool done = time >= body->seconds;
    if (body->kind == Kind::Change) Apply(done ? 1 : time / body->seconds);
    // What is left for others: 0.25 seconds given to a change of 0.2 leave 0.05.
    seconds = done ? time - body->seconds : 0;
    return done ? State::Done : State::Running;
  }

  void Apply(float share) {
    const float eased = engine::Eased(body->ease, share);
    Numbers now;
    for (size_t i = 0; i < now.size(); ++i) {
      // The end takes the goal itself, as the sum could miss it by a rounding error.
      now[i] = share == 1 ? body->goal[i] : from[i] + (body->goal[i] - from[i]) * eased;
    }
    body->set(now);
  }

  State AdvanceSequence(float& seconds) {
    while (at < parts.size()) {
      const State state = parts[at]->Advance(seconds);
      // A stopped part ends the whole sequence; the parts after it don't begin.
      if (state != State::Done) return state;
      if (++at < parts.size()) parts[at]->Begin();
    }
    return State::Done;
  }

  State AdvanceTogether(float& seconds) {
    // Each part gets the full time in a copy of its own. With 0.3 seconds, parts of 0.1 and 0.2
    // leave 0.2 and 0.1, and the group passes on the smaller, 0.1.
    float left = seconds;  // of the part that ends last
    bool running = false;
    for (const auto& part : parts) {
      if (part->over) continue;
      float rest = seconds;
      const State state = part->Advance(rest);
      part->over = state != State::Running;
      running |= state == State::Running;
      anyDone |= state == State::Done;
      if (state == State::Done) left = std::min(left, rest);
    }
    seconds = running ? 0 : left;
    if (running) return State::Running;
    // Stopped parts don't spoil the group as long as one came to its end. Only when all were
    // stopped is the group stopped too.
    return anyDone || parts.empty() ? State::Done : State::Stopped;
  }

  float time = 0;
  int round = 0;
  size_t at = 0;
  bool stopped = false;
  // Set by the group around this run, so that an ended part isn't advanced again in later frames.
  bool over = false;
  // Kept between frames, since the parts of a group may end in different ones.
  bool anyDone = false;
  Numbers from{};
};

static std::vector<Ref<Tween>>& Running() {
  static auto* running = new std::vector<Ref<Tween>>;  // objects may outlive every static one
  return *running;
}

Tween::Tween(const Motion& motion)
    : run_(std::make_unique<Run>(motion.body_)), startFrame_(Time::Frame()) {}
Tween::~Tween() = default;

Ref<Tween> Tween::Start(const Motion& motion) {
  const Ref<Tween> tween = Ref<Tween>::Adopt(new Tween(motion));
  // Begins here and not in RunFrame, so start values are taken and rivals stopped right away.
  tween->run_->Begin();
  Running().push_back(tween);
  return tween;
}

void Tween::Stop() {
  // The tween stays in the list until RunFrame clears it out, so this may be called from a
  // callback while the list is being walked.
  running_ = false;
  run_->Stop();
}

void Tween::StopAll(const SceneObject& object) {
  for (const Ref<Tween>& tween : Running()) {
    if (tween->run_->Concerns(object)) tween->Stop();
  }
}

void Tween::StopAll(std::string_view id) {
  for (const Ref<Tween>& tween : Running()) {
    if (tween->run_->body->id == id) tween->Stop();
  }
}

bool Tween::IsAnyRunning(std::string_view id) {
  return std::any_of(Running().begin(), Running().end(), [id](const Ref<Tween>& tween) {
    return tween->running_ && tween->run_->body->id == id;
  });
}

void Tween::RunFrame() {
  const size_t count = Running().size();  // those that callbacks start begin in the next frame
  for (size_t i = 0; i < count; ++i) {
    // Goes by index and holds its own reference, as a callback may start a tween and make the list
    // move.
    const Ref<Tween> tween = Running()[i];
    // One started in this frame waits for the next, so it isn't charged for time before its start.
    if (!tween->running_ || tween->startFrame_ == Time::Frame()) continue;
    // Only the outermost motion is asked for its clock; its parts follow it.
    float seconds = tween->run_->body->realTime ? Time::RealDelta() : Time::Delta();
    // Stays false if a step throws, so such a tween isn't taken to be going on.
    bool goesOn = false;
    Guarded("tween", [&] { goesOn = tween->run_->Advance(seconds) == Run::State::Running; });
    if (!goesOn) tween->running_ = false;
  }
  std::erase_if(Running(), [](const Ref<Tween>& tween) { return !tween->running_; });
}

bool Tween::IsIdle() { return Running().empty(); }
void Tween::Clear() { Running().clear(); }

}  // namespace engine
