// A member's office in his force, and the player's own position in his place, with his pay.
#include <algorithm>
#include <map>

#include "engine/core/register.h"
#include "engine/render/sprite.h"
#include "engine/ui/dropdown.h"
#include "framework/data/json.h"
#include "framework/data/var_object.h"
#include "game/core/game_text.h"
#include "game/core/screen.h"
#include "game/deeds/posts.h"
#include "game/places/place.h"
#include "game/places/place_member.h"
#include "game/places/place_members.h"
#include "game/places/place_positions.h"
#include "game/roles/role.h"
#include "game/roles/role_traits.h"
#include "game/world/force.h"
#include "game/world/force_budget.h"
#include "game/world/force_positions.h"
#include "ui/framework/controls/button_ctrl.h"
#include "ui/framework/controls/text_ctrl.h"
#include "ui/framework/windows/page_base.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/places/membership.h"
#include "ui/screens/places/ui_place_role.h"

namespace {

// What both have in common: a choice among numbered posts, of which the member holds one.
class PostPage : public PageBase {
 public:
  Weak<engine::Dropdown> dropPos;

  // Without a member the list and the texts stay as they were.
  void OnActivate() override {
    PageBase::OnActivate();
    if (const PlaceMember* member = UIPlaceRole::MemberOf(*this)) Refresh(*member);
  }
  // The index goes unused: ShowPost asks Chosen, which reads the list itself.
  void ShowPosition(int) {
    if (const PlaceMember* member = UIPlaceRole::MemberOf(*this)) ShowPost(*member);
  }

 protected:
  // Has to fill the list first, with BeginPosts, AddPost and ChoosePost in this order, and show
  // the rest after that. Looking at another post runs ShowPost alone and leaves the list as it is.
  virtual void Refresh(const PlaceMember& member) = 0;
  virtual void ShowPost(const PlaceMember& member) = 0;

  // The options and posts_ are emptied together here and grow together in AddPost, so that option
  // i stands for posts_[i].
  void BeginPosts() {
    dropPos->options.clear();
    posts_.clear();
  }
  void AddPost(int32_t post, const std::string& name, Ref<engine::Sprite> sign = nullptr) {
    dropPos->options.push_back({name, std::move(sign)});
    posts_.push_back(post);
  }
  // A post that isn't in the list falls back to the first option. The value is set silently
  // because Refresh calls ShowPost itself once the list is ready.
  void ChoosePost(int32_t held) {
    const auto found = std::ranges::find(posts_, held);
    dropPos->SetValueSilently(found == posts_.end() ? 0 : static_cast<int>(found - posts_.begin()));
    dropPos->RefreshShownValue();
  }
  // With the posts 0, 3 and 7, option 2 gives 7. A negative value counts as the first option. On
  // an empty list at() throws, so at least one post must have been added before.
  int32_t Chosen() const { return posts_.at(static_cast<size_t>(std::max(dropPos->Value(), 0))); }

 private:
  std::vector<int32_t> posts_;  // of the options
};

// ---- offices ----

class UIPagePlacePos : public PostPage {
 public:
  Weak<TextCtrl> textPay, textLoyalty, textInfo;

  void OnBtnModify() { Give(Chosen()); }
  void OnBtnCancel() {
    const PlaceMember* member = UIPlaceRole::MemberOf(*this);
    if (!member) return;
    // Taking the office away is giving him kNone, and it goes through the same checks in Give once
    // he says yes.
    Screen::Ask({.text = F(5219, {member->GetRole().Name()}),
                 .title = S(5134),
                 .no = "",
                 .onYes = {this, [this] { Give(ForcePositions::kNone); }}});
  }

 protected:
  void Refresh(const PlaceMember& member) override {
    const Role& role = member.GetRole();
    const Force* force = Force::Of(role);
    const bool isLeader = Force::IsLeader(role);
    const int32_t held = member.ForcePosition();
    BeginPosts();
    // Who leads the force sees his own post as the only option, and both buttons are switched off
    // below. Everybody else may choose between no office and those of the force; without a force
    // only the first is left.
    if (isLeader) {
      AddPost(held, ForcePositions::NameOf(held));
    } else {
      AddPost(ForcePositions::kNone, ForcePositions::NameOf(ForcePositions::kNone));
      if (force) AddOffices(*force->positions);
    }
    ChoosePost(held);
    // There must be an office to take away.
    Get<ButtonCtrl>("BtnCancelPos")->SetInteractable(!isLeader && held != ForcePositions::kNone);
    Get<ButtonCtrl>("BtnModifyPos")->SetInteractable(!isLeader);
    ShowPost(member);
  }

