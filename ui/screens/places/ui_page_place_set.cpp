// What a place and the people in it are called, and how it treats strangers. Nothing counts before
// it is proclaimed.
#include <algorithm>
#include <map>

#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "framework/data/game_config.h"
#include "framework/storage/secure_prefs.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_positions.h"
#include "game/places/place_rules.h"
#include "game/places/place_self.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/framework/windows/input_dialogs.h"
#include "ui/framework/windows/page_base.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/places/place_view.h"
#include "ui/screens/places/ui_place_mgr.h"

namespace {

// RemoveTitle keeps to the lower bound and InsertTitle to the upper one, while OnBtnLoad checks
// both.
constexpr size_t kFewest = 3, kMost = 15;  // titles
constexpr const char* kSavedTitles = "place_set_types";

// A title and its seat: a stool, chairs, and the one at the head.
class UIPlaceTitleItem : public ListCtrlItem {
 public:
  // Of five titles the first gets the stool, the next three get chairs and the fifth gets the
  // throne, with the ranks 1 to 5. The first is tested before the last, so a single title would
  // sit on the stool.
  void OnInit() override {
    const int last = list->DataCount() - 1;
    Get<TextCtrl>("name")->SetTextRaw(engine::ToText(data));
    Get<TextCtrl>("rank")->SetTextRaw(std::to_string(Index() + 1));
    Get<engine::Image>("seat")->SetIcon(Index() == 0      ? "bar-stool"
                                        : Index() == last ? "stone-throne"
                                                          : "wooden-chair");
  }
};
const auto itemType = engine::Register<UIPlaceTitleItem, ListCtrlItem>("UIPlaceTitleItem");

// The page works on a draft. What is typed and chosen stays in the controls and in titles_ until
// OnBtnModify writes it to the place. Refresh reads the place again, so coming back to the page or
// changing the language drops a draft that wasn't proclaimed.
class UIPagePlaceSet : public PageBase {
 public:
  // ---- parts, from the template ----
  Weak<engine::InputField> inputName;
  Weak<engine::Dropdown> dropGood, dropType;
  Weak<ListCtrl> listType;
  Weak<engine::Image> land, house;
  Weak<TextCtrl> textPeople;

  void OnActivate() override {
    PageBase::OnActivate();
    Refresh();
  }
  // A hidden page can wait, since OnActivate refreshes it anyway.
  void OnChangeLanguage(const Args&) override {
    if (Visible()) Refresh();
  }

  void OnTypeChanged(int index);
  void OnTitleSelect(int index);

  void OnBtnModify();
  void OnBtnSave();
  void OnBtnLoad();
  void OnBtnIcon() {
    if (const Place* place = FindPlace()) GameHelper::ShowRole(place->self->RoleId());
  }

 private:
  using Titles = std::vector<std::string>;  // the workers' first, the leader's last

  Place* FindPlace() const { return UIPlaceMgr::PlaceOf(*this); }
  // The last option stands for titles of his own: with four options it is 3, and 0 to 2 are ready
  // sets. This counts the options, so it holds only after FillOptions has run.
  int CustomSet() const { return static_cast<int>(dropType->options.size()) - 1; }

  void Refresh();
  void FillOptions();
  void ShowTitles(Titles titles);
  void ShowOwnTitles(Titles titles);
  void RemoveTitle(size_t index);
  void RenameTitle(size_t index);
  void InsertTitle(size_t index);

