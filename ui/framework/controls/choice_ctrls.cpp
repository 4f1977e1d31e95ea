/*
 * Keeps engine input fields and dropdowns in step with properties stored on the control.
 * InputFieldCtrl writes its setters through to the field and takes the text back when an edit
 * ends. DropdownCtrl mirrors an IObservableList: Follow copies the items and subscribes, and the
 * handlers repeat each change on tempObjects_ and the dropdown's options together. The source's
 * options must stay at the tail of the options, in the order of tempObjects_, as positions are
 * counted from the end. SetText and SetIndex return when the stored value is the same, which ends
 * the echo between widget and binding.
 */
#include "ui/framework/controls/choice_ctrls.h"

#include <algorithm>

#include "engine/core/convert.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "framework/core/hears.h"
#include "framework/data/value_convert.h"
#include "ui/framework/binding/describe.h"

using engine::Register;
// As the preferred mode it makes a binding without an extra word carry changes both ways.
constexpr auto kBoth = BindInfo::Mode::Both;

static const bool extended = [] {
  engine::template_rules::Extend("Input", {"InputFieldCtrl"});
  engine::template_rules::Extend("Dropdown", {"DropdownCtrl"});
  return true;
}();

// ---- text entry ----

const Ref<DependencyProperty> InputFieldCtrl::TextProperty =
    Describe<std::string>("Text", {.mode = kBoth});
const Ref<DependencyProperty> InputFieldCtrl::InteractableProperty =
    Describe<bool>("Interactable", {.initial = true});
const Ref<DependencyProperty> InputFieldCtrl::ReadOnlyProperty = Describe<bool>("ReadOnly");
const Ref<DependencyProperty> InputFieldCtrl::ClickProperty = Describe<void>("Click");
// EnabledProperty is a second name for one descriptor, so the attributes enabled and interactable
// share a stored value.
static const auto inputType =
    Register<InputFieldCtrl, BaseCtrl>("InputFieldCtrl")
        .Property<&InputFieldCtrl::Text, &InputFieldCtrl::SetText>()
        .Property<&InputFieldCtrl::Interactable, &InputFieldCtrl::SetInteractable>()
        .Property<&InputFieldCtrl::ReadOnly, &InputFieldCtrl::SetReadOnly>()
        .Properties<&InputFieldCtrl::Click>()
        .Static("TextProperty", &InputFieldCtrl::TextProperty)
        .Static("InteractableProperty", &InputFieldCtrl::InteractableProperty)
        .Static("EnabledProperty", &InputFieldCtrl::InteractableProperty)
        .Static("ReadOnlyProperty", &InputFieldCtrl::ReadOnlyProperty)
        .Static("ClickProperty", &InputFieldCtrl::ClickProperty);

void InputFieldCtrl::Init() {
  BaseCtrl::Init();
  if (engine::InputField* field = Field())
    field->onEndEdit.Add(Hears(this, &InputFieldCtrl::OnEndEdit));
  // The control listens to itself: whoever sends it these events can move the focus without
  // knowing the engine's field.
  Handle(EVENT_ACTIVATE, Hears(this, &InputFieldCtrl::OnActivate), this);
  Handle(EVENT_DEACTIVATE, Hears(this, &InputFieldCtrl::OnDeactivate), this);
}

// Looked up each time: a window may write to the control before it is first shown.
engine::InputField* InputFieldCtrl::Field() const { return Owner()->Get<engine::InputField>(); }

// An earlier listener may have put the text right: what the field holds now counts.
void InputFieldCtrl::OnEndEdit() {
  SetText(Field()->Text());
  // Told after the text is stored, so a command reads the new Text. It is told even when the edit
  // changed nothing and SetText returned early.
  PC(ClickProperty->propertyName);
}

void InputFieldCtrl::OnActivate() {
  if (engine::InputField* field = Field()) field->ActivateInputField();
}

void InputFieldCtrl::OnDeactivate() {
  if (engine::InputField* field = Field()) field->DeactivateInputField();
}

std::string InputFieldCtrl::Text() const {
  return ValueConvert::ToString(GetProperty(*TextProperty));
}

void InputFieldCtrl::SetText(const std::string& text) {
  // Compares with the stored property, not with the field: after an edit the field already holds
  // the new text, and only the property lags behind.
  if (text == Text()) return;
  if (engine::InputField* field = Field()) field->SetText(text);
  SetProperty(*TextProperty, text);
}

bool InputFieldCtrl::Interactable() const {
  return engine::ToBool(GetProperty(*InteractableProperty));
}

void InputFieldCtrl::SetInteractable(bool on) {
  // Written through without a check for change, so a repeated call also reaches a field that was
  // not there before.
  if (engine::InputField* field = Field()) field->SetInteractable(on);
  SetProperty(*InteractableProperty, on);
}

bool InputFieldCtrl::ReadOnly() const { return engine::ToBool(GetProperty(*ReadOnlyProperty)); }

void InputFieldCtrl::SetReadOnly(bool on) {
  if (engine::InputField* field = Field()) field->SetReadOnly(on);
  SetProperty(*ReadOnlyProperty, on);
}

// ---- choices ----

const Ref<DependencyProperty> DropdownCtrl::ValueProperty = Describe<int>("Value", {.mode = kBoth});
const Ref<DependencyProperty> DropdownCtrl::ItemsSourceProperty =
    Describe<Ref<IObservableList>>("ItemsSource");
