#pragma once
#include <map>

#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

struct PlayerInfoStatic;

// A card that takes part in a match: its truck, and how many people it draws today.
class MatchCard : public Component {
 public:
  std::map<std::string, std::string> kindIcons;  // by the kind of card, names of the theme
  Ref<Image> frame, sky, truck, kindIcon;
  Ref<Text> nameText, pull;
  Tint loved;          // of the pull, the more the city's taste has raised it
  int firstCard = -1;  // the id of a card that it shows by itself

  const PlayerInfoStatic* Card() const { return card; }
  void Show(const PlayerInfoStatic* card, int cardLevel);  // without taste
  void ShowPull(int ownPull);                              // where it differs from the pull of the card's level
  void ShowTaste(int taste);                               // on top of the pull, as one sum
  Tween RunUp(int taste, float seconds, float delay = 0);  // the same, counting, and large meanwhile
  int Pull() const { return ownPull + taste; }
  void OnStart() override;
  MEMBERS(MatchCard, Component, kindIcons, frame, sky, truck, kindIcon, nameText, pull, loved, firstCard)

 private:
  const PlayerInfoStatic* card = nullptr;
  int ownPull = 0, taste = 0;
};
