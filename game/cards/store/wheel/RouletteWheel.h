#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// A prize that the wheel may hold.
struct RouletteEntry {
  int uid = 0;       // for the owner of the wheel
  std::string type;  // "coin", "gem", "trophy", "eventticket", "card", "cardrandom" or "chest"
  std::string id;    // which card, rarity or chest
  int amount = 0;
  int weight = 0;     // 0: never
  std::string color;  // name from `itemBackgrounds`; any other one keeps the slot's colour
};
FIELDS(RouletteEntry, uid, type, id, amount, weight, color)

// Shows one prize: in a slot of the wheel, or the one at the pointer.
class WheelItem : public Component {
 public:
  struct Colour {
    std::string name;
    Tint tint;
  };
  Ref<Image> spriteContainer, backgroundContainer;
  Ref<Text> amountText;
  std::vector<std::string> icons;  // icons of the theme: coin, gem, trophy, event ticket, common to legendary card
  std::vector<Colour> itemBackgrounds;
  RouletteEntry thisEntry;

  void Display(const RouletteEntry& entry);
  MEMBERS(WheelItem, Component, spriteContainer, backgroundContainer, amountText, icons, itemBackgrounds)
};
FIELDS(WheelItem::Colour, name, tint)

// A wheel of prizes. The player gives it a push, friction stops it, and the callback receives the prize at the pointer.
// The wheel turns against the order of its slots, so that they pass the pointer in their order.
//   wheel->Configure(prizes, {this, &DailySpin::Won});
class RouletteWheel : public Component {
 public:
  float spinForce = 500;                          // applied for 0.02 seconds, to a wheel with an inertia of 1
  int wheelItems = 8;                             // slots; a multiple of 4, so that one is at the pointer
  float friction = 120;                           // deceleration, in degrees/s²
  Ref<WheelItem> wheelItemPrefab, currentReward;  // a slot, and what is at the pointer
  Ref<SceneObject> wheelItemContainer;            // turns
  Ref<Transform> stopper;                         // flicks at each peg
  Ref<Button> spinButton;

  // Prepares one spin. With the same `seed`, the wheel has the same slots and the same result.
  void Configure(std::vector<RouletteEntry> rewardEntries, Action<const RouletteEntry&> rewardCallback,
                 uint64_t seed = Random::ForRewards().Next());
  void Spin();
  bool Spinning() const { return speed > 0; }
  const RouletteEntry* UnderPointer() const;  // null if there are no prizes
  void Turn(float seconds);
  void TurnToEnd();

  void OnUpdate() override;
  void OnDisable() override { TurnToEnd(); }
  MEMBERS(RouletteWheel, Component, spinForce, wheelItems, friction, wheelItemPrefab, currentReward, wheelItemContainer,
          stopper, spinButton, Spin)

 private:
  void Step();  // one step of `stepTime`
  float SlotAngle() const { return 360.f / float(wheelItems); }
  int CurrentIndex() const;
  void ShowTurn();

  std::vector<RouletteEntry> activeEntries;  // by slot
  std::vector<Ref<WheelItem>> activeItems;
  Action<const RouletteEntry&> onWon;
  float angle = 0;        // degrees turned so far
  float speed = 0;        // degrees per second
  float push = 1;         // strength of the next spin, as a fraction of `spinForce`
  float pendingTime = 0;  // seconds that have passed, but aren't simulated yet
  int shownIndex = -1;
  float flick = 0;  // how far the stopper is deflected, from 0 to 1
};
