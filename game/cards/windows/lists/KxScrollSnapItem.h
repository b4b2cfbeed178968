#pragma once
#include "engine/interface/ScrollView.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"

class KxScrollSnapBehaviour;

// Passed to a page when the pages are set up.
struct KxScrollSnapItemSettings {
  float Position = 0;    // position of the content while this page is shown
  float Difference = 0;  // distance from one page to the next
  bool IsHorisontal = true;
  Ref<KxScrollSnapBehaviour> ScrollSnapBehaviour;
  Ref<ScrollView> ScrollRect;
};

// A page that fades the further it is from the current one.
class KxScrollSnapItem : public Component {
 public:
  Ref<Group> canvasGroup;
  Ref<Animator> animator;
  std::string animatorParam = "State";  // 0 to 1
  bool progressiveFade = false;         // if off, only pages that are out of view fade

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
