#pragma once
#include "engine/interface/Image.h"
#include "engine/motion/Curve.h"
#include "engine/motion/Tween.h"
#include "game/shared/device/display/QvTween.h"

// Brings a part of the interface in, and out again: from a side, from a smaller size, or by fading alone.
class UITween : public QvTween {
 public:
  // Up and Down name where it moves as it comes in; Side_L and Side_R the side that it comes from.
  enum class AnimType { Up, Down, Scale, Side_L, Side_R, Fade, CustomScale };

  AnimType animType = AnimType::Up;
  float globalAnimTime = 0.3f;        // seconds, of movement and fade
  float extendAnimationTime = 0;      // seconds more for the movement
  float extendFadeTime = 0;           // seconds more for the fade
  float randomizeTimeUpperLimit = 0;  // most seconds that chance adds, once for each object
  float translateModifier = 300;      // units that it slides
  float translationAdjustValue = 0;   // added to them
  float scaleModifier = 0.25f;        // the small size, as a share of its own
  bool playOnEnable = true;
  bool useCanvasGroup = false;  // fades the group, else the image
  bool useImage = true;
  Curve scaleAnimCurve{{{0, 0, 1, 1}, {1, 1, 1, 1}}};  // of CustomScale
  bool useCustomFadeIn = false, useCustomFadeOut = false;
  Curve customFadeInCurve, customFadeOutCurve;
  Ref<Rect> rectTransform;  // these three: found on its own object when content names none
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
  void TweenThis();
  void Play();
  void Reverse();
  float* Faded() const;  // the alpha that fades; none where nothing does
  void Fade(bool in);
  Tween Slide(vec2 from, vec2 to);
  Tween Grow(vec3 from, vec3 to, const Easing& easing);
  Tween Move(float seconds, const Easing& easing, std::function<void(float)> set);

  std::optional<Tween> _currentTween, fade;
  bool _initialized = false, _tweening = false, canUndo = false;
  vec2 _initialAnchoredPosition{0};
  vec3 _initialScale{1}, smallScale{1};
  float initialAlpha = 1, randomTimeVariable = 0;
};

// Plays several of them together and tells when the longest has ended.
class TweenContainer : public Component {
 public:
  std::vector<Ref<QvTween>> _tweens;

  void PlayTweens(Action<> tweensFinishedCallback = {});
  void UndoTweens(Action<> tweensFinishedCallback = {});
  MEMBERS(TweenContainer, Component, _tweens)

 private:
  struct Round {
    RoutineHandle routine;
    Action<> callback;
    bool running = false;
  };
  void Begin(Round& round, Action<> callback, Routine work);
  Routine WaitForAll(bool undone, float seconds);
  Routine PlayAll();
  Routine UndoAll();
  void GiveDelaysBack();
  Round play, undo;
  std::vector<bool> delays;  // of the entries, while they are undone
};
