#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"

class KxScrollSnapBehaviour;

// What a page learns when the pages are set up.
struct KxScrollSnapItemSettings {
  float Position = 0;    // where the content lies while this page is shown
  float Difference = 0;  // from one page to the next
  bool IsHorisontal = true;
  Ref<KxScrollSnapBehaviour> ScrollSnapBehaviour;
  Ref<ScrollView> ScrollRect;
};

// A page that fades with its distance from the one in view.
class KxScrollSnapItem : public Component {
 public:
  Ref<Group> canvasGroup;
  Ref<Animator> animator;
  std::string animatorParam = "State";  // 0 to 1
  bool progressiveFade = false;         // else only what is out of view fades

  void Setup(const KxScrollSnapItemSettings& settings);
  void OnScrollHandler(vec2 position);
  void ResetAnimationValues() { Show(0); }
  void SetSelected() { Show(1); }
  float ItemAnchoredPosition() const { return settings.Position; }
  MEMBERS(KxScrollSnapItem, Component, canvasGroup, animator, animatorParam, progressiveFade)

 private:
  void Show(float visibility);
  KxScrollSnapItemSettings settings;
};
