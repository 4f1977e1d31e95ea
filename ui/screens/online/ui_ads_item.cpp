// An offer to watch an advert for a small reward, a few times in a life.
#include "engine/core/register.h"
#include "engine/core/text.h"
#include "engine/core/time.h"
#include "framework/core/app.h"
#include "framework/core/app_util.h"
#include "framework/core/hears.h"
#include "framework/data/count_list.h"
#include "framework/data/game_config.h"
#include "framework/storage/data_system.h"
#include "game/core/game_text.h"
#include "game/core/kinds.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/online/net_api.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "game/things/thing.h"
#include "platform/sdk_system.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/lists/list_ctrl_item.h"
#include "ui/screens/game_helper.h"

namespace {

// One row with one kind of advert. OnSelect checks the day's limit and, where the server rewards,
// the login; Watch starts the advert. The news of it comes back as events that every such row
// hears, and the one in active_ takes them. OnSeen then counts the use and gives the reward.
class UIAdsItem : public ListCtrlItem {
 public:
  // ---- settings ----
  int adsType = static_cast<int>(AdKind::Video);
  bool diamond = false;  // the server rewards it, and counts
  std::string title;     // the id of a text

  void Init() override {
    ListCtrlItem::Init();
    Handle("ads_clicked", Hears(this, &UIAdsItem::OnClicked));
    Handle("ads_closed", Hears(this, &UIAdsItem::OnClosed));
    Handle("ads_rewarded", Hears(this, &UIAdsItem::OnRewarded));
    // A new game has its own count, so the one on the row is read again.
    Handle("game_start", Hears(this, [this] { SetTimes(App::Data()->GetAdsTimes(Kind())); }));
  }
  void Enter() override { OnUpdate(); }
  void OnInit() override { OnUpdate(); }
  void OnUpdate() override {
    Get<TextCtrl>("textName")->SetText(title);
    SetTimes(App::Data()->GetAdsTimes(Kind()));
    ShowReadiness();
  }

  void OnSelect(const std::string& button) override {
    if (button != "use") return;
    // An empty text means that the day still allows it; otherwise it is the reason, shown as a
    // tip.
    const std::string refusal = App::Data()->IsAdsDayReady(DailyKey());
    if (!refusal.empty()) return Screen::Tip(refusal);
    if (!diamond) return Watch();
    GameHelper::RequireLogin({this, [this](int result) {  // nobody watches for nothing
                                if (result == 0) Watch();
                              }});
  }

 private:
  // Starts a new round, so the flags of the last advert are cleared first. Without a video at hand
  // the offer on the screen takes its place and answers by its own callback; active_ is emptied so
  // that no row takes events meanwhile.
  void Watch() {
    isCounted_ = isClicked_ = false;
    if (Kind() == AdKind::Video && !SDKSystem::IsVideoReady()) {
      active_ = nullptr;
      return Screen::OfferAdvert(diamond ? 85020 : 4421,
                                 [self = Weak<UIAdsItem>(this)](bool watched) {
                                   // The row may be gone by the time the offer ends, hence the
                                   // weak pointer.
                                   if (self && watched) self->OnSeen();
                                 });
    }
    // Set before the call, so that news arriving during ShowAd already finds its row.
    active_ = this;
    SDKSystem::ShowAd(Kind(), true);
  }

  AdKind Kind() const { return static_cast<AdKind>(adsType); }
  // Rows rewarded by the server have no count of their own here and are never used up by it.
  bool IsLeft() const { return diamond || timesLeft_ > 0; }
  std::string DailyKey() const {
    if (Kind() == AdKind::Inter) return "0";
    if (Kind() == AdKind::Video) return diamond ? "2" : "1";
    return "";
  }

  // Stores the count as well as showing it, so calling it with a value just read changes nothing
  // in the data.
  void SetTimes(int32_t times) {
    timesLeft_ = times;
    App::Data()->SetAdsTimes(Kind(), times);
    Get<TextCtrl>("textNum")->SetVisible(!diamond);
    Get<TextCtrl>("textNum")->SetTextFormat({times});
  }