  void ShowPost(const PlaceMember& member) override {
    const int32_t office = Chosen();
    // An office without a row shows 0 for both pay and loyalty.
    const JsonObject* row = ForcePositions::RowOf(office);
    textPay->SetTextFormat({row ? row->Int("pay") : 0});
    textLoyalty->SetTextFormat({row ? row->Int("loyalty") : 0});
    const Force* force = Force::Of(member.GetRole());
    // An empty id stands for an office nobody holds as well as for a member without a force, and
    // hides the line in either case.
    const std::string holder = force ? force->positions->HolderId(office) : "";
    textInfo->SetVisible(!holder.empty());
    if (!holder.empty()) textInfo->SetTextFormatId(5214, {Role::NameOf(holder)});
  }

 private:
  // A chair stands by those that somebody holds.
  void AddOffices(const ForcePositions& positions) {
    const Ref<engine::Sprite> chair = engine::SpriteAtlas::Load("icons")->Find("wooden-chair");
    for (const auto& [office, name] : positions.Names()) {
      // Refresh has already put this one at the head of the list.
      if (office == ForcePositions::kNone) continue;
      AddPost(office, name, positions.HolderId(office).empty() ? nullptr : chair);
    }
  }

  // Both buttons end up here. The office he already has only brings a tip, and this covers kNone
  // for somebody without one.
  void Give(int32_t office) {
    const PlaceMember* member = UIPlaceRole::MemberOf(*this);
    if (!member) return;
    if (office == member->ForcePosition()) return Screen::Tip(5215);
    Posts::GiveOffice(member->GetRole(), office);
    // Builds the list anew, so that the chairs stand by the right offices again.
    OnActivate();
  }
};

// ---- the player's own position ----

class UIPagePlacePosSelf : public PostPage {
 public:
  static constexpr int32_t kNextPost = 84505, kPayAndMerit = 84506, kHeadsPay = 84507,
                           kGivesOrders = 84718;

  Weak<TextCtrl> textCond, textGet, textContri, textNext, textPay;

  // Asks for what Wanted returns, which is the next post up when he has his own selected. The page
  // is shown anew whatever came of it.
  void OnBtnModify() {
    PlaceMember* member = UIPlaceRole::MemberOf(*this);
    if (member) Posts::Ask(*member, Wanted(*member));
    OnActivate();
  }
  void OnBtnLeave() {
    const PlaceMember* member = UIPlaceRole::MemberOf(*this);
    if (member) Membership::AskToLeave(member->GetPlace());
  }

 protected:
  void Refresh(const PlaceMember& member) override {
    BeginPosts();
    // The names are ordered by key, so the list climbs from the lowest post to the highest.
    for (const auto& [key, name] : member.GetPlace().positions->Names()) AddPost(key, name);
    ChoosePost(member.PositionKey());
    textContri->SetTextFormat({GameText::BigNumber(member.GetRole().traits->Fame()),
                               GameText::BigNumber(member.Contri())});
    ShowPay(member);
    ShowPost(member);
  }

  void ShowPost(const PlaceMember& member) override {
    const Place& place = member.GetPlace();
    const int32_t position = Chosen();
    const PositionTerms terms = place.positions->Terms(position);
    textCond->SetTextFormat({Conditions(terms)});
    // A greater key is a higher post. Only for these are the conditions shown here; for his own
    // post ShowNext tells those of the next one.
    const bool isHigher = position > member.PositionKey();
    textCond->SetVisible(isHigher);
    // The check is made for the wanted post, not the chosen one: who holds 2 and looks at 2 is
    // checked for 3, if there is a 3. A higher post can be asked for even when the check fails,
    // while his own or a lower one needs it to pass.
    const bool mayHaveIt = place.positions->Check(member, Wanted(member)) == AppointCheck::Ok;
    Get<ButtonCtrl>("BtnModify")->SetInteractable(isHigher || mayHaveIt);
    const int64_t members = std::ssize(place.members->ByPosition(position, -1, false));
    const bool commands = position >= PlacePositions::kOfficer;
    // Hidden only if there is nothing to tell: no right to give orders, nobody in the post, and
    // neither people nor strength in its terms.
    textGet->SetVisible(commands || members > 0 || terms.people > 0 || terms.strength > 0);
    textGet->SetTextFormat({members, GameText::BigNumber(terms.people),
                            GameText::BigNumber(terms.strength), commands ? S(kGivesOrders) : ""});
    ShowNext(member);
  }

