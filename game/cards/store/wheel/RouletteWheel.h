#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// A prize that the wheel may hold.
struct RouletteEntry {
  int uid = 0;           // for its owner
  std::string type, id;  // "coin", "gem", "trophy", "eventticket", "card", "cardrandom", "chest"; which one
  int amount = 0;
  int weight = 0;     // 0: never
  std::string color;  // of its slot: a name from `itemBackgrounds`, else it keeps the one before
};
FIELDS(RouletteEntry, uid, type, id, amount, weight, color)

// Shows one prize: a slot of the wheel, or what the pointer points at.
class WheelItem : public Component {
 public:
  struct Colour {
    std::string name;
    Tint tint;
  };
  Ref<Image> spriteContainer, backgroundContainer;
  Ref<Text> amountText;
  std::vector<std::string> icons;  // of the theme: coin, gem, trophy, event ticket, common to legendary card
  std::vector<Colour> itemBackgrounds;
  RouletteEntry thisEntry;

  void Display(const RouletteEntry& entry);
  MEMBERS(WheelItem, Component, spriteContainer, backgroundContainer, amountText, icons, itemBackgrounds)
};
FIELDS(WheelItem::Colour, name, tint)

// A wheel of prizes. The player pushes it, friction stops it, and its owner is told the prize at the pointer. It turns
// against the order of its slots, so that they pass the pointer one after the other.
//   wheel->Configure(prizes, {this, &DailySpin::Won});
class RouletteWheel : public Component {
 public:
  float spinForce = 500;                          // for a fiftieth of a second, on a wheel with the inertia 1
  int wheelItems = 8;                             // slots; a multiple of 4, or none stands at the pointer
  float friction = 120;                           // degrees per second, lost each second
  Ref<WheelItem> wheelItemPrefab, currentReward;  // a slot, and what is at the pointer
  Ref<SceneObject> wheelItemContainer;            // turns
  Ref<Transform> stopper;                         // nods at each peg
  Ref<Button> spinButton;

  // For one spin. The same chance gives the same slots, and the same slot at its end.
  void Configure(std::vector<RouletteEntry> rewardEntries, Action<const RouletteEntry&> rewardCallback,
                 uint64_t chance = Random::Gifts().Next());
  void Spin();
  bool Spinning() const { return speed > 0; }
  const RouletteEntry* UnderPointer() const;  // none: it holds no prizes
  void Turn(float seconds);
  void TurnToEnd();

  void OnUpdate() override;
  void OnDisable() override { TurnToEnd(); }
  MEMBERS(RouletteWheel, Component, spinForce, wheelItems, friction, wheelItemPrefab, currentReward, wheelItemContainer,
          stopper, spinButton, Spin)

 private:
  void Move();  // for one `moment`
  float SlotAngle() const { return 360.f / float(wheelItems); }
  int CurrentIndex() const;
  void ShowTurn();

  std::vector<RouletteEntry> activeEntries;  // by slot
  std::vector<Ref<WheelItem>> activeItems;
  Action<const RouletteEntry&> reward;
  float angle = 0;  // degrees that it has turned
  float speed = 0;  // degrees per second
  float push = 1;   // of the next spin, in parts of `spinForce`
  float ahead = 0;  // seconds that have passed, but not yet moved it
  int shownIndex = -1;
  float nod = 0;  // of the stopper, 1 at a peg
};
