#pragma once
#include "game/Game.h"
#include "game/cards/windows/QvImage.h"

enum class EmoteType : int { Thinking, Mad, Sad, Happy, Taunt, Shock, Gg };

// A short animated picture that players send each other. Each type has its own animation.
class Emote : public Component {
 public:
  using EmoteType = ::EmoteType;

  int emoteId = 0;
  EmoteType emoteType = EmoteType::Thinking;
  Ref<SceneObject> displayContainer;  // shown while the emote plays
  std::vector<Ref<QvImage>> emoteImages;
  float emoteAnimLength = 0.5f;  // seconds
  float emoteOverrideScale = 1;  // multiplies the scale that the animation sets
  Event<Emote*> OnEmoteFinishedPlaying;

  void ShowEmote(bool grayScale);
  void HideEmote();

  void OnUpdate() override;
  void OnLateUpdate() override;
  MEMBERS(Emote, Component, emoteId, emoteType, displayContainer, emoteImages, emoteAnimLength, emoteOverrideScale)

 private:
  void Animate(float progress) const;  // 0 to 1

  float currentAnimLength = 0;  // seconds since it was shown
  vec3 lastScale{0};            // as last set by OnLateUpdate()
};
