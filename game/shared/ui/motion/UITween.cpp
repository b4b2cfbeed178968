#include "game/shared/ui/motion/UITween.h"

REGISTER(UITween)
REGISTER(TweenContainer)

namespace {

float DefaultEase(float t) { return Eased(Ease::OutCubic, t); }

}  // namespace

void UITween::AssignComponents() {
  if (!rectTransform) rectTransform = Rect::Of(object);
  if (!myCanvasGroup) myCanvasGroup = Get<Group>();
  if (!myImage) myImage = Get<Image>();
}

void UITween::Initialize() {
  if (std::exchange(_initialized, true)) return;
  AssignComponents();
  randomTimeVariable = Random::Range(0.f, randomizeTimeUpperLimit);
  _initialAnchoredPosition = rectTransform->At();
  _initialScale = rectTransform->Scale();
  if (_initialScale == vec3(0)) {
    LogWarning("Tween object initial scale is ZERO. Offending Object:");
    LogWarning("{}", object->name);
  }
  translateModifier += translationAdjustValue;
  if (const float* alpha = FadedAlpha()) initialAlpha = *alpha;
}

void UITween::OnEnable() {
  Initialize();
  if (playOnEnable) StartTween();
}

void UITween::StartTween() {
  if (_tweening && _currentTween) _currentTween->Complete();
  TweenThis();
}

void UITween::UndoTween() {
  if (_tweening && _currentTween) _currentTween->Complete();
  if (std::exchange(canUndo, false)) Reverse();
}

// The random time is added to both the delay and the movement. The delay counts even without `delayAnim`.
float UITween::GetTweenDuration() {
  const float longer = FadedAlpha() ? std::max(extendAnimationTime, extendFadeTime) : extendAnimationTime;
  return delayTime + globalAnimTime + 2 * randomTimeVariable + longer;
}

void UITween::TweenThis() {
  _tweening = true;
  Initialize();
  rectTransform->SetAt(_initialAnchoredPosition);
  rectTransform->SetScale(_initialScale);
  smallScale = _initialScale * scaleModifier;
  if (smallScale == vec3(0)) LogWarning("Tween adjusted scale is ZERO");
  if (!delayAnim) return Play();
  if (float* alpha = FadedAlpha()) *alpha = 0;
  Run([this]() -> Routine {
    co_await Seconds(delayTime + randomTimeVariable);
    Play();
  });
}

float* UITween::FadedAlpha() const {
  if (useCanvasGroup) return myCanvasGroup ? &myCanvasGroup->alpha : nullptr;
  return useImage && myImage ? &myImage->colour.value.a : nullptr;
}

// Ends exactly at 1, whatever the easing returns.
Tween UITween::Animate(float seconds, const Easing& easing, std::function<void(float)> set) {
  return Tween::Of(this).Append(seconds, Ease::Linear,
                                [easing, set = std::move(set)](float t) { set(t >= 1 ? 1 : easing(t)); });
}

void UITween::Fade(bool in) {
  if (!FadedAlpha()) return;
  if (fade) fade->Kill();
  const bool custom = in ? useCustomFadeIn : useCustomFadeOut;
  const Curve& curve = in ? customFadeInCurve : customFadeOutCurve;
  const Easing easing = custom ? Easing([curve](float t) { return curve.At(t); }) : Easing(DefaultEase);
  const float from = in ? 0 : initialAlpha, to = in ? initialAlpha : 0;
  *FadedAlpha() = from;
  fade = Animate(globalAnimTime + extendFadeTime + randomTimeVariable, easing, [=, this](float t) {
    if (float* alpha = FadedAlpha()) *alpha = Lerp(from, to, t);
  });
}

Tween UITween::Slide(vec2 from, vec2 to) {
  rectTransform->SetAt(from);
  return Animate(globalAnimTime + extendAnimationTime + randomTimeVariable, DefaultEase,
                 [=, this](float t) { rectTransform->SetAt(glm::mix(from, to, t)); });
}

