#pragma once
#include "game/shared/device/display/foldable/DuoDisplay.h"

// Components that make the UI fill the screens of a foldable phone. Not used so far.

// Scales a part of the UI until its content fills the available space.
class DuoContentFit : public Component {
 public:
  static constexpr bool isUI = true;
  DuoDisplays displays = DuoDisplays::InnerExpanded;
  Ref<Rect> fitTarget;                     // null = the component's own rectangle
  std::vector<Ref<Rect>> measuredContent;  // empty = the target itself
  Ref<Rect> usableArea;                    // null = the target's parent
  vec4 usablePadding{0};                   // left, right, top, bottom, in the parent's units
  bool fitWidth = true, fitHeight = true;
  bool alignTop = false;        // otherwise centred
  bool controlPosition = true;  // false = only scales the target
  float minScale = 1, maxScale = 1.5f;

  void OnCreate() override;
  void OnDisable() override { Restore(); }
  void OnLateUpdate() override;
  MEMBERS(DuoContentFit, Component, displays, fitTarget, measuredContent, usableArea, usablePadding, fitWidth,
          fitHeight, alignTop, controlPosition, minScale, maxScale)

 private:
  Rect& Target() const { return fitTarget ? *fitTarget : *Rect::Of(object); }
  Box Content() const;
  float ScaleFor(vec2 usable, vec2 content) const;
  void Fit();
  void Restore();
  vec3 _authoredScale{1}, _authoredPosition{0};
  bool _applied = false;
};

// Scales groups of parts together until they fill the height of this rectangle. Their left edge stays, and parts that
// then extend beyond the right edge can be trimmed.
class DuoTrackFit : public Component {
 public:
  static constexpr bool isUI = true;
  static constexpr int order = 1000;
  DuoDisplays displays = DuoDisplays::Both;
  std::vector<Ref<Rect>> groupRoots;       // scaled together
  std::vector<Ref<Rect>> measuredContent;  // their height has to fit
  std::vector<Ref<Rect>> trimToRightEdge;
  vec2 verticalPadding{20, 40};  // at the top and at the bottom
  float maxScale = 1.35f;
  float minTrimmedWidth = 0.5f;  // fraction of a part's width that is never trimmed

  float AppliedScale() const { return appliedScale; }
  static float FitScale(float contentHeight, float usableHeight, float maxScale);
  // How much to cut off a part that ends at `right`, in its own units
  static float TrimWidth(float right, float usableRight, float parentUnitsPerUnit, float authoredWidth,
                         float minFraction);

  void OnCreate() override;
  void OnDisable() override { Restore(); }
  void OnLateUpdate() override;
  MEMBERS(DuoTrackFit, Component, displays, groupRoots, measuredContent, trimToRightEdge, verticalPadding, maxScale,
          minTrimmedWidth)

 private:
  struct Group {  // with its original values
    Ref<Rect> root;
    vec2 anchoredPosition;
    vec3 scale;
    vec2 Position() const;  // the original one, in the parent's space
  };
  struct Trimmed {
    Ref<Rect> part;
    vec2 size, anchoredPosition;
  };
  const Group* GroupOf(const Rect& part) const;
  Box MeasureContent() const;
  void Fit(const Box& content);
  void Trim(const Trimmed& trimmed, const Group& group) const;
  void Restore();
  std::vector<Group> groups;
  std::vector<Trimmed> trims;
  float appliedScale = 1;
  bool applied = false;
};