// Index and SetIndex are registered as Value, the name that bindings use. ItemsProperty lets a
// template say items as well as itemsSource.
static const auto dropdownType =
    Register<DropdownCtrl, BaseCtrl>("DropdownCtrl")
        .Property("Value", &DropdownCtrl::Index, &DropdownCtrl::SetIndex)
        .Property<&DropdownCtrl::ItemsSource, &DropdownCtrl::SetItemsSource>()
        .Static("ValueProperty", &DropdownCtrl::ValueProperty)
        .Static("ItemsSourceProperty", &DropdownCtrl::ItemsSourceProperty)
        .Static("ItemsProperty", &DropdownCtrl::ItemsSourceProperty);

void DropdownCtrl::Init() {
  BaseCtrl::Init();
  dropdown_ = Owner()->Get<engine::Dropdown>();
  if (!dropdown_) return;
  dropdown_->onValueChanged.Add(Hears(this, &DropdownCtrl::SetIndex));
  // Insert does nothing while dropdown_ is null, so a source followed earlier has to be read again
  // here. The options come before SetValue, since an index needs an option to point at.
  Follow(ItemsSource());  // what was set before the control was ever shown
  dropdown_->SetValue(Index());
}

void DropdownCtrl::Remove() {
  // Unsubscribes, so that the list no longer calls a removed control; this empties the options
  // too.
  Follow(nullptr);
  BaseCtrl::Remove();
}

int DropdownCtrl::Index() const { return engine::ToInt(GetProperty(*ValueProperty)); }

void DropdownCtrl::SetIndex(int index) {
  if (index == Index()) return;
  // Stored before the widget is set: on a change from 0 to 2, a notice set off by SetValue(2)
  // finds Index() at 2 and returns.
  SetProperty(*ValueProperty, index);
  if (dropdown_) dropdown_->SetValue(index);
}

int DropdownCtrl::ItemCount() const {
  // Counts the template's own options too, so it can exceed the number of items in the source.
  return dropdown_ ? static_cast<int>(dropdown_->options.size()) : 0;
}

IObservableList* DropdownCtrl::ItemsSource() const { return DATA().As<IObservableList>(); }

// Does not touch the options itself: Follow runs from OnPropertyChanged when the path is
// PATH_DATA.
void DropdownCtrl::SetItemsSource(IObservableList* list) { SetDATA(list); }

void DropdownCtrl::OnPropertyChanged(const Args& args) {
  BaseCtrl::OnPropertyChanged(args);
  if (engine::ToText(args.at(0)) == PATH_DATA) Follow(ItemsSource());
}

void DropdownCtrl::Follow(IObservableList* source) {
  if (oldData_) {
    oldData_->OffItemAdded({this, &DropdownCtrl::OnAdd});
    oldData_->OffItemInserted({this, &DropdownCtrl::OnInsert});
    oldData_->OffItemRemoved({this, &DropdownCtrl::OnRemove});
    oldData_->OffCleared({this, &DropdownCtrl::OnClear});
    // Empties the options altogether, so those of the template last only until the first source is
    // left or cleared.
    OnClear({});
  }
  // Holding a Ref keeps the list alive until the next Follow has unsubscribed from it.
  oldData_ = source;
  if (!source) return;
  // Copied before subscribing, so no item arrives both here and through a notice.
  for (const Value& item : source->Items()) Insert(-1, item);
  source->OnItemAdded({this, &DropdownCtrl::OnAdd});
  source->OnItemInserted({this, &DropdownCtrl::OnInsert});
  source->OnItemRemoved({this, &DropdownCtrl::OnRemove});
  source->OnCleared({this, &DropdownCtrl::OnClear});
}

void DropdownCtrl::OnAdd(const Args& args) { Insert(-1, args.at(0)); }

void DropdownCtrl::OnInsert(const Args& args) { Insert(engine::ToInt(args.at(0)), args.at(1)); }

void DropdownCtrl::Insert(int index, const Value& item) {
  if (!dropdown_) return;
  // Taken before tempObjects_ grows, because the options still have their old size when first is
  // counted back from their end.
  const int count = static_cast<int>(tempObjects_.size());
  // A negative index means the end, and one too large is cut to it: with 3 items, -1 and 7 both
  // give 3.
  const int at = index < 0 ? count : std::min(index, count);
  const Ref<engine::Sprite> sprite(item.As<engine::Sprite>());
  tempObjects_.insert(tempObjects_.begin() + at, item);
  // Options that the template holds stay before those of the first source.
  const auto first = dropdown_->options.end() - count;
  // With 2 template options and 3 items, first is option 2, so an item for place 1 becomes option
  // 3. A sprite is shown without text.
  dropdown_->options.insert(first + at, {sprite ? "" : engine::ToText(item), sprite});
  dropdown_->RefreshShownValue();
}

void DropdownCtrl::OnRemove(const Args& args) {
  // Finds the first equal item, as ObservableList::Remove does, so both drop the same one among
  // duplicates.
  const auto found = std::find(tempObjects_.begin(), tempObjects_.end(), args.at(0));
  if (found == tempObjects_.end() || !dropdown_) return;
  const auto first = dropdown_->options.end() - static_cast<ptrdiff_t>(tempObjects_.size());
  // The option goes first, as erasing from tempObjects_ invalidates found and changes the size
  // that first was counted with.
  dropdown_->options.erase(first + (found - tempObjects_.begin()));
  tempObjects_.erase(found);
  dropdown_->RefreshShownValue();
}

void DropdownCtrl::OnClear(const Args&) {
  tempObjects_.clear();
  if (!dropdown_) return;
  dropdown_->options.clear();
  dropdown_->RefreshShownValue();
}