Tween UITween::Grow(vec3 from, vec3 to, const Easing& easing) {
  rectTransform->SetScale(from);
  return Animate(globalAnimTime + extendAnimationTime + randomTimeVariable, easing,
                 [=, this](float t) { rectTransform->SetScale(Lerp(from, to, t)); });
}

namespace {

// The offset from which an object slides in, in multiples of `translateModifier`.
vec2 SlideOffset(UITween::AnimType type) {
  switch (type) {
    case UITween::AnimType::Up:
      return {0, -1};
    case UITween::AnimType::Down:
      return {0, 1};
    case UITween::AnimType::Side_L:
      return {-1, 0};
    case UITween::AnimType::Side_R:
      return {1, 0};
    case UITween::AnimType::Scale:
    case UITween::AnimType::Fade:
    case UITween::AnimType::CustomScale:
      break;  // these don't move
  }
  return {0, 0};
}

}  // namespace

void UITween::Play() {
  canUndo = true;
  Fade(true);
  if (animType == AnimType::Fade) {
    // The fade of a group isn't kept here, so StartTween() and UndoTween() don't complete it.
    _currentTween = useCanvasGroup ? std::nullopt : fade;
  } else if (animType == AnimType::Scale) {
    _currentTween = Grow(smallScale, _initialScale, DefaultEase);
  } else if (animType == AnimType::CustomScale) {
    _currentTween = Grow(smallScale, _initialScale, [this](float t) { return scaleAnimCurve.At(t); });
  } else {
    _currentTween =
        Slide(_initialAnchoredPosition + SlideOffset(animType) * translateModifier, _initialAnchoredPosition);
  }
  if (_currentTween)
    _currentTween->Call([this] {
      _currentTween.reset();
      _tweening = false;
    });
}

void UITween::Reverse() {
  Fade(false);
  if (animType == AnimType::Fade) return;
  if (animType == AnimType::CustomScale) {
    Grow(_initialScale, smallScale, [this](float t) { return scaleAnimCurve.At(t); });
  } else if (animType == AnimType::Scale) {
    Grow(delayAnim ? _initialScale : rectTransform->Scale(), smallScale, DefaultEase);
  } else {
    Slide(rectTransform->At(), _initialAnchoredPosition + SlideOffset(animType) * translateModifier);
  }
}

// If this playback is still running, ends it and calls its callback before it begins again.
void TweenContainer::Begin(Playback& playback, Action<> callback, Routine work) {
  if (std::exchange(playback.running, false)) {
    playback.routine.Stop();
    std::exchange(playback.callback, {})();
  }
  playback.callback = std::move(callback);
  playback.routine = Run(std::move(work));
}

void TweenContainer::PlayTweens(Action<> tweensFinishedCallback) {
  Begin(play, std::move(tweensFinishedCallback), PlayAll());
}
void TweenContainer::UndoTweens(Action<> tweensFinishedCallback) {
  RestoreDelays();  // in case this interrupts an earlier undo
  Begin(undo, std::move(tweensFinishedCallback), UndoAll());
}

void TweenContainer::Finish(Playback& playback) {
  const Action<> finished = std::exchange(playback.callback, {});
  playback.running = false;
  finished();
}

Routine TweenContainer::PlayAll() {
  play.running = true;
  float longest = 0;
  for (const auto& tween : _tweens) {
    if (!tween) continue;
    tween->StartTween();
    longest = std::max(longest, tween->GetTweenDuration());
  }
  co_await Seconds(longest);
  Finish(play);
}

Routine TweenContainer::UndoAll() {
  undo.running = true;
  float longest = 0;
  for (const auto& tween : _tweens) {
    savedDelayAnims.push_back(tween && tween->delayAnim);
    if (!tween) continue;
    tween->delayAnim = false;
    tween->UndoTween();
    longest = std::max(longest, tween->GetTweenDuration());
  }
  co_await Seconds(longest);
  RestoreDelays();
  Finish(undo);
}

void TweenContainer::RestoreDelays() {
  for (size_t i = 0; i < savedDelayAnims.size() && i < _tweens.size(); ++i)
    if (_tweens[i]) _tweens[i]->delayAnim = savedDelayAnims[i];
  savedDelayAnims.clear();
}
