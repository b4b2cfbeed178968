#pragma once
#include "engine/interface/Slider.h"
#include "game/cards/windows/QvButton.h"
#include "game/cards/windows/QvImage.h"

struct AvatarCosmetic;

// Shows an avatar: in grey while it is locked, with a check mark if it is the current one.
class AvatarPrefab : public Component {
 public:
  bool isPlayer = false;          // whose trophies Init() uses by default: the player's or the opponent's
  bool skipAvatarUpdate = false;  // don't refresh when the player picks another avatar
  Ref<QvImage> avatarImage;
  Ref<SceneObject> checkmark;
  Ref<QvButton> button;
  Ref<SceneObject> DefaultBorder, RankBorder;
  Ref<Image> rankBorderImage;
  bool UseRankBorder = false;  // show the border of the arena that the trophies passed to UpdateAvatar() reach
  Ref<SceneObject> goalProgressContainer;
  Ref<Slider> goalProgress;
  Ref<Text> goalProgressText;
  Ref<Text> nameText;           // hidden while the avatar is shown as locked
  Ref<SceneObject> lockedMark;  // shown instead of the name, unless there is a progress bar
  const AvatarCosmetic* avatar = nullptr;
  bool showLocked = true, showIsCurrent = true;

  void Init(const AvatarCosmetic* avatar, ScrollView* scrollRect = nullptr, bool showLocked = true,
            bool showIsCurrent = true, bool interactable = true, int trophies = -1);  // trophies −1: see `isPlayer`
  void UpdateAvatar(int trophies);
  void SelectAvatar();
  bool ShouldShowProgressBar(const AvatarCosmetic& avatar) const;
  void SetGoalVariables(int& current, int& target) const;  // progress towards unlocking it
  static std::shared_ptr<Texture> GetRankBorderSprite(int arenaId);

  void OnEnable() override;
  MEMBERS(AvatarPrefab, Component, isPlayer, skipAvatarUpdate, avatarImage, checkmark, button, DefaultBorder,
          RankBorder, rankBorderImage, UseRankBorder, goalProgressContainer, goalProgress, goalProgressText, nameText,
          lockedMark, SelectAvatar)
};