 private:
  // Who looks at his own post asks for the next one, if there is one.
  int32_t Wanted(const PlaceMember& member) const {
    const int32_t chosen = Chosen();
    if (chosen != member.PositionKey()) return chosen;
    // Kept in a variable, because the iterator below must point into a map that is still alive
    // when it is read.
    const std::map<int32_t, std::string> names = member.GetPlace().positions->Names();
    // The first key above the chosen one: of 10, 20 and 30, 20 leads to 30. From 30 there is
    // nothing further, and he keeps 30.
    const auto next = names.upper_bound(chosen);
    return next == names.end() ? chosen : next->first;
  }

  // What there is to rise for. Who looks at a higher post reads there what it asks for.
  void ShowNext(const PlaceMember& member) {
    const PlacePositions& positions = *member.GetPlace().positions;
    const int32_t next = Wanted(member);
    // These differ only while he looks at his own post and a higher one exists, as Wanted returns
    // any other choice unchanged.
    const bool shows = next != Chosen();
    textNext->SetVisible(shows);
    if (!shows) return;
    textNext->SetTextFormatId(kNextPost,
                              {positions.Names().at(next), Conditions(positions.Terms(next))});
  }

  // Who leads the force pays himself.
  void ShowPay(const PlaceMember& member) {
    // Goes by the force of the place, not by that of the role.
    const Force* force = Force::Of(member.GetPlace());
    textPay->SetVisible(force && force->LeaderId() != member.RoleId());
    // The line is already hidden then, and there is no budget to read.
    if (!force) return;
    const std::string pay = GameText::BigNumber(force->budget->RolePay(member.RoleId()));
    if (member.IsLeader()) return textPay->SetTextFormatId(kHeadsPay, {pay});
    textPay->SetTextFormatId(kPayAndMerit, {pay, PlaceMember::kServiceContri});
  }

  // Conditions of zero or less are left out: a power of 5000 with a fame of 0 lists the power
  // alone. When none is left, a text of its own says so.
  static std::string Conditions(const PositionTerms& terms) {
    Ids parts;
    for (const auto& [attribute, least] :
         {std::pair("power", int64_t{terms.power}), {"fame", int64_t{terms.fame}}}) {
      if (least <= 0) continue;
      parts.push_back(
          GameText::Figure(VarObject::AttrDisplayName(attribute), GameText::BigNumber(least, 3)));
    }
    return parts.empty() ? S(3834) : GameText::List(parts);
  }
};

// The list and its handler are registered once, here, and both pages below name PostPage as their
// base. Constants of one file are set up from top to bottom, so the base is registered before
// them.
const auto postType = engine::Register<PostPage, PageBase>("PostPage")
                          .Fields<&PostPage::dropPos>()
                          .Methods<&PostPage::ShowPosition>();
const auto officeType =
    engine::Register<UIPagePlacePos, PostPage>("UIPagePlacePos")
        .Fields<&UIPagePlacePos::textPay, &UIPagePlacePos::textLoyalty, &UIPagePlacePos::textInfo>()
        .Methods<&UIPagePlacePos::OnBtnModify, &UIPagePlacePos::OnBtnCancel>();
const auto selfType =
    engine::Register<UIPagePlacePosSelf, PostPage>("UIPagePlacePosSelf")
        .Fields<&UIPagePlacePosSelf::textCond, &UIPagePlacePosSelf::textGet,
                &UIPagePlacePosSelf::textContri, &UIPagePlacePosSelf::textNext,
                &UIPagePlacePosSelf::textPay>()
        .Methods<&UIPagePlacePosSelf::OnBtnModify, &UIPagePlacePosSelf::OnBtnLeave>();

}  // namespace
