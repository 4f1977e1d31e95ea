// Potions, gifts, plans, and all else that is used up. item_use.cpp says what using one does.
#pragma once

#include "framework/data/count_list.h"
#include "game/things/thing.h"

class ItemThing : public Thing {
 public:
  enum class Type { Attr, Gift, Progress, Special, Design };  // the sub-kind
  enum class Content { Default, Baby };

  // The owner loses it, whoever it is used for; its contents are the owner's too. A cure helps whom
  // it is used for.
  void Use(Role& role) override;
  void OnRound() override;

  // Until its block ends, what several of a kind do to somebody is told as one sum.
  class Sum {
   public:
    Sum();
    ~Sum();
    Sum(const Sum&) = delete;
  };

  // ---- what needs several rounds to open ----
  float Progress() const;  // 1: open
  Content ContentKind() const;
  struct WorkPrice {
    int32_t money = 0, mind = 0;
  };
  WorkPrice PriceOfWork() const;    // each time
  bool IsDoneForThisRound() const;  // it takes one step a round

  // ---- plans, by which workshops work ----
  bool IsDesign() const { return IsOf(Type::Design); }
  int32_t DesignType() const;         // 0: of items, 1: of equipment
  const CountList& Contents() const;  // what has to be put in
  std::string Products() const;       // what comes out, as a list of things
  int32_t CountCraftable() const;     // for how many the owner has enough

  // ---- what brings others over to the owner ----
  bool IsOwnRoleItem() const;
  bool IsOwnForceItem() const;
  static bool ComesTooLate(std::string_view id);  // nobody keeps it after the first rounds
  static bool IsOneTooMany(std::string_view id);  // for a life, with those that the player holds

  std::string ConfigDesc() const override;
  std::string IconName() const override;
  void Fields(Saved& saved) override;

 protected:
  void OnOwnerChanged() override;

 private:
  enum class Action {
    Exchange = 0,
    Account = 2,
    FindRole = 5,
    Riddle = 6,
    Market = 7,
    Drop = 8,
    OwnRole = 9,
    OwnForce = 10
  };
  // Which texts tell what came out of it.
  struct Telling {
    int32_t byHand, byItself;
    std::string extra;
  };

  bool IsOf(Type type) const { return SubKind() == static_cast<int32_t>(type); }
  bool IsAction(Action action) const;
  void Advance();
  void TellHowLong() const;  // of what brings others over

  // True: it is used up.
  bool UseAs(Type type, Role& role);
  bool UseSpecial(Role& role);
  bool UseProgress();
  void UseOwnRole(Role& role);
  void BringOver(Role& target, Role& role);
  bool IsForNobody(const Role& role) const;
  void AskForWhom(Role& role);
  void UseOwnForce(Role& role);
  void MergeForces(Role& target, Role& role);
  void ChangeAttr(Role& role);
  void GiveContents(Role& role, const Telling& telling);
  void GiveEntry(const std::vector<std::string>& fields, Role& role, const Telling& telling);
  void PayAccount();
  void AskForCode();
  void AskRiddle();
  void AnswerRiddle(const std::string& answer);
  void OpenMarket();
  void RollDrop(Role& role);
  void UseUp();

  std::string babyId_;  // whom a baby's item stands for

  // not saved
  mutable CountList contents_;
  mutable bool contentsRead_ = false;
  bool isAsking_ = false;  // its riddle is on the screen
};
