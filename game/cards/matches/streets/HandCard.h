#pragma once
#include "engine/interface/Button.h"
#include "engine/motion/Tween.h"
#include "game/cards/matches/MatchCard.h"

// A truck in the player's hand: it rises under the pointer, and a tap sends it.
class HandCard : public Button {
 public:
  static constexpr float sentAlpha = 0.3f;  // once it has been played

  Ref<MatchCard> card;
  Ref<Rect> body;  // what rises
  Ref<Group> group;
  Ref<SceneObject> ring;
  Ref<Text> beats;                      // how many of the trucks that the other has left
  Tint beatsAll, beatsSome, beatsNone;  // its plate
  float rise = 14;                      // canvas units; the hint above stays free

  HandCard() { next = costs = true; }  // one key shows the truck, the same key sends it
  void SetSent(bool on);
  bool wanted = false;  // chosen for the next street already: it stays risen
  bool loved = false;   // so does a truck for which the city's taste does most, as long as that is shown
  bool Sent() const { return !next; }
  void ShowBeats(int count, int of);  // of none: nothing
  void Beckon(float seconds);         // hops again and again; seconds since it began, negative: not at all

  float PressedScale() const override { return 1; }
  void Draw(const Brush&) override {}  // the card is all there is to see
  void OnUpdate() override;
  MEMBERS(HandCard, Button, card, body, group, ring, beats, beatsAll, beatsSome, beatsNone, rise)

 private:
  float risen = 0;  // 0 to 1
  float hop = 0;    // canvas units
};
