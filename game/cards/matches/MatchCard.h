#pragma once
#include <map>

#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

struct PlayerInfoStatic;

// Shows a card in a match: its truck, and its pull, which is how many people it draws. "Today's taste" adds a bonus to
// the pull, see StreetMatch.
class MatchCard : public Component {
 public:
  std::map<std::string, std::string> kindIcons;  // theme icon for each type of card
  Ref<Image> frame, sky, truck, kindIcon;
  Ref<Text> nameText, pull;
  Tint loved;          // colour of `pull` for a high taste bonus; blended with white for a lower one
  int firstCard = -1;  // id of a card to show at the start; −1 = none

  const PlayerInfoStatic* Card() const { return card; }
  void Show(const PlayerInfoStatic* card, int cardLevel);  // without the taste bonus
  void ShowPull(int ownPull);                              // overrides the pull that follows from the card's level
  void ShowTaste(int bonus);                               // adds the taste bonus to the number shown
  Tween CountUpTaste(int bonus, float seconds, float delay = 0);  // same, but counts up while the number swells
  int Pull() const { return ownPull + taste; }
  void OnStart() override;
  MEMBERS(MatchCard, Component, kindIcons, frame, sky, truck, kindIcon, nameText, pull, loved, firstCard)

 private:
  const PlayerInfoStatic* card = nullptr;
  int ownPull = 0, taste = 0;
};
