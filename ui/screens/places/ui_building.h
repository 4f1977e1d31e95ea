// The buildings of one kind that a place has: what they are and how large, and a page for what they
// are put to. Each kind of building has its own page.
#pragma once

#include <string>
#include <vector>

#include "ui/framework/windows/page_base.h"
#include "ui/framework/windows/ui_window.h"

class Building;
class Place;
class Role;
class TextCtrl;
class UIPageBuildBase;
enum class BuildingType : int32_t;

namespace engine {
class Image;
class InputField;
class Sprite;
}  // namespace engine

// Its parameter is the place's id, ";" and the key of the building.
class UIPlaceBuilding : public UIWindow {
 public:
  static void Open(const Place& place, const Building& building);
  static Ref<engine::Sprite> PictureOf(const Building& building);

  // ---- parts, from the template ----
  Weak<engine::SceneObject> btnNegative, btnPositive;
  Weak<engine::SceneObject> goUpOver;  // in place of the first: it can't be raised further
  Weak<TextCtrl> textNegative, textPositive, textTitle, desc;
  Weak<TextCtrl> head;  // what the buildings hold, from the page
  Weak<TextCtrl> textLevel, textCost, textChest;
  Weak<engine::Image> picture;
  std::vector<Weak<engine::SceneObject>> pages;  // by BuildingType

  Place& GetPlace() const { return *place_; }
  Building& GetBuilding() const { return *building_; }

  // ---- for its pages; without a text a button keeps its own ----
  void SetNegativeButton(int text, VoidCallback callback);
  void SetPositiveButton(int text, VoidCallback callback);
  void ShowHead(int text, const Args& args);
  void ShowLevel();
  void ShowChest();

  void OnBtnNegative();
  void OnBtnPositive();
  void OnBtnRemove();

  void Init() override;
  void OnShowBefore() override;
  void OnShow() override;
  void OnChangeLanguage(const Args& args) override;

 private:
  void Refresh();
  void ShowPage(int index);  // -1: none
  void RemoveOne();
  void OnThings(const Role& role);
  void OnPlaces();

  Weak<Place> place_;
  Weak<Building> building_;
  VoidCallback negativeCallback_, positiveCallback_;
};

// A page of that window. It shows what is stored each time that it is opened.
class UIPageBuildBase : public PageBase {
 public:
  int32_t upDesc = 0;  // the text that names what grows with the level

  void OnActivate() override;

 protected:
  virtual void Refresh();
  virtual void OnUpgraded() { ShowHead(); }
  virtual void ShowHead() {}  // what the buildings hold

  UIPlaceBuilding& GetWindow() const;
  Place& GetPlace() const { return GetWindow().GetPlace(); }
  template <class T = Building>
  T& Get() const {
    return dynamic_cast<T&>(GetWindow().GetBuilding());
  }
  using PageBase::Get;

  int64_t FreeHands() const;             // who could work here: the idle, and those who do already
  void TellSaved(int32_t budget) const;  // of coin, which the place may spend each round

  // The number that was typed, from 0 to `most`. What had to be changed is written back.
  static int32_t ReadNumber(engine::InputField& field, int64_t most = kMostMoney);
  static void WriteNumber(engine::InputField& field, int64_t number);

  static constexpr int64_t kMostMoney = 100'000'000;

 private:
  void OnBtnUpgrade();
  void Upgrade();
};
