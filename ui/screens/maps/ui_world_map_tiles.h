// The valley on a grid: a point for each place on its cell, and cells where one could be founded.
// The game itself shows the drawn map; this one serves whoever tries out new ground.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/map/cell.h"
#include "ui/framework/windows/ui_window.h"
#include "ui/screens/maps/tile_map.h"

class Place;
class UIWorldMapTilePoint;

class UIWorldMapTiles : public UIWindow {
 public:
  static constexpr engine::Cell kSize{64, 36};  // of the valley, in the cells of the table "place"

  // Free ground, row 0 at the top as in that table. The game has none.
  static inline std::vector<engine::Cell> freeCells;

  Weak<MapMgr> mapMgr;  // from the template: kind 0 is a cell, 1 a point

  void OnTile();  // the selected cell was pressed: the player may found a place there

  void Init() override;
  void OnShow() override;
  void OnChangeLanguage(const Args& args) override;

 private:
  void BuildMap();
  void ShowPlaces();
  void AddPlacePoint(const std::string& id);
  void Select(const std::string& id);
  void UpdateOrder();
  UIWorldMapTilePoint* FindPoint(const std::string& id) const;

  std::map<std::string, Weak<UIWorldMapTilePoint>> points_;
  std::string selected_;
  bool isBuilt_ = false;
};
