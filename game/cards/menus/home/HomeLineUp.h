#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

struct PlayerInfoStatic;

// Shows the player's line-up, which is five trucks, side by side and gently bobbing. A truck that is new in the line-up
// rolls in. One that was upgraded grows, as soon as the player can see it.
class HomeLineUp : public Component {
 public:
  struct Place {
    std::string kind;  // type of the card shown there
    Ref<Image> truck;
    Ref<SceneObject> shadow;
  };
  std::vector<Place> places;
  Ref<Text> strength;   // template of the text that shows what an upgraded truck has gained
  bool parade = false;  // the trucks drive in one after the other when they are first shown

  static bool IsVisible();  // the home page is visible, and no window covers it

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(HomeLineUp, Component, places, strength, parade)

 private:
  struct ShownTruck {
    int card = -1;           // card id; −1 = none
    vec2 restPosition{0};    // position of the truck, without animations
    vec2 shadowPosition{0};  // the same for its shadow
    float distanceLeft = 0;  // units that it still has to roll
    float size = 1;          // as last shown
    int strength = 0;        // as last shown
    Tween rolling;
  };
  void Refresh();
  void ShowTrucks();
  float SizeOf(const PlayerInfoStatic& card) const;  // in the parade there is no room to grow
  void RollIn(ShownTruck& truck);                    // when it is new in the line-up
  void DriveIn(ShownTruck& truck);                   // in the parade
  void ShowUpgrades();
  // Shows above the truck what it has gained by an upgrade.
  void ShowGain(const ShownTruck& truck, const Rect& truckRect, const std::string& words);
  std::vector<ShownTruck> trucks;  // one for each of `places`
  bool shownBefore = false;
  bool changed = false;  // the line-up has changed, but the new one isn't shown yet
  float visibleFor = 0;  // how long the home page has been visible, in seconds
};
FIELDS(HomeLineUp::Place, kind, truck, shadow)
