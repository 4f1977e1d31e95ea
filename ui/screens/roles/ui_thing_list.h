// Some things and how many of each: a reward, the contents of a parcel.
//
//   UIThingList::ShowThings(ParseCountList("5001-300;3003"), task.Name(), S(3645));
#pragma once

#include <string>

#include "framework/data/count_list.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/ui_window.h"

class ListCtrl;

class UIThingList : public UIWindow {
 public:
  // Without things the list stays as it was last; an empty text stays as the template has it.
  static void ShowThings(const CountList& things, const std::string& desc,
                         const std::string& title);

  // ---- parts, from the template ----
  Weak<TextCtrl> textTitle, textName;
  Weak<ListCtrl> listThings;

  void SetThings(const CountList& things);
  void SetDesc(const std::string& text);
  void SetTitle(const std::string& text) { textTitle->SetTextRaw(text); }

  void OnShow() override;
};
