#pragma once
#include "engine/interface/Slider.h"
#include "game/cards/windows/QvButton.h"
#include "game/cards/windows/QvImage.h"

struct AvatarCosmetic;

// One avatar: grey while it is locked, with a check mark while it is worn.
class AvatarPrefab : public Component {
 public:
  bool isPlayer = false;          // the player's trophies count when the caller gives none
  bool skipAvatarUpdate = false;  // stays as it is when the player chooses another one
  Ref<QvImage> avatarImage;
  Ref<SceneObject> checkmark;
  Ref<QvButton> button;
  Ref<SceneObject> DefaultBorder, RankBorder;
  Ref<Image> rankBorderImage;
  bool UseRankBorder = false;  // the border shows the arena that the trophies reach
  Ref<SceneObject> goalProgressContainer;
  Ref<Slider> goalProgress;
  Ref<Text> goalProgressText;
  Ref<Text> nameText;                      // while the player has the avatar
  Ref<SceneObject> lockedMark;             // while he does not have it, unless the goal is shown
  const AvatarCosmetic* avatar = nullptr;  // that is shown
  bool showLocked = true, showIsCurrent = true;

  void Init(const AvatarCosmetic* avatar, ScrollView* scrollRect = nullptr, bool showLocked = true,
            bool showIsCurrent = true, bool interactable = true, int trophies = -1);  // −1: the player's or opponent's
  void UpdateAvatar(int trophies);
  void SelectAvatar();
  bool ShouldShowProgressBar(const AvatarCosmetic& avatar) const;
  void SetGoalVariables(int& current, int& target) const;  // what the player has done, and what is asked of him
  static std::shared_ptr<Texture> GetRankBorderSprite(int arenaId);

  void OnEnable() override;
  MEMBERS(AvatarPrefab, Component, isPlayer, skipAvatarUpdate, avatarImage, checkmark, button, DefaultBorder,
          RankBorder, rankBorderImage, UseRankBorder, goalProgressContainer, goalProgress, goalProgressText, nameText,
          lockedMark, SelectAvatar)
};
