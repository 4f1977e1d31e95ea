#include "app/walk_steps.h"

#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/data/config_system.h"
#include "framework/debug/walk_through.h"
#include "ui/framework/windows/ui_system.h"

void AddWalkSteps() {
  using Words = WalkThrough::Words;
  WalkThrough::AddStep("open", [](WalkThrough& walk, const Words& words) {
    const std::string& window = words.at(1);
    App::UI()->Show(window, words.size() > 2 ? Value(words[2]) : Value());
    walk.Find(window);
  });
  WalkThrough::AddStep("language", [](WalkThrough&, const Words& words) {
    const bool isChinese = words.at(1) == "zh";
    AppUtil::SetLanguage(isChinese ? LanguageCode::ChineseSimplified : LanguageCode::English);
    AppUtil::EmitEvent(ConfigSystem::EVENT_LANG_CHANGE);
  });
  WalkThrough::AddStep("close", [](WalkThrough&, const Words& words) {  //
    App::UI()->Hide(words.at(1));
  });
}