  // Films are always to be had: without a network we have our own.
  void ShowReadiness() {
    isReady_ = Kind() == AdKind::Video || SDKSystem::IsAdsReady(Kind());
    Get<ButtonCtrl>("use")->SetInteractable(isReady_ && IsLeft());
  }
  void UpdateLogic() override {
    const auto second = static_cast<int64_t>(engine::Time::RealNow());
    // The fraction is cut off, so 3.2 and 3.9 both give 3 and the platform is asked once a second
    // rather than in each frame. The start value of -1 lets the first update through.
    if (std::exchange(lastSecond_, second) == second) return;
    const bool isReady = Kind() == AdKind::Video || SDKSystem::IsAdsReady(Kind());
    if (isReady != isReady_) ShowReadiness();
  }

  // ---- what is told of the advert that this row has asked for: only the first news count ----

  bool IsMine(AdKind kind) {
    if (active_.get() != this) return false;
    active_ = nullptr;
    return IsLeft() && kind == Kind();
  }
  void OnClicked(AdKind kind) {
    if (!IsMine(kind) || kind != AdKind::Inter || std::exchange(isClicked_, true)) return;
    OnSeen();
  }
  void OnClosed(AdKind kind) {
    if (IsMine(kind) && kind == AdKind::Inter) OnSeen();
  }
  void OnRewarded() {
    if (IsMine(AdKind::Video)) OnSeen();
  }

  void OnSeen() {
    // The flag is cleared only in Watch, so one round costs one use at most.
    if (!std::exchange(isCounted_, true)) CountUse();
    GiveReward();
  }

  // Takes one from the day's count for this key, and from the life's count unless the server
  // counts. The button is renewed last, because going from 1 to 0 has to lock it.
  void CountUse() {
    if (!diamond) SetTimes(timesLeft_ - 1);
    DataSystem& data = *App::Data();
    data.SetAdsTime(Kind(), AppUtil::NowSeconds());
    data.SetAdsTimesDay(DailyKey(), data.GetAdsTimesDay(DailyKey(), 0) - 1);
    ShowReadiness();
  }

  // A row of the server only reports, after a login. The others split a configured text at ';'
  // into several rewards and draw one of them, which may itself hold more than one thing.
  void GiveReward() {
    if (diamond) {
      return GameHelper::RequireLogin([](int result) {
        if (result == 0) NetApi::ReportDayAds();
      });
    }
    const std::vector<std::string> rewards =
        engine::text::Split(GameConfig::GlobalText(Kind() == AdKind::Inter ? 155 : 154), ';');
    if (rewards.empty() || !Player::Find()) return;
    const CountList reward =
        ParseCountList(rewards[AppUtil::RandomFrom(static_cast<int32_t>(rewards.size()))]);
    for (const auto& [id, count] : reward) {
      const Ref<Thing> thing = Player::Get().things->Add(id, count);
      // What couldn't be added isn't announced either.
      if (!thing) continue;
      News::Good(2047, {GameText::Amount(id, count)}, S(title));
      if (id == kMoneyId) SDKSystem::Stat(StatKind::Bonus, {static_cast<double>(count), 2});
    }
  }

  // Shared by all rows, so only one advert at a time has somebody waiting for it.
  static inline Weak<UIAdsItem> active_;  // whose advert is being shown

  int32_t timesLeft_ = 0;
  bool isReady_ = false, isClicked_ = false, isCounted_ = false;
  int64_t lastSecond_ = -1;
};
const auto type = engine::Register<UIAdsItem, ListCtrlItem>("UIAdsItem")
                      .Fields<&UIAdsItem::adsType, &UIAdsItem::diamond, &UIAdsItem::title>();

// What the account and adverts can do for this life, as one row of the system's page.
class UIOffers : public BaseCtrl {
 public:
  // Decided on entering and not followed afterwards. The Inter row must have an advert ready at
  // that moment; the video row needn't, since Watch has another way for it.
  void Enter() override {
    BaseCtrl::Enter();
    const DataSystem& data = *App::Data();
    Show("moneyItem", data.PayEnabled);
    // A login brings those of the day.
    Show("adsVideo", data.AdsEnabled && data.HasAdsDay("1", 0));
    Show("adsInter",
         data.AdsEnabled && data.HasAdsDay("0", 0) && SDKSystem::IsAdsReady(AdKind::Inter));
  }

 private:
  // The child is used unchecked, so the template must contain every row named above.
  void Show(const char* row, bool on) { CommonUtil::GetChild(Owner(), row, true)->SetActive(on); }
};
const auto offersType = engine::Register<UIOffers, BaseCtrl>("UIOffers");

}  // namespace
