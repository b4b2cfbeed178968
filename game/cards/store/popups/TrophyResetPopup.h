#pragma once
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/shared/ui/QvModal.h"

class ArenaIconDisplay;
class QvWindow;
struct NewSeasonInfo;

// Shows how a new season has changed the player's trophies.
class TrophyResetPopup : public QvModal {
 public:
  Ref<Text> oldSeasonNameText, oldSeasonTrophies, newSeasonNameText, newSeasonTrophies, bonusBankRewardsText;
  Ref<ArenaIconDisplay> oldSeasonArenaIcon, newSeasonArenaIcon, newSeasonArenaIconShiny;
  Ref<QvWindow> pcWindow;  // on the same object; closed by a tap
  Ref<SceneObject> tapToClose;

  void Init(const NewSeasonInfo& seasonInfo);
  void OnUpdate() override;
  MEMBERS(TrophyResetPopup, QvModal, oldSeasonNameText, oldSeasonTrophies, newSeasonNameText, newSeasonTrophies,
          bonusBankRewardsText, oldSeasonArenaIcon, newSeasonArenaIcon, newSeasonArenaIconShiny, pcWindow, tapToClose)

 private:
  void ShowArena(const Ref<ArenaIconDisplay>& icon, int trophies);
  Tween countTween;
};
