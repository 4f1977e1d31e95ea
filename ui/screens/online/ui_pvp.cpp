// The arena: fights against the teams that other players have left there. The server keeps the
// places and pays the winners; the fights themselves happen here.
#include <algorithm>
#include <utility>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "engine/ui/toggle.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/game_text.h"
#include "game/core/player.h"
#include "game/core/screen.h"
#include "game/log/news.h"
#include "game/online/deliveries.h"
#include "game/online/net_api.h"
#include "game/online/net_data.h"
#include "game/roles/role.h"
#include "game/roles/role_things.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/goals/rank_item.h"
#include "ui/screens/online/board_window.h"

namespace {

struct Board {
  const char* name;
  PlayerRecKind record;
};
// The place in this array is the number of the tab.
constexpr Board kBoards[] = {{".pvp0", PlayerRecKind::Single}, {".pvp1", PlayerRecKind::Team}};

class UIPvp : public BoardWindow {
 public:
  // ---- parts, from the template ----
  Weak<engine::Toggle> toggleUseNewForm;
  Weak<TextCtrl> textTimes;

  int32_t MyRank() const { return myRank_; }

  // ---- what the player does ----
  void OnUseNewFormChanged(bool on) { useNewForm_ = on; }

  // Only sends the request; the fight begins in OnFightStart once the server has answered. The
  // board is settled at the press, so a change of tab while the question is open does not send the
  // fight elsewhere.
  void Challenge(const std::string& rid) {
    if (times_ < 1) return Screen::Tip(3910);
    const VoidCallback start(
        [rid, board = ThisBoard().name] { NetApi::StartPvpFight(rid, board); });
    if (!useNewForm_ || isWarned_) return start();
    // Only a yes sets the mark. Who turns the question down is asked again at the next challenge.
    Screen::Ask({.text = S(3917), .no = "", .onYes = [start] {
                   isWarned_ = true;
                   start();
                 }});
  }

  void Init() override {
    BoardWindow::Init();
    Handle(NetApi::EVENT_PVP_LIST, Hears(this, &UIPvp::OnList));
    Handle(NetApi::EVENT_PVP_FIGHT_START, Hears(this, &UIPvp::OnFightStart));
    Handle(NetApi::EVENT_PVP_FIGHT_END, Hears(this, &UIPvp::OnFightEnd));
  }
  void OnShow() override {
    BoardWindow::OnShow();
    // The choice is static and outlives the window, so the toggle from the template has to be
    // brought in line with it at each opening.
    toggleUseNewForm->SetIsOnSilently(useNewForm_);
    SetTimes(0);  // until the server says how many are left
  }

 private:
  // Any tab but 1 counts as the first board, also when none is selected and the index is negative.
  const Board& ThisBoard() const { return kBoards[tab->CurSel() == 1 ? 1 : 0]; }
  void SetTimes(int32_t times) {
    times_ = times;
    textTimes->SetTextFormat({times});
  }
  // Gives null when the list no longer has that opponent, as after a change of board between
  // request and reply; both callers provide for that.
  Ref<PvpData> FindOpponent(const std::string& rid) const {
    const auto found =
        std::ranges::find(opponents_, rid, [](const auto& other) { return other->rid; });
    return found == opponents_.end() ? nullptr : *found;
  }

  // The player's present team for this board goes along with the request. OnList later drops a
  // reply whose session is not the current tab.
  void Ask(int index) override {
    NetApi::GetPvpList(ThisBoard().name, Game().GetPlayerRec(ThisBoard().record), index);
  }

  // ---- what the server says ----
  void OnList(const SPvpGetList& reply) {
    if (!IsShowing() || reply.session != tab->CurSel()) return;  // he looks at the other board
    opponents_ = reply.arr;
    // Has to be set before the list is updated, because the items read it through MyRank() when
    // they are filled.
    myRank_ = reply.my;
    formation_ = reply.formation;
    SetTimes(reply.times);
    list->UpdateData(opponents_);
    if (opponents_.empty()) return ShowFirst("", "");
    ShowFirst(opponents_.front()->name, opponents_.front()->icon);
  }

