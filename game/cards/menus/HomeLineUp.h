#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// The player's five trucks on the promenade. They rock a little while they wait; one that is new rolls in, and one that
// has grown does so before his eyes.
class HomeLineUp : public Component {
 public:
  struct Place {
    std::string kind;  // of the card that stands there
    Ref<Image> truck;
    Ref<SceneObject> shadow;
  };
  std::vector<Place> places;
  Ref<Text> strength;   // what a truck has gained; copied for each
  bool parade = false;  // they drive in one after the other when they are first shown

  static bool Seen();  // by the player: nothing lies over the home page

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(HomeLineUp, Component, places, strength, parade)

 private:
  struct Standing {
    int card = -1;     // its id; −1: none
    vec2 home{0};      // where the truck rests
    float behind = 0;  // units that it still has to roll
    float size = 1;    // at which it is shown
    int strength = 0;  // that it had then
    Tween rolling;
  };
  void Refresh();
  void ShowTrucks();
  void RollIn(Standing& truck);
  void DriveIn(Standing& truck);
  void LetGrow();
  void Tell(const Standing& truck, const Rect& shown, const std::string& words);
  std::vector<Standing> standing;  // on each place
  bool shownBefore = false;
  bool changed = false;  // the line-up: he sees it once no window comes any more
  float seenFor = 0;     // seconds
};
FIELDS(HomeLineUp::Place, kind, truck, shadow)
