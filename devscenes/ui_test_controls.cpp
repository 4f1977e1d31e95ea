// A page with every control, in use.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/scene/scene_object.h"
#include "framework/core/app.h"
#include "framework/sound/sound_system.h"
#include "ui/framework/binding/view_model_base.h"
#include "ui/framework/controls/icon_ctrl.h"
#include "ui/framework/controls/line_renderer.h"
#include "ui/framework/controls/property_items.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/page_ctrl.h"
#include "ui/framework/windows/ui_tip.h"
#include "ui/framework/windows/ui_window.h"

namespace {

// ---- what the page shows ----

enum class Kind { Gear = 1, Item, Skill };

// The name is a key for S, not text to show, and only the pointer is kept, so it must point to
// something that outlives the ware, as a literal does.
class Ware : public Object, public IIconSubject {
 public:
  Ware(Kind kind, const char* name, int picture, int quality, int count, Rank rank = {})
      : kind(kind), name(name), count(count), picture_(picture), quality_(quality), rank_(rank) {}

  const Kind kind;
  const char* const name;
  const int count;

  Ref<engine::Sprite> IconSprite() const override {
    // The number of the picture picks the atlas, not the kind: the stones are an Item, yet 2147
    // lies below 3000 and is looked for among the equipment, while 3078 is looked for among the
    // items.
    const char* atlas = picture_ < 3000 ? "Texture/Icon/equip" : "Texture/Icon/item";
    return engine::SpriteAtlas::Load(atlas)->Find(std::to_string(picture_));
  }
  int IconQuality() const override { return quality_; }
  // The optional is filled for each ware; one made without a rank gives a default Rank, not an
  // empty optional.
  std::optional<Rank> IconRank() const override { return rank_; }

 private:
  int picture_;
  int quality_;
  Rank rank_;
};

const std::vector<Ref<Ware>>& Wares() {
  // Made at the first call and kept until the program ends, so the bare pointers that the icons
  // are given stay valid when the page is refilled or closed.
  static const std::vector<Ref<Ware>> wares{
      Make<Ware>(Kind::Item, "test.ware.herbs", 3078, 1, 12),
      Make<Ware>(Kind::Item, "test.ware.potion", 3052, 2, 3),
      Make<Ware>(Kind::Gear, "test.ware.sword", 2004, 3, 1, IIconSubject::Rank{4, 0}),
      Make<Ware>(Kind::Gear, "test.ware.robe", 2016, 4, 1, IIconSubject::Rank{7, 0}),
      Make<Ware>(Kind::Item, "test.ware.orb", 3162, 5, 1, IIconSubject::Rank{12000, 2}),
      Make<Ware>(Kind::Skill, "test.ware.scroll", 3701, 6, 1, IIconSubject::Rank{1, 1}),
      Make<Ware>(Kind::Item, "test.ware.stones", 2147, 1, 88),
      Make<Ware>(Kind::Gear, "test.ware.boots", 2034, 2, 1, IIconSubject::Rank{2, 0}),
      Make<Ware>(Kind::Skill, "test.ware.flute", 2063, 3, 1, IIconSubject::Rank{1, 0})};
  return wares;
}

class VMTestControls : public ViewModelBase {
 public:
  float Amount() const { return amount_; }
  // Share is worked out from the amount and has no setter, so its change has to be announced here
  // too. Clamping keeps both within bounds: CmdMore at 0.95 gives 1, not 1.05, and the share reads
  // 100%.
  void SetAmount(float amount) {
    amount_ = std::clamp(amount, 0.0f, 1.0f);
    PC("Amount");
    PC("Share");
  }
  std::string Share() const { return engine::FixedText(amount_ * 100, 0) + "%"; }
  void CmdLess() { SetAmount(amount_ - 0.1f); }
  void CmdMore() { SetAmount(amount_ + 0.1f); }

  const std::string& Hall() const { return hall_; }
  void SetHall(const std::string& name) {
    hall_ = name;
    PC("Hall");
  }
  int Order() const { return order_; }
  void SetOrder(int order) {
    order_ = order;
    PC("Order");
  }

  // Both switches read and write the sound system directly; the model keeps no copy that could
  // differ from it.
  bool Music() const { return App::Sound()->MusicEnabled(); }
  void SetMusic(bool on) { App::Sound()->SetMusicEnabled(on); }
  bool Effects() const { return App::Sound()->EffectEnabled(); }
  void SetEffects(bool on) { App::Sound()->SetEffectEnabled(on); }

  // The name in the link completes a text key: "a" would look up "test.link.a".
  void CmdLink(const std::string& name) { UITip::ShowTip(S("test.link." + name)); }

  void OnViewShow(const Value& param) override {
    ViewModelBase::OnViewShow(param);
    // Runs at each showing, so a name entered earlier gives way to the standard one in the current
    // language.
    SetHall(S("test.hall"));
  }

 private:
  float amount_ = 0.6f;
  std::string hall_;
  int order_ = 0;
};
const auto modelType =
    engine::Register<VMTestControls, ViewModelBase>("VMTestControls")
        .Property<&VMTestControls::Amount, &VMTestControls::SetAmount>()
        .Properties<&VMTestControls::Share>()
        .Property<&VMTestControls::Hall, &VMTestControls::SetHall>()
        .Property<&VMTestControls::Order, &VMTestControls::SetOrder>()
        .Property<&VMTestControls::Music, &VMTestControls::SetMusic>()
        .Property<&VMTestControls::Effects, &VMTestControls::SetEffects>()
        .Methods<&VMTestControls::CmdLess, &VMTestControls::CmdMore, &VMTestControls::CmdLink>();

// ---- the page ----

class UITestControls : public UIWindow {
 public:
  void Init() override {
    UIWindow::Init();
    // The hook is static and so shared by all icons, not just those of this page. It captures
    // nothing and doesn't depend on this window living on. The cast is unchecked and holds only
    // for things that are Wares, which is what ShowWares puts into the cells.
    IconCtrl::showThing = [](IIconSubject& thing) {
      UITip::ShowTip(S(static_cast<Ware&>(thing).name));
    };
  }
  void OnShow() override {
    ShowWares(0);
    ShowProperties();
    ShowSettings();
    OnPage(0);
    Get<LineCtrl>("road")->UpdateLine();
  }

