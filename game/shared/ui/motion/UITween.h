#pragma once
#include "engine/interface/Image.h"
#include "engine/motion/Curve.h"
#include "engine/motion/Tween.h"
#include "game/shared/device/display/QvTween.h"

// Animates a part of the UI in and out: from a side, from a smaller size, or only by fading.
class UITween : public QvTween {
 public:
  // Up and Down are the directions in which it moves in; Side_L and Side_R are the sides from which it comes.
  enum class AnimType { Up, Down, Scale, Side_L, Side_R, Fade, CustomScale };

  AnimType animType = AnimType::Up;
  float globalAnimTime = 0.3f;        // seconds, for movement and fade
  float extendAnimationTime = 0;      // additional seconds for the movement
  float extendFadeTime = 0;           // additional seconds for the fade
  float randomizeTimeUpperLimit = 0;  // upper limit of a random extra time in seconds, which is chosen once per object
  float translateModifier = 300;      // distance that it slides, in units
  float translationAdjustValue = 0;   // added to `translateModifier`
  float scaleModifier = 0.25f;        // the scale that it grows from, as a fraction of its normal scale
  bool playOnEnable = true;
  bool useCanvasGroup = false;                         // fades the group instead of the image
  bool useImage = true;                                // fades the image, unless useCanvasGroup is set
  Curve scaleAnimCurve{{{0, 0, 1, 1}, {1, 1, 1, 1}}};  // for CustomScale
  bool useCustomFadeIn = false, useCustomFadeOut = false;
  Curve customFadeInCurve, customFadeOutCurve;
  Ref<Rect> rectTransform;  // if content doesn't set these three, those of this object are used
  Ref<Group> myCanvasGroup;
  Ref<Image> myImage;

  void StartTween() override;
  void UndoTween() override;
  float GetTweenDuration() override;
  void AssignComponents();

  void OnEnable() override;
  MEMBERS(UITween, QvTween, animType, globalAnimTime, extendAnimationTime, extendFadeTime, randomizeTimeUpperLimit,
          translateModifier, translationAdjustValue, scaleModifier, playOnEnable, useCanvasGroup, useImage,
          scaleAnimCurve, useCustomFadeIn, useCustomFadeOut, customFadeInCurve, customFadeOutCurve, rectTransform,
          myCanvasGroup, myImage)

 private:
  using Easing = std::function<float(float)>;
  void Initialize();
  void TweenThis();  // calls Play(), after the delay if there is one
  void Play();
  void Reverse();
  float* FadedAlpha() const;  // the alpha value to fade, or null
  void Fade(bool in);
  Tween Slide(vec2 from, vec2 to);
  Tween Grow(vec3 from, vec3 to, const Easing& easing);
  Tween Animate(float seconds, const Easing& easing, std::function<void(float)> set);

  std::optional<Tween> _currentTween, fade;
  bool _initialized = false, _tweening = false, canUndo = false;
  vec2 _initialAnchoredPosition{0};
  vec3 _initialScale{1}, smallScale{1};
  float initialAlpha = 1, randomTimeVariable = 0;
};

// Plays several tweens together, and calls back when the longest one has ended.
class TweenContainer : public Component {
 public:
  std::vector<Ref<QvTween>> _tweens;

  void PlayTweens(Action<> tweensFinishedCallback = {});
  void UndoTweens(Action<> tweensFinishedCallback = {});
  MEMBERS(TweenContainer, Component, _tweens)

 private:
  struct Playback {
    RoutineHandle routine;
    Action<> callback;
    bool running = false;
  };
  void Begin(Playback& playback, Action<> callback, Routine work);
  void Finish(Playback& playback);
  Routine PlayAll();
  Routine UndoAll();
  void RestoreDelays();
  Playback play, undo;
  std::vector<bool> savedDelayAnims;  // the `delayAnim` of each tween, which is off while they are being undone
};
