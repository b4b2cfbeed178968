#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"
#include "engine/motion/Curve.h"
#include "game/Game.h"

// A horizontal list with several sections. Highlights the header of the section in view. Clicking another header
// scrolls to its section.
class ScrollContent_Section_Tracker : public Component {
 public:
  struct Section {
    Ref<Text> textObject;  // the header
    Ref<Button> sectionButton;
    float startPercentage = 0, endPercentage = 0;  // fractions of the scroll range
  };
  Ref<ScrollView> scrollRect;
  std::vector<Section> sections;
  float activeScale = 1.2f, inactiveScale = 1, activeAlpha = 1, inactiveAlpha = 0.5f;
  float scrollDuration = 0.5f;  // seconds
  Curve scrollCurve = Curve::EaseInOut();

  void ScrollToSection(int sectionIndex);
  bool IsScrolling() const { return bool(currentScrollAnimation); }  // to a section, not by hand
  void UpdateSectionVisibility();
  void SetupButtonListeners();
  void OnStart() override;
  MEMBERS(ScrollContent_Section_Tracker, Component, scrollRect, sections, activeScale, inactiveScale, activeAlpha,
          inactiveAlpha, scrollDuration, scrollCurve, ScrollToSection)

 private:
  Routine AnimateScroll(float targetPosition);
  std::optional<vec3> originalScale;  // of the first header
  RoutineHandle currentScrollAnimation;
};
FIELDS(ScrollContent_Section_Tracker::Section, textObject, sectionButton, startPercentage, endPercentage)
