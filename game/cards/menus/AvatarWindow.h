#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/ScrollView.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

class AvatarPrefab;

// Lists the avatars, locked ones in grey. Tapping one selects it, or says how to unlock it.
class AvatarWindow : public Component {
 public:
  Ref<SceneObject> avatarsGridContainer;
  Ref<SceneObject> avatarPrefab;  // template of a tile
  Ref<ScrollView> scrollRect;
  std::vector<Ref<AvatarPrefab>> avatarInstances;

  void PopulateContainer();
  void ClearContent();

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(AvatarWindow, Component, avatarsGridContainer, avatarPrefab, scrollRect)

 private:
  Tween scrollToTop;
};

// Shows the player's current avatar.
class AvatarListener : public Component {
 public:
  Ref<Image> avatar;

  void SetCurrentAvatar(int trophies);  // OnAvatarChange passes the player's trophies, which aren't needed here
  void OnStart() override;
  MEMBERS(AvatarListener, Component, avatar)
};
