// The leaderboards of all players, one under each tab.
#include <algorithm>
#include <map>
#include <utility>

#include "engine/core/register.h"
#include "engine/ui/image.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/data/json.h"
#include "framework/data/value_convert.h"
#include "framework/storage/data_system.h"
#include "game/core/game_base.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/goals/life_story.h"
#include "game/online/net_api.h"
#include "game/online/net_data.h"
#include "game/online/others_text.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_container.h"
#include "ui/framework/windows/ui_system.h"
#include "ui/screens/game_helper.h"
#include "ui/screens/goals/rank_item.h"
#include "ui/screens/online/board_window.h"

namespace {

// One row serves both directions: Ask sends the value of own under the name, and the items word
// the scores that come back with scoreText.
struct Board {
  const char* name;
  UserStat own;  // what the player brings to it
  int32_t scoreText;
};
// The first one counts the best score of the regular game.
constexpr Board kBoards[] = {
    {".power", UserStat::RecordShort, 2015}, {".power.team", UserStat::TeamPower, 2015},
    {".grade", UserStat::Grade, 3586},       {".age", UserStat::Age, 3184},
    {".lover", UserStat::Lover, 3185},       {".relative", UserStat::Relative, 3186},
    {".author", UserStat::Author, 3587}};

class UIRankNet : public BoardWindow {
 public:
  int32_t ScoreText() const { return kBoards[BoardIndex()].scoreText; }
  // Gives 0 until the server has answered for this tab.
  int32_t MyRank() const {
    const auto found = myRanks_.find(tab->CurSel());
    return found == myRanks_.end() ? 0 : found->second;
  }

  void Init() override {
    BoardWindow::Init();
    Handle(NetApi::EVENT_RANK, Hears(this, &UIRankNet::OnRanks));
    Handle(NetApi::EVENT_REC_RANK, Hears(this, &UIRankNet::OnRecord));
  }

 private:
  // Keeps the index inside the array whatever the tab says: with seven boards, -1 becomes 0 and 9
  // becomes 6.
  size_t BoardIndex() const {
    return static_cast<size_t>(
        std::clamp(tab->CurSel(), 0, static_cast<int>(std::size(kBoards)) - 1));
  }

  // The player's own value goes there, and the board comes back.
  void Ask(int index) override {
    const Board& board = kBoards[BoardIndex()];
    const std::string own = App::Data()->GetUserStat(board.own);
    // The first board takes the score from the game and sends the stat along as the record behind
    // it. For the others the stat itself is the score, passed through ToInt to make it a whole
    // number, and no record goes with it.
    if (index == 0) {
      NetApi::SubmitRank(std::to_string(GameBase::GetScore("0")), board.name, own, index);
    } else {
      NetApi::SubmitRank(std::to_string(ValueConvert::ToInt(own)), board.name, {}, index);
    }
  }

  void OnRanks(const engine::List& ranks, int32_t mine, int32_t session) {
    // Stored before the check, so that a late answer still counts for its own tab, and before the
    // list is updated, because the items read it through MyRank().
    myRanks_[session] = mine;
    if (!IsShowing() || session != tab->CurSel()) return;  // he looks at another one by now
    list->UpdateData(ranks.items);
    // Null for an empty board, or when the first entry is no RankData; the head of the window is
    // then cleared.
    const RankData* first = list->DataCount() > 0 ? list->Data()[0].As<RankData>() : nullptr;
    first ? ShowFirst(first->name, first->icon) : ShowFirst("", "");
  }

  // Another player's life. Whoever wrote the record, it must at least be one.
  void OnRecord(const std::string& rid, const std::string& record) {
    if (!IsShowing()) return;
    // The reply carries only an id, so name and icon come from the list on show. If he has changed
    // to a board without that player, nothing opens.
    const auto found = std::ranges::find_if(list->Data(), [&rid](const Value& entry) {
      const RankData* data = entry.As<RankData>();
      return data && data->rid == rid;
    });
    if (found == list->Data().end()) return;
    const Ref<RankData> other = found->As<RankData>();
    if (record.empty()) return Screen::Tip(77206, {other->name});  // he is still in his first life
    const std::string life = LifeOf(record);
    // A record that is there but can't be told gets a message other than an empty one, which is
    // why emptiness was tested first.
    if (life.empty()) return Screen::Tip(3887, {S(77198)});
    const Ref<engine::List> param = Make<engine::List>(Args{"", life, other->name, other->icon});
    App::UI()->Show("UIResult", App::UI()->GetContainer(UILayer::Default)->Owner(), "UIResultOther",
                    param);
  }

  // The record as it can be shown; empty when it tells of no life.
  static std::string LifeOf(const std::string& record) {
    // Filled only at the very end, so each earlier way out leaves it empty and OnRecord shows its
    // message.
    std::string shown;
    engine::Guarded("another player's record", [&] {
      const Ref<JsonObject> life = JsonParser::ParseAs<JsonObject>(record);
      if (!life) return;
      // Comes before the story is tried and the text is written: what is handed on is the cleaned
      // object written anew, not the text that arrived.
      OthersText::CleanRecord(*life);
      if (!LifeStory::MakeShortStoryFromRec(*life, "").empty()) shown = life->ToText();
    });
    return shown;
  }

  // The key is the session of the reply, which is compared with the number of the tab.
  std::map<int, int32_t> myRanks_;  // by tab, from 0
};
const auto type = engine::Register<UIRankNet, BoardWindow>("UIRankNet");

class UIRankNetItem : public RankItem {
 public:
  // A score of 0 gets a text of its own in place of the board's wording. The rank of others is
  // their position in the list; the player's own comes from the server's answer, kept by the
  // window.
  void OnInit() override {
    const RankData& data = *Entry<RankData>();
    const UIRankNet& window = *dynamic_cast<UIRankNet*>(Window());
    const bool isOwn = data.rid == App::Data()->Rid();
    constexpr int32_t kNothingYet = 84600;
    const int64_t score = ValueConvert::ToLong(data.score);
    Get<TextCtrl>("num")->SetTextFormatId(score == 0 ? kNothingYet : window.ScoreText(),
                                          {GameText::BigNumber(score)});
    Get<engine::Image>("icon")->SetSprite(GameHelper::Face(data.name, data.icon));
    ShowRank(data.name, isOwn ? window.MyRank() : Index(), isOwn);
  }
  // Asks under ".power" whichever board is open, since that is the only one that Ask sends a
  // record to. The answer arrives in OnRecord of the window.
  void OnSelect(const std::string&) override {
    NetApi::GetRankRecord(Entry<RankData>()->rid, ".power");
  }
};
const auto itemType = engine::Register<UIRankNetItem, RankItem>("UIRankNetItem");

}  // namespace
