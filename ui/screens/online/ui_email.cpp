// The player's letters, as the server keeps them. What lies in them is handed over by the reply
// itself (game/online/), once, whatever this window shows by then.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/goals/inherit_system.h"
#include "game/online/net_api.h"
#include "game/online/net_data.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/game_helper.h"

namespace {

// Decides the number at the top, the button of a row and the warning before a letter is removed,
// so that the three agree.
bool HoldsThings(const EmailData& letter) { return letter.got == 0 && !letter.attach.empty(); }

// Shows the list that the server sends and keeps it in step with later events. Reading or removing
// a letter changes its one row, without asking for the whole list again.
class UIEmail : public UIWindow {
 public:
  // ---- parts, from the template ----
  Weak<ListCtrl> list;
  Weak<TextCtrl> textNum;
  Weak<engine::SceneObject> empty;

  void Init() override {
    UIWindow::Init();
    Handle(NetApi::EVENT_EMAIL_GET, Hears(this, &UIEmail::OnLetters));
    Handle(NetApi::EVENT_EMAIL_READ, Hears(this, &UIEmail::OnRead));
    Handle(NetApi::EVENT_EMAIL_REMOVE, Hears(this, &UIEmail::OnRemoved));
    Handle(NetApi::EVENT_LOGIN, Hears(this, [this] {  // another device has taken over
             if (App::Data()->token.empty()) Hide();
           }));
  }

  // ShowCount sets the sign for an empty list from the rows of last time, so it must run before
  // that sign is switched off. The request goes out last.
  void OnShow() override {
    GameHelper::PopIn(*Owner());
    ShowCount();
    empty->SetActive(false);  // that isn't known yet
    NetApi::GetMails();
  }

 private:
  void OnLetters(const engine::List& letters) {
    list->UpdateData(letters.items);
    ShowCount();
  }

  void OnRead(const std::string& id) {
    const int index = IndexOf(id);
    // The news may concern a letter that is no longer in the list.
    if (index < 0) return;
    // The entry is changed before the row and the count are renewed, since both read it.
    list->Data()[static_cast<size_t>(index)].As<EmailData>()->got = 1;
    list->UpdateItem(index);
    ShowCount();
  }

  void OnRemoved(const std::string& id) {
    if (const int index = IndexOf(id); index >= 0) list->Remove(index);
    ShowCount();
  }

  // Gives the position in the list, or -1 if no letter has this id.
  int IndexOf(const std::string& id) const {
    const Args& letters = list->Data();
    const auto found = std::ranges::find_if(
        letters, [&id](const Value& entry) { return entry.As<EmailData>()->id == id; });
    return found == letters.end() ? -1 : static_cast<int>(found - letters.begin());
  }

  // Counts letters with something still to take, not all letters: of five letters, two with
  // untaken things give 2. The empty sign goes by the whole list, so it stays off while read
  // letters remain.
  void ShowCount() {
    const Args& letters = list->Data();
    const auto count = std::ranges::count_if(
        letters, [](const Value& entry) { return HoldsThings(*entry.As<EmailData>()); });
    textNum->SetTextFormat({static_cast<int32_t>(count)});
    empty->SetActive(letters.empty());
  }
};
const auto windowType = engine::Register<UIEmail, UIWindow>("UIEmail")
                            .Fields<&UIEmail::list, &UIEmail::textNum, &UIEmail::empty>();

class UIEmailItem : public ListCtrlItem {
 public:
  // ---- parts, from the template ----
  Weak<IconCtrl> icon;
  Weak<TextCtrl> nameText, desc, num;
  Weak<engine::SceneObject> envelope;  // in place of the icon
  Weak<engine::SceneObject> use, on;   // the button, and the mark that all was taken

  void OnInit() override {
    const EmailData& letter = *Entry<EmailData>();
    Write(*nameText, letter.subject);
    Write(*desc, letter.text);
    const CountList things = letter.BonusItems();
    icon->Owner()->SetActive(!things.Empty());
    envelope->SetActive(things.Empty());
    // Only the first thing is shown with its amount, even if the letter holds several; a letter
    // without any shows the envelope.
    if (!things.Empty()) {
      icon->SetThingId(things.begin()->key);
      icon->SetDown(things.begin()->value);
    }
    constexpr int64_t kDay = 24 * 60 * 60;
    // Whole days, with the rest cut off: 36 hours left give 1. A time that has passed gives 0, and
    // anything above 9999 is shown as 9999.
    const int64_t left = (std::max<int64_t>(letter.expireTime, 0) - AppUtil::NowSeconds()) / kDay;
    num->SetTextFormat({static_cast<int32_t>(std::clamp<int64_t>(left, 0, 9999))});
    OnUpdate();
  }

  // The part of a row that changes when its things are taken. A letter that never held any, with
  // got at 0, shows neither button nor mark.
  void OnUpdate() override {
    const EmailData& letter = *Entry<EmailData>();
    use->SetActive(HoldsThings(letter));
    on->SetActive(letter.got > 0);
  }

  void OnSelect(const std::string& button) override {
    // A counted reference, which the question below holds too, so the letter lives until the
    // answer even if the list is filled anew in the meantime.
    const Ref<EmailData> letter(Entry<EmailData>());
    if (!letter) return;
    if (button == "use") return Take(*letter);
    if (button != "bg") return;
    // Things not yet taken are named in the question; otherwise that place stays empty.
    const std::string things = HoldsThings(*letter) ? GameText::Things(letter->BonusItems()) : "";
    Screen::Ask({.text = F(3343, {things}), .title = S(3337), .no = "", .onYes = [letter] {
                   letter->Remove();
                 }});
  }

 private:
  // Letters of the game itself are numbers of texts, and follow the language.
  static void Write(TextCtrl& line, const std::string& text) {
    // "3343" would be looked up as a text, while "Hello" is no number and is shown as it stands.
    engine::ParseLong(text) ? line.SetText(text) : line.SetTextRaw(text);
  }

  // Letters of type 0 are first held against what InheritSystem can take in. If it refuses, its
  // reason is shown and nothing is requested, so the things stay in the letter. Other types, or a
  // game without that system, go straight to the request.
  static void Take(EmailData& letter) {
    const auto* store = GameSystem::Find<InheritSystem>();
    const bool isLimited = letter.type == 0 && store;
    const std::string refusal = isLimited ? store->CheckAdd(letter.BonusItems()) : "";
    refusal.empty() ? letter.Get() : Screen::Tip(refusal);
  }
};
const auto itemType =
    engine::Register<UIEmailItem, ListCtrlItem>("UIEmailItem")
        .Fields<&UIEmailItem::icon, &UIEmailItem::nameText, &UIEmailItem::desc, &UIEmailItem::num,
                &UIEmailItem::envelope, &UIEmailItem::use, &UIEmailItem::on>();

}  // namespace