  // By the end of the fight he may look at another board, or have another team.
  void OnFightStart(const SPvpFightStart& reply) {
    // Counted before the checks below, so it goes down even when no fight is shown here. 3 becomes
    // 2; 0 is lifted to 1 first and ends at 0, never below.
    SetTimes(std::max(times_, 1) - 1);
    const Ref<PvpData> other = FindOpponent(reply.other);
    if (!other || !FindGame() || !IsShowing()) return;  // he has given up waiting
    const Board& board = ThisBoard();
    // Copied now, because the player's team may change before the fight is over. Empty means that
    // the team the server has is used.
    const std::string team = useNewForm_ ? Game().GetPlayerRec(board.record) : std::string();
    // The result is sent even if the window is gone by then; only the update of formation_ needs
    // it. The board may be captured by reference, since it is an element of the constant array and
    // no part of the window.
    const auto end = [self = Weak<UIPvp>(this), rid = reply.other, team, &board](int winGroup) {
      if (self && !team.empty()) self->formation_ = team;
      NetApi::EndPvpFight(rid, winGroup, board.name, team);
    };
    GameHelper::FightRec(useNewForm_ ? team : formation_, reply.formation, other->name, other->icon,
                         end, board.record);
  }

  // Does not ask whether the window is showing: a prize has to reach the player in any case. An
  // opponent who is no longer in the list is replaced by the text for nobody.
  void OnFightEnd(const SPvpFightEnd& reply) {
    constexpr int32_t kLost = -2, kTitle = 3899;
    const Ref<PvpData> other = FindOpponent(reply.other);
    const std::string nobody = S(2066);
    const CountList prize = Deliveries::Sound(ParseCountList(reply.item));
    // The prize is handed over right here, inside the expression that words it, so this must run
    // exactly once for a reply.
    const std::string won =
        prize.Empty() || !Player::Find()
            ? nobody
            : GameText::Things(Player::Get().things->AddList(FormatCountList(prize)));
    // Places count from 0 and are shown from 1: an up of 4 reads as 5. It is widened before the
    // addition, so the largest value can't overflow. Anything negative names no place, yet only -2
    // is reported as a defeat.
    const std::string place = reply.up < 0 ? "" : F(3908, {int64_t{reply.up} + 1});
    const Args words{other ? other->name : nobody, won, place};
    if (reply.up == kLost) {
      News::Bad(3909, words, kTitle);
    } else {
      News::Good(3907, words, kTitle);
    }
    AskAgain();
  }

  // Both hold until the program ends.
  static inline bool useNewForm_ = true;  // fights with the present team, which then stays there
  static inline bool isWarned_ = false;   // he knows

  std::vector<Ref<PvpData>> opponents_;
  int32_t myRank_ = 0;     // from 0
  std::string formation_;  // the player's team as the server has it
  int32_t times_ = 0;      // fights that are left
};
const auto type = engine::Register<UIPvp, BoardWindow>("UIPvp")
                      .Fields<&UIPvp::toggleUseNewForm, &UIPvp::textTimes>()
                      .Methods<&UIPvp::OnUseNewFormChanged>();

class UIPvpItem : public RankItem {
 public:
  // The player's own line takes its rank from the window instead of the entry, and has no button
  // to challenge himself.
  void OnInit() override {
    const PvpData& data = *Entry<PvpData>();
    Get<TextCtrl>("num")->SetTextFormat({GameText::BigNumber(data.power)});
    Get<engine::Image>("icon")->SetSprite(GameHelper::Face(data.name, data.icon));
    ShowRank(data.name, IsOwn() ? Arena().MyRank() : data.rank, IsOwn());
    CommonUtil::GetChild(Owner(), "use", true)->SetActive(!IsOwn());
  }
  // The name of the button is ignored, so a press on any part of another player's line that
  // reports here is a challenge.
  void OnSelect(const std::string&) override {
    if (!IsOwn()) Arena().Challenge(Entry<PvpData>()->rid);
  }

 private:
  // The item works only inside a UIPvp window, as the result of the cast is used without a test.
  UIPvp& Arena() const { return *dynamic_cast<UIPvp*>(Window()); }
  bool IsOwn() const { return Entry<PvpData>()->rid == App::Data()->Rid(); }
};
const auto itemType = engine::Register<UIPvpItem, RankItem>("UIPvpItem");

}  // namespace
