/*
 * Runs a control that shows one of several options and lets another be picked from a list built
 * anew at each opening. A click or submit calls Open, which hangs a ground with a scrolled box of
 * buttons under the outermost canvas; list_ holds that ground and is at the same time the open
 * state. A row's click closes the list and goes through Set, which keeps the index in range,
 * refreshes the caption and then reports. Since the list is no child of the control, Close has to
 * remove it, also when the control is disabled.
 */
#include "engine/ui/dropdown.h"

#include <algorithm>

#include "engine/render/input_event.h"
#include "engine/render/theme.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "engine/ui/rect.h"
#include "engine/ui/register_ui.h"
#include "engine/ui/scroll_view.h"

namespace engine {

// The texts of the options in a template: "By power|By name".
static std::string OptionTexts(const Dropdown& dropdown) {
  std::vector<std::string> texts;
  for (const Dropdown::Option& option : dropdown.options) texts.push_back(option.text);
  return text::Join(texts, "|");
}

// The string carries no pictures, so options set this way have none.
static void SetOptionTexts(Dropdown& dropdown, const std::string& texts) {
  dropdown.options.clear();
  for (std::string& text : text::Split(texts, '|')) {
    dropdown.options.push_back({std::move(text), {}});
  }
  dropdown.RefreshShownValue();
}

static const auto type = Register<Dropdown, Control>("Dropdown")
                             .Fields<&Dropdown::onValueChanged>()
                             .Property("options", OptionTexts, SetOptionTexts)
                             .Property("value", &Dropdown::Value, &Dropdown::SetValueSilently);

// The ground behind the open list: a press beside the list, or the back key, closes it.
class DropdownGround : public HitArea, public EventReceiver, public KeyReceiver {
 public:
  DropdownGround() : EventReceiver({EventKind::PointerClick}) {}
  // Weak, because the ground is not a child of the dropdown and may outlast it.
  Weak<Dropdown> dropdown;
  void OnPointerClick(PointerData& data) override { Close(); }
  bool OnKey(const InputEvent& event) override { return dropdown && dropdown->OnKey(event); }

