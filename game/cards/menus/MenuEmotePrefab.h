#pragma once
#include "engine/motion/Tween.h"
#include "game/cards/windows/QvButton.h"
#include "game/cards/windows/QvImage.h"

class Emote;
struct EmoteCosmetic;

// Shows a still picture of an emote, and plays the emote when tapped.
class MenuEmotePrefab : public Component {
 public:
  Ref<QvImage> staticEmoteImage;
  Ref<SceneObject> checkmark, emoteAnimationContainer, legendaryBorderContainer;
  Ref<QvButton> button;
  bool loopAnimation = false;
  std::shared_ptr<Texture> emptyEmoteSprite;
  const EmoteCosmetic* emote = nullptr;  // null = an empty slot

  // If `okButtonCallback` is set, a tap calls it instead of playing the emote.
  void Init(const EmoteCosmetic* emote, ScrollView* scrollRect = nullptr, bool showLocked = true,
            bool showIsCurrent = true, Action<> okButtonCallback = {});
  void Init(int emoteId, ScrollView* scrollRect = nullptr, bool showLocked = true, bool showIsCurrent = true,
            Action<> okButtonCallback = {});  // does nothing if there is no such emote
  void ShowEmoteAnimation();
  void CancelEmoteAnimation();  // if `loopAnimation` is set, it plays again after a pause
  void OnClick();

  void OnEnable() override;
  void OnDisable() override { emoteSequence.Kill(); }
  MEMBERS(MenuEmotePrefab, Component, staticEmoteImage, checkmark, emoteAnimationContainer, legendaryBorderContainer,
          button, loopAnimation, emptyEmoteSprite, OnClick)

 private:
  void SetEmoteImage();
  void EmoteFinishedPlaying();
  void FadeStill(float to);  // fades the still picture in (1) or out (0)

  Ref<Emote> emoteInstance;  // plays the emote; created when it is first needed
  const EmoteCosmetic* loadedEmote = nullptr;
  Tween emoteSequence;
  bool showLocked = true, showIsCurrent = true;
  Action<> okButtonCallback;
};
