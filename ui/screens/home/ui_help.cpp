// The help: chapters, and their lessons to read. Every window can open it at a lesson.
#include <algorithm>

#include "engine/core/convert.h"
#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/platform/device.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/json.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/lists/scroll_rect_ctrl.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// Reads chapters and lessons from the "help" table and shows them as two lists and a text.
// Choosing a chapter fills the second list and opens its first lesson; choosing a lesson fills the
// text. Other windows come in through UIWindow::showLesson, and the lesson they ask for waits in
// requestedLesson_ until OnShow takes it.
struct Lesson {
  std::string name, content;  // texts by their ids
  // Read from the id, so it may differ from the lesson's index in the chapter.
  int64_t number = 0;         // from 0
};
struct Chapter {
  std::string name;
  std::vector<Lesson> lessons;
};

std::vector<Chapter> ReadChapters() {
  constexpr size_t kNumberAt = 3;  // within the id of a lesson's name
  std::vector<Chapter> chapters;
  for (const auto& [id, value] : *App::Config()->GetJson("help")) {
    const JsonObject* row = value.As<JsonObject>();
    if (!row) continue;
    Chapter& chapter = chapters.emplace_back(Chapter{row->Text("name"), {}});
    for (int n = 1;; ++n) {
      const std::vector<std::string> words =
          engine::text::Split(row->Text("item" + std::to_string(n)), ' ');
      // The first item without two words ends the chapter, so a gap in the numbering hides
      // whatever follows it.
      if (words.size() < 2) break;
      // Drops the first three characters: "abc12" leaves "12" and gives the number 11. The min
      // keeps substr from throwing on a shorter word.
      const std::string number = words[0].substr(std::min(kNumberAt, words[0].size()));
      chapter.lessons.push_back({words[0], words[1], engine::ParseLong(number).value_or(0) - 1});
    }
  }
  return chapters;
}

class UIHelp : public UIWindow {
 public:
  static void ShowLesson(int lesson) {  // 203: the third one of chapter 2
    // Must be set before the window is shown, as OnShow reads it.
    requestedLesson_ = lesson;
    GameHelper::ShowWindow("UIHelp");
  }

  void Init() override {
    UIWindow::Init();
    chapters_ = ReadChapters();
    std::vector<std::string> names;
    for (const Chapter& chapter : chapters_) names.push_back(chapter.name);
    Get<ListCtrl>("list1")->UpdateData(names);
  }

  void OnShow() override {
    UIWindow::OnShow();
    GameHelper::PopIn(*Owner());
    // Taken and cleared at once, so the next plain opening doesn't jump to this lesson again.
    const int lesson = std::exchange(requestedLesson_, 0);
    if (lesson == 0 && chapter_ >= 0) return;  // where he has stopped to read
    // For 203 the chapter's index is 203 / 100 - 1 = 1 and the lesson's number 203 % 100 - 1 = 2.
    // On a first opening without a request, max turns -1 into 0.
    SetChapter(std::max(lesson / 100 - 1, 0));
    if (lesson > 0) SetLessonNumber(lesson % 100 - 1);
  }

  void OnChapter(int index) { SetChapter(index); }
  void OnLesson(int index) { SetLesson(index); }
  void OnHrefClick(const std::string& link) {
    if (link.find("://") != link.npos) engine::Device::OpenUrl(link);
  }

 private:
  void SetChapter(int index) {
    if (index == chapter_ || index >= static_cast<int>(chapters_.size())) return;
    chapter_ = index;
    Mark("list1", index);
    std::vector<std::string> names;
    for (const Lesson& lesson : Lessons()) names.push_back(lesson.name);
    Get<ListCtrl>("list2")->UpdateData(names);
    // Without this, SetLesson(0) would do nothing when the former chapter stood at lesson 0, and
    // the old text would stay.
    lesson_ = -1;
    SetLesson(0);
  }

  void SetLesson(int index) {
    if (index == lesson_) return;
    lesson_ = index;
    Mark("list2", index);
    // An index out of range, such as the -1 for a number that wasn't found, takes the mark off the
    // rows and leaves the text as it is.
    if (index < 0 || index >= static_cast<int>(Lessons().size())) return;
    Get<TextCtrl>("textContent")->SetText(Lessons()[static_cast<size_t>(index)].content);
    Get<ScrollRectCtrl>("page")->SetNormalizedPosition({0, 1});
  }

  void SetLessonNumber(int64_t number) {
    const auto found = std::ranges::find(Lessons(), number, &Lesson::number);
    SetLesson(found == Lessons().end() ? -1 : static_cast<int>(found - Lessons().begin()));
  }

  void Mark(const char* list, int index) {
    const ListCtrl& rows = *Get<ListCtrl>(list);
    // Goes through all rows, so the former mark vanishes without being remembered.
    for (int i = 0; i < rows.ItemCount(); ++i) {
      rows.GetItem(i)->Get<engine::Image>("sel")->Owner()->SetActive(i == index);
    }
  }

  const std::vector<Lesson>& Lessons() const {
    // A chapter must have been chosen: with -1 the cast gives a huge index and at() throws.
    return chapters_.at(static_cast<size_t>(chapter_)).lessons;
  }

  static inline int requestedLesson_ = 0;

  std::vector<Chapter> chapters_;
  int chapter_ = -1, lesson_ = -1;
};
const auto type = engine::Register<UIHelp, UIWindow>("UIHelp")
                      .Methods<&UIHelp::OnChapter, &UIHelp::OnLesson, &UIHelp::OnHrefClick>();

class UIHelpItem : public ListCtrlItem {
 public:
  void OnInit() override { Get<TextCtrl>("Label")->SetText(engine::ToText(data)); }
};
const auto itemType = engine::Register<UIHelpItem, ListCtrlItem>("UIHelpItem");

// The value is of no interest: initialising it runs the lambda at start-up, before any window is
// opened.
const bool filled = [] {
  UIWindow::showLesson = &UIHelp::ShowLesson;
  return true;
}();

}  // namespace