  // The titles as the list shows them, proclaimed or not. Only ShowTitles replaces them.
  Titles titles_;
};
const auto type =
    engine::Register<UIPagePlaceSet, PageBase>("UIPagePlaceSet")
        .Fields<&UIPagePlaceSet::inputName, &UIPagePlaceSet::dropGood, &UIPagePlaceSet::dropType,
                &UIPagePlaceSet::listType, &UIPagePlaceSet::land, &UIPagePlaceSet::house,
                &UIPagePlaceSet::textPeople>()
        .Methods<&UIPagePlaceSet::OnTypeChanged, &UIPagePlaceSet::OnTitleSelect,
                 &UIPagePlaceSet::OnBtnModify, &UIPagePlaceSet::OnBtnSave,
                 &UIPagePlaceSet::OnBtnLoad, &UIPagePlaceSet::OnBtnIcon>();

// ---- showing ----

void UIPagePlaceSet::Refresh() {
  const Place* place = FindPlace();
  if (!place) return;
  // Must come before any value is set: the values are positions among these options, and CustomSet
  // counts them.
  FillOptions();
  PlaceView::Show(*place, *land, *house);
  constexpr int kTimes = 76515;
  textPeople->SetTextFormatId(kTimes, {GameText::BigNumber(place->people->Count())});
  inputName->SetTextSilently(place->ConfigName());
  dropGood->SetValueSilently(static_cast<int>(place->Attitude()));
  const int32_t set = place->positions->TitleSet();
  // The place keeps -1 for titles of its own, which the list shows as its last option.
  dropType->SetValueSilently(set == -1 ? CustomSet() : set);
  Titles titles;
  for (const auto& [key, title] : place->positions->Names()) titles.push_back(title);
  ShowTitles(std::move(titles));
}

void UIPagePlaceSet::FillOptions() {
  dropGood->options.clear();
  // The order has to match the numbers of PlaceAttitude, because Refresh and OnBtnModify cast
  // between the attitude and the position in the list.
  for (const auto attitude : {PlaceAttitude::Good, PlaceAttitude::Bad, PlaceAttitude::NotCare}) {
    dropGood->options.push_back({PlaceRules::AttitudeText(attitude), nullptr});
  }
  dropGood->RefreshShownValue();
  dropType->options.clear();
  for (const std::string& set : PlacePositions::TitleSets()) {
    dropType->options.push_back({set, nullptr});
  }
  dropType->RefreshShownValue();
}

void UIPagePlaceSet::ShowTitles(Titles titles) {
  titles_ = std::move(titles);
  // Takes titles_ and not the parameter, which has just been moved from.
  listType->UpdateData(titles_);
}

// Whoever changes a title has titles of his own.
void UIPagePlaceSet::ShowOwnTitles(Titles titles) {
  ShowTitles(std::move(titles));
  // Set silently, as OnTypeChanged would otherwise replace the changed titles with the default
  // names.
  dropType->SetValueSilently(CustomSet());
}

// A ready set shows its own titles. The last option starts from default names, as many as the
// place has positions now, but at least two: a place with one gets the names for the keys of 0 and
// 1 out of 2.
void UIPagePlaceSet::OnTypeChanged(int index) {
  const Place* place = FindPlace();
  if (!place) return;
  if (index >= 0 && index < CustomSet()) return ShowTitles(PlacePositions::TitlesOf(index));
  const int32_t count = std::max(place->positions->Max(), 2);
  Titles titles;
  for (int32_t i = 0; i < count; ++i) {
    titles.push_back(PlacePositions::DefaultName(PlacePositions::KeyAt(i, count)));
  }
  ShowTitles(std::move(titles));
}

// ---- a title ----

void UIPagePlaceSet::OnTitleSelect(int index) {
  constexpr int kLongest = 5;
  const size_t at = static_cast<size_t>(index);
  // A negative index has turned into a huge number by the cast, so this one test covers both ends.
  if (at >= titles_.size()) return;
  auto* dialog = dynamic_cast<UIDialogInput*>(GameHelper::ShowWindow("UIPlaceName"));
  if (!dialog) return;
  dialog->inputField->DeactivateInputField();  // Escape would bring back what stood there before
  dialog->inputField->SetText(titles_[at]);
  dialog->SetLongest(kLongest);
  dialog->inputField->ActivateInputField();
  // TypedTitle reads this shared text and not the field, so it starts out as the old title for the
  // case that a button is pressed without typing.
  UIDialogInput::input = titles_[at];
  // All three buttons work on the position that was selected. It is copied into the callbacks,
  // since this method has long returned when they run.
  dialog->SetNegativeButton("", {this, [this, at] { RemoveTitle(at); }});
  dialog->SetNeutralButton("", {this, [this, at] { RenameTitle(at); }});
  dialog->SetPositiveButton("", {this, [this, at] { InsertTitle(at); }});
}

// Titles are kept with ";" between them.
static std::string TypedTitle() {
  // Blank input stays empty, which RenameTitle and InsertTitle take as nothing to do. The
  // semicolons are replaced last, so that the text put in for an invalid name passes through it
  // too: a valid "Elder;A" becomes "Elder_A".
  std::string title(engine::text::Trim(UIDialogInput::input));
  if (!title.empty() && !GameConfig::IsValidName(title)) title = GameConfig::Text(3336);
  std::ranges::replace(title, ';', '_');
  return title;
}

void UIPagePlaceSet::RemoveTitle(size_t index) {
  // With three titles left none can go.
  if (titles_.size() <= kFewest) return Screen::Tip(3796);
  Titles titles = titles_;
  titles.erase(titles.begin() + static_cast<std::ptrdiff_t>(index));
  ShowOwnTitles(std::move(titles));
}

void UIPagePlaceSet::RenameTitle(size_t index) {
  constexpr int kNotProclaimed = 84714;
  const std::string title = TypedTitle();
  if (title.empty()) return;
  Titles titles = titles_;
  titles[index] = title;
  ShowOwnTitles(std::move(titles));
  Screen::Tip(kNotProclaimed);
}

// The new title goes before the selected one, so the last place, the leader's, can't be taken by
// it: X inserted at 2 into A, B, C gives A, B, X, C.
void UIPagePlaceSet::InsertTitle(size_t index) {
  if (titles_.size() >= kMost) return Screen::Tip(3797);
  const std::string title = TypedTitle();
  if (title.empty()) return;
  Titles titles = titles_;
  titles.insert(titles.begin() + static_cast<std::ptrdiff_t>(index), title);
  ShowOwnTitles(std::move(titles));
  Screen::Tip(3763);
}

// ---- all of them ----

void UIPagePlaceSet::OnBtnModify() {
  Place* place = FindPlace();
  if (!place || titles_.empty()) return;
  place->SetConfigName(std::string(engine::text::Trim(inputName->Text())));
  place->SetAttitude(static_cast<PlaceAttitude>(dropGood->Value()));
  PlacePositions& positions = *place->positions;
  const bool isCustom = dropType->Value() >= CustomSet();
  positions.SetTitleSet(isCustom ? -1 : dropType->Value());
  // Has to come before the loop, which takes both its length and its keys from Max.
  positions.SetMax(static_cast<int32_t>(titles_.size()));
  std::map<int32_t, std::string> names;  // a set's are never his own
  for (int32_t i = 0; isCustom && i < positions.Max(); ++i) {
    names[PlacePositions::KeyAt(i, positions.Max())] = titles_[static_cast<size_t>(i)];
  }
  // For a ready set the map is still empty, and takes the place of names he may have given before.
  positions.SetNames(std::move(names));
  Screen::Tip(3688);
}

void UIPagePlaceSet::OnBtnSave() {
  // Only titles of his own can be saved; a ready set can be chosen again at any time.
  if (dropType->Value() != CustomSet() || titles_.empty()) return Screen::Tip(4057);
  Screen::Ask({.text = S(4055), .no = "", .onYes = {this, [this] {
                                                      // Joined with the same sign that OnBtnLoad splits
                                                      // at. TypedTitle keeps it out of the typed titles,
                                                      // or one title would come back as two.
                                                      SecurePrefs::SetString(
                                                          kSavedTitles,
                                                          engine::text::Join(titles_, ";"));
                                                      Screen::Tip(4058);
                                                    }}});
}

void UIPagePlaceSet::OnBtnLoad() {
  Screen::Ask(
      {.text = S(4056), .no = "", .onYes = {this, [this] {
                                              Titles titles = engine::text::Split(
                                                  SecurePrefs::GetString(kSavedTitles), ';');
                                              // Too few or too many titles are refused and leave
                                              // the page as it is. Those that pass only join the
                                              // draft and still have to be proclaimed.
                                              if (titles.size() < kFewest || titles.size() > kMost)
                                                return Screen::Tip(4060);
                                              ShowOwnTitles(std::move(titles));
                                              Screen::Tip(4058);
                                            }}});
}

}  // namespace
