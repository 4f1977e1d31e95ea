// The windows in which a place gets its orders, a tab for each: who goes, what it costs and
// changes, and the order itself. Every family of orders derives a view model, lists its orders and
// says what each of them needs. Their parameter is the place's id, or "id;tab".
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/render/sprite.h"
#include "game/core/kinds.h"
#include "game/deeds/ratios.h"
#include "game/world/cmd_kinds.h"
#include "ui/framework/binding/bound.h"
#include "ui/framework/binding/data_context.h"
#include "ui/framework/binding/observable_list.h"
#include "ui/framework/binding/view_model_base.h"

class Force;
class ListCtrl;
class Place;
class Role;
class VMPlaceCmd;

// How the player chooses whom or what an order is about: with the button of a card.
struct OrderTarget {
  int32_t name;         // what the card says,
  int32_t missing;      // and the tip when nothing is chosen
  Ids fields = {};      // the first columns of the picker
  int32_t columns = 0;  // the others: see VMRoleSelect
  bool leans = false;   // what is offered depends on the targets before it
};

inline const OrderTarget kWhere{.name = 5112, .missing = 5113};
inline const OrderTarget kWhomToAttack{
    .name = 5112, .missing = 5113, .fields = {"force_name", "power"}};
inline const OrderTarget kWhichForce{.name = 5151, .missing = 5153};

struct PlaceOrder {
  static constexpr int32_t kAll = -1;

  PlaceCmdType type;
  int32_t desc;                           // a text,
  int32_t told;                           // and that of the news when it has been given
  const char* ability;                    // the more of it, the better
  int32_t people = kAll;                  // how many may go
  std::vector<OrderTarget> targets = {};  // the type's CmdKind says what they are
  bool isOnce = false;                    // a round
  Ids fields = {};                        // further columns of the people's picker
};

struct OrderChance {
  float ratio;      // sure from 1 on
  std::string why;  // it is out of the question

  OrderChance(float ratio, std::string why = {}) : ratio(ratio), why(std::move(why)) {}
  OrderChance(const Ratios::Chance& chance);
};

// A figure below the people, and what the player can do about it.
struct OrderCard {
  enum Type { kValue, kNumber, kAsk, kChoice };  // as the list's templates come
  std::string name, value;
  Type type = kValue;
  VoidCallback onUse = {};
  int32_t most = 0;                       // of a number
  std::vector<std::string> options = {};  // of a choice,
  int32_t chosen = 0;                     // and which one it is
};

// Where one sits who is to go, or somebody could.
class OrderSeat : public DataContext {
 public:
  Bound<std::string> Name0{*this, "Name0"}, Name1{*this, "Name1"};  // who, and how able
  Bound<Ref<engine::Sprite>> Face{*this, "Face"};
  void CmdClick();

  std::string tid;  // empty: it is free
  Weak<VMPlaceCmd> window;
};

class VMPlaceCmd : public ViewModelBase {
 public:
  // ---- what the window shows ----
  Bound<std::string> Title{*this, "Title"}, Desc{*this, "Desc"};
  Bound<std::string> Name2{*this, "Name2"};  // the ability
  Bound<int32_t> Type{*this, "Type"};        // the tab
  Bound<bool> ShowCmd{*this, "ShowCmd", true}, ShowCmdOver{*this, "ShowCmdOver"};
  Bound<bool> CanCmd{*this, "CanCmd", true};  // false: the order couldn't bring anything
  Bound<bool> ShowProps{*this, "ShowProps"}, ShowRoles{*this, "ShowRoles"};
  Ref<IObservableList> Items() const { return seats_; }
  Weak<ListCtrl> listProps;

  Bound<std::string> Tale{*this, "Tale"};        // what comes of it, where there is room to say so
  Bound<std::string> Journey{*this, "Journey"};  // how long whoever is sent out is away

