#pragma once
#include "engine/motion/Tween.h"
#include "game/cards/windows/QvButton.h"
#include "game/cards/windows/QvImage.h"

class Emote;
struct EmoteCosmetic;

// An emote as a tile: a still picture with its marks, over which a tap plays it.
class MenuEmotePrefab : public Component {
 public:
  Ref<QvImage> staticEmoteImage;
  Ref<SceneObject> checkmark, emoteAnimationContainer, legendaryBorderContainer;
  Ref<QvButton> button;
  bool loopAnimation = false;
  std::shared_ptr<Texture> emptyEmoteSprite;
  const EmoteCosmetic* emote = nullptr;  // none: an empty place

  // `okButtonCallback` runs instead of the preview.
  void Init(const EmoteCosmetic* emote, ScrollView* scrollRect = nullptr, bool showLocked = true,
            bool showIsCurrent = true, Action<> okButtonCallback = {});
  void Init(int emoteId, ScrollView* scrollRect = nullptr, bool showLocked = true, bool showIsCurrent = true,
            Action<> okButtonCallback = {});  // an id that does not exist changes nothing
  void ShowEmoteAnimation();
  void CancelEmoteAnimation();  // with loopAnimation it comes again after a while
  void OnClick();

  void OnEnable() override;
  void OnDisable() override { emoteSequence.Kill(); }
  MEMBERS(MenuEmotePrefab, Component, staticEmoteImage, checkmark, emoteAnimationContainer, legendaryBorderContainer,
          button, loopAnimation, emptyEmoteSprite, OnClick)

 private:
  void SetEmoteImage();
  void EmoteFinishedPlaying();
  void FadeStill(float to);

  Ref<Emote> emoteInstance;  // plays it; made for the first preview
  const EmoteCosmetic* played = nullptr;
  Tween emoteSequence;
  bool showLocked = true, showIsCurrent = true;
  Action<> okButtonCallback;
};
