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

// A page of a list that snaps from page to page. It fades when it is scrolled out of view.
class KxScrollSnapItem : public Component {
 public:
  Ref<Group> canvasGroup;
  Ref<Animator> animator;
  std::string animatorParam = "State";  // receives the page's visibility, 0 to 1
  bool progressiveFade = false;         // fades gradually, instead of at once when it is out of view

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
