#include "game/cards/matches/emotes/Emote.h"

#include "engine/motion/Tween.h"

REGISTER(Emote)

namespace {

// Where an emote's picture is at a moment of its animation, and how it is turned and stretched.
struct Pose {
  vec2 place{0};   // units
  float turn = 0;  // degrees
  vec2 size{1};
};

constexpr float fullTurn = 2 * glm::pi<float>();
float Swing(float share, float times) { return std::sin(share * times * fullTurn); }
float Hop(float share, float times) { return std::abs(std::sin(share * times * fullTurn / 2)); }

Pose PoseOf(EmoteType type, float t) {  // `t`: share of the animation
  switch (type) {
    case EmoteType::Happy:
      return {{0, 26 * Hop(t, 3)}, 4 * Swing(t, 1.5f), {1, 0.94f + 0.08f * Hop(t, 3)}};
    case EmoteType::Gg:
      return {{0, 0}, 9 * Swing(t, 2), vec2(1 + 0.05f * Hop(t, 4))};
    case EmoteType::Taunt:
      return {{14 * Swing(t, 3), 0}, -7 * Swing(t, 3), {1, 1}};
    case EmoteType::Sad:
      return {{0, -14 * Clamp01(2 * t)}, 3 * Swing(t, 1), {1 + 0.05f * Clamp01(2 * t), 1 - 0.1f * Clamp01(2 * t)}};
    case EmoteType::Mad:
      return {{7 * Swing(t, 12), 0}, 0, vec2(1 + 0.1f * Clamp01(3 * t))};
    case EmoteType::Shock:
      return {{0, 34 * Hop(Clamp01(3 * t), 1)}, 2 * Swing(t, 9), vec2(1.12f - 0.12f * Clamp01(3 * t))};
    case EmoteType::Thinking:
      return {{0, 5 * Swing(t, 1)}, 6 * Swing(t, 1), {1, 1}};
  }
  return {};
}

}  // namespace

void Emote::ShowEmote(bool grayScale) {
  for (const Ref<QvImage>& image : emoteImages)
    if (image) image->SetRenderGrayscale(grayScale);
  currentAnimLength = 0;
  Move(0);
  ShowPart(displayContainer, true);
}

void Emote::HideEmote() {
  ShowPart(displayContainer, false);
  currentAnimLength = 0;
}

void Emote::OnUpdate() {
  if (!displayContainer || !displayContainer->ActiveSelf()) return;
  currentAnimLength += Time::delta;
  Move(Clamp01(currentAnimLength / std::max(emoteAnimLength, 0.01f)));
  if (currentAnimLength < emoteAnimLength) return;
  OnEmoteFinishedPlaying(this);
  HideEmote();
}

// The whole bubble springs open and shut; the picture on it moves by its type.
void Emote::Move(float share) const {
  if (!displayContainer) return;
  constexpr float opens = 0.14f, shuts = 0.1f;  // shares of the animation
  float size = 1;
  if (share < opens)
    size = Eased(Ease::OutBack, share / opens);
  else if (share > 1 - shuts)
    size = 1 - Eased(Ease::InBack, (share - 1 + shuts) / shuts);
  displayContainer->transform->SetScale(vec3(std::max(size, 0.01f)));
  const Pose pose = PoseOf(emoteType, share);
  for (const Ref<QvImage>& image : emoteImages) {
    Rect* rect = image ? Rect::Of(image->object) : nullptr;
    if (!rect) continue;
    rect->SetAt(pose.place);
    rect->SetRotation(FromEuler({0, 0, pose.turn}));
    rect->SetScale({pose.size.x, pose.size.y, 1});
  }
}

// Each size that the animation has written is enlarged once.
void Emote::OnLateUpdate() {
  if (emoteOverrideScale == 1 || !displayContainer || !displayContainer->ActiveSelf()) return;
  constexpr float same = 1e-10f;
  const vec3 scale = displayContainer->transform->Scale(), change = scale - lastScale;
  if (glm::dot(change, change) < same) return;
  lastScale = scale * emoteOverrideScale;
  displayContainer->transform->SetScale(lastScale);
}
