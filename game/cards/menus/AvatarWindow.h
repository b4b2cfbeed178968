#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/ScrollView.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

class AvatarPrefab;

// All avatars, those to win in grey. A tap puts one on, or tells how to get it.
class AvatarWindow : public Component {
 public:
  Ref<SceneObject> avatarsGridContainer;
  Ref<SceneObject> avatarPrefab;  // the template of a tile
  Ref<ScrollView> scrollRect;
  std::vector<Ref<AvatarPrefab>> avatarInstances;

  void PopulateContainer();
  void ClearContent();

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(AvatarWindow, Component, avatarsGridContainer, avatarPrefab, scrollRect)

 private:
  Tween toTop;
};

// The picture of the avatar that the player wears.
class AvatarListener : public Component {
 public:
  Ref<Image> avatar;

  void SetCurrentAvatar(int trophies);  // the trophies are not used
  void OnStart() override;
  MEMBERS(AvatarListener, Component, avatar)
};