 private:
  void Close() {
    if (dropdown) dropdown->Close();
  }
};

Dropdown::Dropdown() : Control({EventKind::PointerClick, EventKind::Submit}) {}

void Dropdown::OnCreated() {
  if (!Part("_arrow")) {
    Line().SetAlignment(Align::Left, VerticalAlign::Middle);
    CaptionLabel().SetAlignment(Align::Left, VerticalAlign::Middle);
    CaptionLabel().Owner()->Add<LayoutElement>()->SetGrow(1);
    Image* arrow = NeedPart("_arrow").Add<Image>();
    arrow->SetSprite(Theme::Current().Picture("arrow-down"));
    arrow->SetColor(Theme::Current().ColorOf("gilt"));
    arrow->SetTakesHits(false);
  }
  // Has to follow the making of the arrow, without which it would leave the caption alone.
  RefreshShownValue();
  Control::OnCreated();
}

void Dropdown::OnDisabled() {
  Close();
  Control::OnDisabled();
}

void Dropdown::CopyFrom(const Script& original) {
  options = static_cast<const Dropdown&>(original).options;
}

void Dropdown::RefreshShownValue() {
  const int last = static_cast<int>(options.size()) - 1;
  // The inner max keeps the bounds in order when there are no options: last is -1 and the value
  // becomes 0. With three options left, a value of 4 becomes 2, and nothing is reported.
  value_ = std::clamp(value_, 0, std::max(0, last));
  if (!Owner() || !Part("_arrow")) return;
  const Option shown = last < 0 ? Option() : options[static_cast<size_t>(value_)];
  CaptionLabel().SetText(shown.text);
  // IconImage makes the icon when asked, so it is left alone until a picture is needed. Once made,
  // the icon is switched off for an option that has none.
  if (!shown.picture && !Part("_icon")) return;
  IconImage().SetSprite(shown.picture);
  IconImage().Owner()->SetActive(static_cast<bool>(shown.picture));
}

void Dropdown::Set(int index, bool report) {
  // A value set before there are options is dropped, not kept for later.
  if (options.empty()) return;
  index = std::clamp(index, 0, static_cast<int>(options.size()) - 1);
  if (index == value_) return;
  value_ = index;
  RefreshShownValue();
  if (report) onValueChanged.Invoke(Owner(), {index});
}

// ---- the list ----

static Canvas& OutermostCanvas(Canvas& canvas) {
  const Rect* above = Rect::Of(*canvas.Owner()).ParentRect();
  Canvas* outer = above ? above->NearestCanvas() : nullptr;
  return outer ? OutermostCanvas(*outer) : canvas;
}

// Below the control, or above it when there is more room.
static void PlaceBox(Rect& box, const Rect& ground, const Rect& control, size_t options) {
  constexpr float kLongest = 6.5f;  // rows; the half one tells that there are more
  const Area area = control.WorldArea();
  const Vec2 low = *ground.ToLocal(area.min);
  const Vec2 high = *ground.ToLocal(area.max);
  const Area room = ground.LocalArea();
  const float roomBelow = low.y - room.min.y, roomAbove = room.max.y - high.y;
  const float wanted =
      Theme::Current().Length("row") * std::min(kLongest, static_cast<float>(options));
  // Below wins if the list fits there or there is no more room above. With 260 wanted, 200 below
  // and 300 above, the box goes above at full height; with only 150 above it stays below, cut to
  // 200.
  const bool isBelow = roomBelow >= std::min(wanted, roomAbove);
  const float height = std::min(wanted, isBelow ? roomBelow : roomAbove);
  const float foot = isBelow ? low.y - height : high.y;
  box.Place({0.5f, 0.5f}, {0.5f, 0.5f}, {low.x, foot}, {high.x, foot + height});
}

void Dropdown::Open() {
  constexpr int kAboveWindow = 999;  // more than the orders that a window uses
  const Rect& own = Rect::Of(*Owner());
  Canvas* canvas = own.NearestCanvas();
  if (IsOpen() || !canvas || options.empty()) return;

  SceneObject* ground = SceneObject::Create("_options", OutermostCanvas(*canvas).Owner(), false);
  list_ = ground;
  Rect::Of(*ground).Fill();
  ground->Add<DropdownGround>()->dropdown = this;
  Canvas* top = ground->Add<Canvas>();
  top->SetOverridesSorting(true);
  top->SetSortingOrder(canvas->SortingOrder() + kAboveWindow);

  SceneObject* box = SceneObject::Create("box", ground);
  box->Add<Image>()->SetStyle("input");
  ScrollView* view = box->Add<ScrollView>();
  SceneObject* rows = SceneObject::Create("rows", box);
  rows->Add<VerticalLayout>();
  Rect::Of(*rows).Hang("top", {});
  for (int i = 0; i < static_cast<int>(options.size()); ++i) AddRow(*rows, i);
  PlaceBox(Rect::Of(*box), Rect::Of(*ground), own, options.size());

  // Switched on only now, with all rows in it. The layout is done at once because ScrollTo needs
  // the rows' places.
  ground->SetActive(true);
  Layout::RebuildNow(Rect::Of(*ground));
  SceneObject* chosen = rows->Child(value_);
  if (chosen) view->ScrollTo(*chosen->GetRect());
  if (EventSystem* events = EventSystem::Current(); events && events->SelectsByKeys()) {
    events->SetSelected(chosen);
  }
  ShowState();
}

void Dropdown::AddRow(SceneObject& rows, int index) {
  const Option& option = options[static_cast<size_t>(index)];
  SceneObject* object = SceneObject::Create(std::to_string(index), &rows);
  Button* row = object->Add<Button>();
  row->SetStyle("row");
  row->SetCaption(option.text);
  if (option.picture) row->IconImage().SetSprite(option.picture);
  object->Get<LineLayout>()->SetAlignment(Align::Left, VerticalAlign::Middle);
  if (index == value_) row->CaptionLabel().SetBold(true);
  row->onClick.Add(EventCallback(this, [this, index](const Args&) {
    // Listeners called by SetValue may let go of the dropdown; self keeps it alive until the
    // callback ends. Close comes first so that they find the list gone.
    const Ref<Dropdown> self(this);
    Close();
    SetValue(index);
  }));
}

void Dropdown::Close() {
  if (!list_) return;
  list_->Destroy();
  // Cleared here so that IsOpen is already false when ShowState asks for the looks.
  list_ = nullptr;
  // OnDisabled comes here too, and a control being switched off must not take the selection.
  if (EventSystem* events = EventSystem::Current(); events && IsActiveAndEnabled()) {
    events->SetSelected(Owner());
  }
  ShowState();
}

bool Dropdown::OnKey(const InputEvent& event) {
  if (!IsOpen() || event.kind != InputEvent::Kind::KeyDown || event.key != Key::Escape)
    return false;
  Close();
  return true;
}

// This only opens: while the list is there, the ground lies over the control and takes the click
// that closes it.
void Dropdown::OnPointerClick(PointerData& data) {
  if (IsInteractable()) Open();
}

void Dropdown::OnSubmit(EventData& data) {
  if (IsInteractable()) Open();
}

}  // namespace engine
