#pragma once
#include "engine/interface/Button.h"
#include "engine/motion/Tween.h"
#include "game/cards/matches/MatchCard.h"

// A truck in the player's hand: it rises under the pointer, and a tap sends it.
class HandCard : public Button {
 public:
  static constexpr float sentAlpha = 0.3f;  // opacity after it has been sent

  Ref<MatchCard> card;
  Ref<Rect> body;  // the part that rises
  Ref<Group> group;
  Ref<SceneObject> ring;
  Ref<Text> beats;                      // how many of the opponent's remaining trucks this one would beat
  Tint beatsAll, beatsSome, beatsNone;  // colours of the plate behind that text
  float rise = 14;                      // canvas units; small enough not to cover the hint above

  HandCard() { next = costs = true; }  // with keys, the first press selects the truck and the second one sends it
  void SetSent(bool on);
  bool queued = false;                   // raised, and sent when the next street opens
  bool favourite = false;                // one of today's favourites: stays raised while the taste is shown
  bool Sent() const { return !next; }    // only the trucks that are left are marked as `next`
  void ShowBeats(int count, int total);  // hidden if `total` is 0
  void Hop(float seconds);               // makes it hop repeatedly; `seconds` since the first hop, negative = don't hop

  float PressedScale() const override { return 1; }
  void Draw(const Brush&) override {}  // invisible: only the card itself is drawn
  void OnUpdate() override;
  MEMBERS(HandCard, Button, card, body, group, ring, beats, beatsAll, beatsSome, beatsNone, rise)

 private:
  float risen = 0;  // how far it has risen, 0 to 1
  float hop = 0;    // current height of the hop, in canvas units
};