  // Who goes alone has somebody before him, and a chance.
  Bound<bool> ShowWay{*this, "ShowWay"}, ShowLand{*this, "ShowLand"};
  Bound<std::string> Chance{*this, "Chance"};
  Bound<std::string> Way{*this, "Way"};  // why there is none, or what is missing
  Bound<std::string> TargetName{*this, "TargetName"};
  Bound<Ref<engine::Sprite>> TargetFace{*this, "TargetFace"}, TargetLand{*this, "TargetLand"};

  void CmdOK();
  void CmdRoles();
  void CmdTarget() { ChooseTarget(0); }
  void CmdTab() { Restart(); }

  void Init() override;
  void OnViewShow(const Value& param) override;
  void OnViewHide() override { Restart(); }

  static std::string LeftEmpty(const RoleList& leaving);  // the places that would be, in words

 protected:
  static constexpr int32_t kAll = PlaceOrder::kAll;
  explicit VMPlaceCmd(std::vector<PlaceOrder> orders) : orders_(std::move(orders)) {}

  void Open(Place* place);  // null: there is nothing to order
  void Restart();           // nobody and nothing is chosen
  void Refresh();

  // ---- what the orders of a family need ----
  virtual RoleList Candidates() const;
  virtual int32_t WhyNobody() const;  // the text when there are none
  virtual Ids TargetIds(size_t target) const { return {}; }
  virtual std::vector<OrderCard> Cards() = 0;
  virtual std::optional<OrderChance> FindChance(const Role& envoy) const { return {}; }
  virtual std::string Outcome(const Role& envoy) const { return ""; }  // of what is sure to succeed
  virtual int64_t Cost() const { return 0; }                           // the player pays it
  virtual bool HasUse() const { return true; }
  virtual int32_t Obstacle() const;      // the text that says why not; 0: none
  virtual std::string Question() const;  // before what can't be taken back
  virtual void Give(const RoleList& roles);
  virtual void Send(const RoleList& roles);  // to what was chosen
  virtual void OnRestart() {}                // forgets what else was chosen
  virtual void OnRolesChosen() {}

  void Tell(int32_t text, const Args& args) const;  // what has been ordered

  const PlaceOrder& Order() const;
  Place& GetPlace() const { return *place_; }
  Force& GetForce() const;
  RoleList Roles() const;  // who goes
  // Who stands together travels together.
  static std::vector<RoleList> ByPosition(const RoleList& roles);

  Place* TargetPlace(size_t target = 0) const;
  Role* TargetRole(size_t target = 0) const;
  Force* TargetForce(size_t target = 0) const;
  void SetTarget(size_t target, const std::string& id);

  // ---- cards ----
  OrderCard MoneyCard() const;
  OrderCard CountCard() const;
  OrderCard TargetCard(size_t target = 0);
  OrderCard NumberCard(const std::string& name, int32_t most);
  int32_t Number() const { return number_; }

  // ---- whom the pickers offer ----
  static Ids Ranked(const RoleList& roles, std::string_view key, bool lowestFirst = false);
  static Ids PlacesByName(Ids ids);
  Ids OwnPlaces() const;  // but for this one
  Ids ForeignNeighbours() const;
  Ids OtherForces(std::string_view except = {}) const;  // by name

 private:
  friend class OrderSeat;

  void UpdateLogic() override;
  void CarryOut();
  void SetRoles(const Ids& ids);
  void FillSeats(const Ids& ids);
  CmdKind::About About(size_t target) const;
  void ChooseTarget(size_t target);
  std::string TargetNameOf(size_t target) const;  // empty: nothing is chosen
  void ShowCards();
  void ShowTheWay();
  std::string JourneyText() const;
  void CheckPost();
  void OnRoleGone(const std::string& id);
  void OnLanguage();

  const std::vector<PlaceOrder> orders_;
  Weak<Place> place_;
  const Ref<ObservableList<Ref<OrderSeat>>> seats_ = Make<ObservableList<Ref<OrderSeat>>>();
  Ids targets_;  // as the order lists them; empty: not chosen
  int32_t number_ = 0, most_ = -1;
  bool isPurseStale_ = false;
};