  // The settings hold texts that S has already looked up, so they are filled anew to get the new
  // language. That also puts the tax back to 12000 and the posture to its first state.
  void OnChangeLanguage(const Args& args) override { ShowSettings(); }

  // The tabs have to stand in the order of Kind, with one for everything before them: 0 shows all,
  // 1 gear, 2 items, 3 skills.
  void OnKind(int tab) { ShowWares(tab); }
  // Pages count from 0 but are shown from 1, so page 0 reads "1 / 3".
  void OnPage(int page) {
    Get<TextCtrl>("page")->SetTextRaw(std::to_string(page + 1) + " / " + std::to_string(kPages));
  }
  void OnBtnBefore() { Turn(-1); }
  void OnBtnNext() { Turn(1); }
  void OnBtnChallenge() { Tell("test.challenged"); }
  void OnBtnGive() { Tell("test.given"); }

 private:
  static constexpr int kPages = 3;

  void Turn(int by) {
    PageCtrl& pages = *Get<PageCtrl>("pages");
    // Wraps round at both ends. Adding kPages keeps the left side of % from going negative: back
    // from page 0 is (0 - 1 + 3) % 3 = 2, on from page 2 is (2 + 1 + 3) % 3 = 0.
    pages.SetCurSel((pages.CurSel() + by + kPages) % kPages);
  }
  void Tell(const char* text) {
    // The cast relies on the page being bound to VMTestControls. The name is taken at the moment
    // of telling, so it includes what was entered through SetHall.
    const std::string& hall = static_cast<VMTestControls*>(ViewModel())->Hall();
    UITip::ShowTip(F(S(text), {hall}));
  }

  // Fills the grid up to kCells with empty cells after the wares, so it keeps its size for each
  // tab: tab 2 lets four wares through and needs eight empty cells, tab 0 lets nine through and
  // needs three.
  void ShowWares(int kind) {
    constexpr int kCells = 12;
    ListCtrl& cells = *Get<ListCtrl>("cells");
    cells.Remove(-1);
    for (const Ref<Ware>& ware : Wares()) {
      if (kind > 0 && static_cast<int>(ware->kind) != kind) continue;
      IconCtrl& icon = *cells.Add(0)->Get<IconCtrl>();
      icon.SetThing(ware.get());
      // A single piece shows no count: the herbs get 12, the sword nothing.
      if (ware->count > 1) icon.SetDown(ware->count);
    }
    while (cells.ItemCount() < kCells) cells.Add(0);
  }

  void ShowProperties() {
    struct Row {
      const char* key;
      int value;
      bool isRate;
    };
    ListCtrl& list = *Get<ListCtrl>("properties");
    list.Remove(-1);
    // The last row leaves out isRate, which then is false, so fame is a plain number like atk.
    for (const Row& row : {Row{"atk", 1204, false}, Row{"crit", 12, true}, Row{"fame", 1270}}) {
      UIPropertyItem& item = AddRow(list, 0);
      item.SetIsRate(row.isRate);
      item.SetKey(row.key);
      item.SetValue(row.value);
    }
  }

  void ShowSettings() {
    ListCtrl& list = *Get<ListCtrl>("settings");
    list.Remove(-1);

    auto& envoy = static_cast<UIPropertyBtnItem&>(AddRow(list, 1));
    envoy.SetKeyString(S("test.envoy"));
    envoy.SetValueString("<color=blue>" + S("test.guyan") + "</color>");
    // Tell runs at the press, not now, so the message names the hall as it is then.
    envoy.cb = {this, [this] { Tell("test.sent"); }};

    auto& posture = static_cast<UIPropertyDropdownItem&>(AddRow(list, 2));
    posture.SetKeyString(S("test.posture"));
    posture.Setup({S("test.peace"), S("test.watch"), S("test.war")}, 1);

    auto& tax = static_cast<UIPropertyInputItem&>(AddRow(list, 3));
    tax.SetKeyString(S("test.tax"));
    // The limits are set before the value, and 12000 lies between them.
    tax.SetMinValue(0);
    tax.SetMaxValue(50000);
    tax.SetValue(12000);

    auto& charm = static_cast<UIPropertyLockItem&>(AddRow(list, 4));
    charm.SetKey("critdef");
    charm.SetValue(86);
    charm.SetLock(true);
  }

  // The type picks the template of the row, and the caller casts the result to the matching class
  // without a check. So each number and its cast in ShowSettings must be changed together, and in
  // step with the templates of the list.
  static UIPropertyItem& AddRow(ListCtrl& list, int type) {
    return *static_cast<UIPropertyItem*>(list.AddItem(type));
  }
};
const auto type = engine::Register<UITestControls, UIWindow>("UITestControls")
                      .Methods<&UITestControls::OnPage, &UITestControls::OnBtnBefore,
                               &UITestControls::OnBtnNext, &UITestControls::OnKind,
                               &UITestControls::OnBtnChallenge, &UITestControls::OnBtnGive>();

}  // namespace
