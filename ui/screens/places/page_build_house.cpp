// Where people live: what they are paid, and what is spent to bring in more of them.
#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "framework/data/value_convert.h"
#include "game/buildings/house.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/places/place.h"
#include "game/places/place_people.h"
#include "game/places/place_rules.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/places/ui_building.h"

namespace {

// Shows how many people live in a place against the room there is, and lets the player set their
// pay and the money spent on newcomers. The pay is typed as a percentage of the standard rate,
// while the house keeps the rate itself. Editing a field just recomputes the texts beside it from
// the typed value. The house is changed by the save button alone, which reads both fields once
// more.
class UIPageBuildHouse : public UIPageBuildBase {
 public:
  Weak<engine::InputField> inputPay;  // percent of the usual pay
  Weak<engine::InputField> inputAd;
  Weak<TextCtrl> textPay, textSubNum, textAddNum, textPeople, textIdle;
  Weak<engine::Image> filled;

  void OnPayEdited(const std::string&) { ShowPay(ReadRate()); }
  void OnAdEdited(const std::string&) { ShowNewcomers(ReadNumber(*inputAd)); }

 protected:
  void Refresh() override {
    UIPageBuildBase::Refresh();
    GetWindow().SetPositiveButton(3682, {this, &UIPageBuildHouse::OnBtnSave});
    const House& house = Get<House>();
    // The reverse of ReadRate, rounded to a whole percent: three quarters of the standard rate
    // shows as 75.
    inputPay->SetTextSilently(
        std::to_string(engine::Round(house.Rate() / PlaceRules::StandardRate() * 100)));
    WriteNumber(*inputAd, house.Fund());
    ShowPay(house.Rate());
    ShowNewcomers(house.Fund());
  }
  void ShowHead() override {
    const int32_t people = GetPlace().people->Count(), room = Get().TotalN();
    const std::string peopleText = GameText::BigNumber(people),
                      roomText = GameText::BigNumber(room);
    GetWindow().ShowHead(3704, {peopleText, roomText});
    textPeople->SetTextFormat({peopleText, roomText});
    textIdle->SetTextFormat({GameText::BigNumber(GetPlace().people->Idle())});
    // A house that is exactly full still counts as well; the style changes with the first person
    // too many.
    filled->SetStyle(people > room ? "bar-life" : "bar-health");  // some have to sleep outside
    // At least 1 is divided by, so a house without room doesn't divide by zero. 30 people with
    // room for 40 fill 0.75.
    filled->SetFillAmount(static_cast<float>(people) / static_cast<float>(std::max(room, 1)));
  }

 private:
  // The cut number is written back, so the field shows what is used: 150 becomes 100 and gives the
  // standard rate, 50 gives half of it.
  float ReadRate() {
    const float typed = ValueConvert::ToFloat(inputPay->Text());
    const float percent = std::clamp(typed, 0.0f, 100.0f);
    inputPay->SetTextSilently(engine::GeneralText(percent));
    return percent / 100 * PlaceRules::StandardRate();
  }
  // The rate is handed in instead of read from the house, so that a pay not yet saved can be
  // judged by its cost and by how many would leave.
  void ShowPay(float rate) {
    const House& house = Get<House>();
    textPay->SetTextFormat({GameText::BigNumber(house.ValueAtRate(rate))});
    textSubNum->SetTextFormat({GameText::BigNumber(house.LeaveCount(rate))});
  }
  void ShowNewcomers(int32_t fund) {
    textAddNum->SetTextFormat({GameText::BigNumber(House::CountForValue(fund))});
  }
  void OnBtnSave() {
    House& house = Get<House>();
    // ReadRate limits the value again here, so the saved rate keeps to the range whatever the
    // field holds.
    house.SetRate(ReadRate());
    house.SetFund(ReadNumber(*inputAd));
    TellSaved(house.Fund());
  }
};
const auto type = engine::Register<UIPageBuildHouse, UIPageBuildBase>("UIPageBuildHouse")
                      .Fields<&UIPageBuildHouse::inputPay, &UIPageBuildHouse::inputAd,
                              &UIPageBuildHouse::textPay, &UIPageBuildHouse::textSubNum,
                              &UIPageBuildHouse::textAddNum, &UIPageBuildHouse::textPeople,
                              &UIPageBuildHouse::textIdle, &UIPageBuildHouse::filled>()
                      .Methods<&UIPageBuildHouse::OnPayEdited, &UIPageBuildHouse::OnAdEdited>();

}  // namespace
