/*
 * OnTab, OnShow and AskAgain only mark the rows as due; UpdateLogic sends the one request, through
 * the derived window's Ask. The answer comes back to the derived window, which can pass the
 * leading player to ShowFirst. An event that leaves the account without a token closes the window.
 */
#include "ui/screens/online/board_window.h"

#include <utility>

#include "engine/core/register.h"
#include "framework/core/app.h"
#include "framework/core/hears.h"
#include "framework/storage/data_system.h"
#include "game/online/net_api.h"
#include "ui/screens/game_helper.h"

static const auto type = engine::Register<BoardWindow, UIWindow>("BoardWindow")
                             .Fields<&BoardWindow::list, &BoardWindow::tab, &BoardWindow::icon,
                                     &BoardWindow::nothing, &BoardWindow::silence>()
                             .Methods<&BoardWindow::OnTab>();

void BoardWindow::OnTab(int index) {
  isDue_ = true;
  // Another tab's rows are cleared at once. Choosing the same tab again keeps them until the new
  // answer.
  if (std::exchange(shown_, index) != index) list->UpdateData(Args());
  nothing->SetActive(false);
}

void BoardWindow::Init() {
  UIWindow::Init();
  Handle(NetApi::EVENT_LOGIN, Hears(this, [this] {  // another device has taken over
           if (App::Data()->token.empty()) Hide();
         }));
}

void BoardWindow::OnShow() {
  GameHelper::PopIn(*Owner());
  isDue_ = true;
}

// Tabs that are just being made report more than once, and the server is asked once.
void BoardWindow::UpdateLogic() {
  // The exchange stands last, so a request marked while the window is hidden or has no tab stays
  // due.
  if (!IsShowing() || tab->CurSel() < 0 || !std::exchange(isDue_, false)) return;
  // Rows that are already there are refreshed without the sign of waiting.
  silence->SetActive(list->DataCount() == 0 && !nothing->IsActive());
  Ask(tab->CurSel());
}

void BoardWindow::ShowFirst(const std::string& name, const std::string& face) {
  constexpr int32_t kAge = 18;
  silence->SetActive(false);
  // An empty face means an empty board, so no portrait is asked for.
  nothing->SetActive(face.empty());
  icon->Owner()->SetActive(!face.empty());
  if (!face.empty()) icon->SetSprite(GameHelper::Face(name, face, kAge, Portrait::Crop::Bust));
}
