#include "game/cards/matches/emotes/Emote.h"

#include "engine/motion/Tween.h"

REGISTER(Emote)

namespace {

// Position, rotation and scale of an emote's picture at one moment of its animation.
struct Pose {
  vec2 position{0};  // units
  float angle = 0;   // degrees
  vec2 size{1};
};

constexpr float fullTurn = 2 * glm::pi<float>();
float Swing(float progress, float times) { return std::sin(progress * times * fullTurn); }
float Hop(float progress, float times) { return std::abs(std::sin(progress * times * fullTurn / 2)); }

Pose PoseOf(EmoteType type, float t) {  // `t`: progress of the animation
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
  Animate(0);
  ShowPart(displayContainer, true);
}

void Emote::HideEmote() {
  ShowPart(displayContainer, false);
  currentAnimLength = 0;
}

void Emote::OnUpdate() {
  if (!displayContainer || !displayContainer->ActiveSelf()) return;
  currentAnimLength += Time::delta;
  Animate(Clamp01(currentAnimLength / std::max(emoteAnimLength, 0.01f)));
  if (currentAnimLength < emoteAnimLength) return;
  OnEmoteFinishedPlaying(this);
  HideEmote();
}

// Pops the whole speech bubble open and shut, while the picture on it moves according to its type.
void Emote::Animate(float progress) const {
  if (!displayContainer) return;
  constexpr float openingPart = 0.14f, closingPart = 0.1f;  // fractions of the animation
  float size = 1;
  if (progress < openingPart)
    size = Eased(Ease::OutBack, progress / openingPart);
  else if (progress > 1 - closingPart)
    size = 1 - Eased(Ease::InBack, (progress - 1 + closingPart) / closingPart);
  displayContainer->transform->SetScale(vec3(std::max(size, 0.01f)));
  const Pose pose = PoseOf(emoteType, progress);
  for (const Ref<QvImage>& image : emoteImages) {
    Rect* rect = image ? Rect::Of(image->object) : nullptr;
    if (!rect) continue;
    rect->SetAt(pose.position);
    rect->SetRotation(FromEuler({0, 0, pose.angle}));
    rect->SetScale({pose.size.x, pose.size.y, 1});
  }
}

// Applies emoteOverrideScale once to each scale that the animation has set.
void Emote::OnLateUpdate() {
  if (emoteOverrideScale == 1 || !displayContainer || !displayContainer->ActiveSelf()) return;
  constexpr float tolerance = 1e-10f;
  const vec3 scale = displayContainer->transform->Scale(), change = scale - lastScale;
  if (glm::dot(change, change) < tolerance) return;
  lastScale = scale * emoteOverrideScale;
  displayContainer->transform->SetScale(lastScale);
}
