// The console's colours, and a panel that the space key unfolds and folds up.
#include "engine/core/register.h"
#include "engine/scene/animation.h"
#include "engine/ui/input.h"
#include "framework/core/base_script.h"

namespace {

class TestUISystem : public engine::Script {
 protected:
  void OnStarted() override {
    Log::Info("this is log!");
    Log::Warning("this is warning!");
    Log::Error("this is error!");
  }
};
// Two classes here share the name TestUISystem; the namespace keeps them apart in C++, and the
// registered names, with and without "Framework.", do so for lookups.
const auto type = engine::Register<TestUISystem, engine::Script>("TestUISystem");

namespace Framework {

class TestUISystem : public BaseScript {
 public:
  Weak<engine::Animator> anim;

 private:
  void UpdateLogic() override {
    if (!engine::Input::KeyWentDown(engine::Key::Space)) return;
    // Flips even without an animator, so the state follows the count of presses: the first sends
    // true, the second false.
    open_ = !open_;
    if (anim) anim->SetBool("open", open_);
  }
  bool open_ = false;
};
const auto type = engine::Register<TestUISystem, BaseScript>("Framework.TestUISystem")
                      .Fields<&TestUISystem::anim>();

}  // namespace Framework
}  // namespace
