#pragma once
#include "engine/interface/Widget.h"
#include "engine/motion/Curve.h"
#include "engine/motion/Tween.h"
#include "game/shared/core/Singleton.h"

namespace StandardModules::DeviceInfo {
enum class DeviceType;
}

// Components that change the layout when the device is rotated. Not used so far: UI parts that have another position in
// portrait use `Upright` (engine/interface).

// Sets how layouts in the whole scene are animated when the orientation changes.
class OrientationTransitionData : public StrictSingleton<OrientationTransitionData> {
 public:
  float orientationTransitionTimeSeconds = 0.3f;
  Curve orientationTransitionAnimationCurve = Curve::EaseInOut();
  MEMBERS(OrientationTransitionData, Component, autoFlagDDOL, orientationTransitionTimeSeconds,
          orientationTransitionAnimationCurve)
};

// A member of another component, with a value for each layout. Its name may lead through references: "label.fontSize".
template <class V>
struct OrientationKeyData {
  Ref<Component> component;
  std::string propertyName;
  V phonePortraitValue{}, phoneLandscapeValue{}, tabletPortraitValue{}, tabletLandscapeValue{};
};
using OrientationUpdaterKeyData = OrientationKeyData<float>;
using OrientationUpdaterKeyDataVector2 = OrientationKeyData<vec2>;
FIELDS(OrientationUpdaterKeyData, component, propertyName, phonePortraitValue, phoneLandscapeValue, tabletPortraitValue,
       tabletLandscapeValue)
FIELDS(OrientationUpdaterKeyDataVector2, component, propertyName, phonePortraitValue, phoneLandscapeValue,
       tabletPortraitValue, tabletLandscapeValue)

// Positions a part of the UI by the kind of device and its orientation, and animates it when the device is rotated.
class OrientationUpdater : public Component {
 public:
  static constexpr bool isUI = true;

  // Replaces the layout on one of the two screens of a foldable device.
  struct DuoLayoutOverride {
    bool enabled = false, initialized = false;
    vec2 anchorMin{0}, anchorMax{0}, anchoredPosition{0}, sizeDelta{0};
  };
  struct RectLayout {
    vec2 anchorMin, anchorMax, anchoredPosition, sizeDelta;
  };

  bool useAnchors = true, useAnchoredPositionAndSize = false;
  bool lockAnchorsToSafeArea = false;
  vec2 phonePortraitAnchorMin{0}, phonePortraitAnchorMax{0}, phonePortraitAnchoredPosition{0},
      phonePortraitSizeDelta{0};
  vec2 phoneLandscapeAnchorMin{0}, phoneLandscapeAnchorMax{0}, phoneLandscapeAnchoredPosition{0},
      phoneLandscapeSizeDelta{0};
  vec2 tabletPortraitAnchorMin{0}, tabletPortraitAnchorMax{0}, tabletPortraitAnchoredPosition{0},
      tabletPortraitSizeDelta{0};
  vec2 tabletLandscapeAnchorMin{0}, tabletLandscapeAnchorMax{0}, tabletLandscapeAnchoredPosition{0},
      tabletLandscapeSizeDelta{0};
  DuoLayoutOverride duoOuterPortrait, duoOuterLandscape, duoInnerPortrait, duoInnerLandscape;
  // Only for fully visible groups: they fade back in to alpha 1, whatever they had before.
  std::vector<Ref<Group>> canvasGroupsToFadeOutDuringTransition;
  std::vector<OrientationUpdaterKeyData> additionalKeyData;
  std::vector<OrientationUpdaterKeyDataVector2> additionalVector2KeyData;

  template <class V>
  static const V& SelectAuthoredValue(bool isPortrait, bool isTablet, const V& phonePortrait, const V& phoneLandscape,
                                      const V& tabletPortrait, const V& tabletLandscape) {
    if (isTablet) return isPortrait ? tabletPortrait : tabletLandscape;
    return isPortrait ? phonePortrait : phoneLandscape;
  }
  RectLayout GetRectLayout(bool isPortrait, bool isTablet, const DuoLayoutOverride& duoLayout) const;
  DuoLayoutOverride GetDuoLayout(bool isPortrait, bool isWideViewport) const;
  StandardModules::DeviceInfo::DeviceType _deviceType() const;
  vec2 GetNearestAnchorMinInSafeArea(vec2 anchorMin, const Rect& rect) const;
  vec2 GetNearestAnchorMaxInSafeArea(vec2 anchorMax, const Rect& rect) const;

  void SetKeyDataField(const Component* component, const std::string& propertyName, const Json& value) const;
  std::optional<Json> GetKeyDataField(const Component* component, const std::string& propertyName) const;

  void OnEnable() override;
  void OnStart() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  MEMBERS(OrientationUpdater, Component, useAnchors, useAnchoredPositionAndSize, lockAnchorsToSafeArea,
          phonePortraitAnchorMin, phonePortraitAnchorMax, phonePortraitAnchoredPosition, phonePortraitSizeDelta,
          phoneLandscapeAnchorMin, phoneLandscapeAnchorMax, phoneLandscapeAnchoredPosition, phoneLandscapeSizeDelta,
          tabletPortraitAnchorMin, tabletPortraitAnchorMax, tabletPortraitAnchoredPosition, tabletPortraitSizeDelta,
          tabletLandscapeAnchorMin, tabletLandscapeAnchorMax, tabletLandscapeAnchoredPosition, tabletLandscapeSizeDelta,
          duoOuterPortrait, duoOuterLandscape, duoInnerPortrait, duoInnerLandscape,
          canvasGroupsToFadeOutDuringTransition, additionalKeyData, additionalVector2KeyData)

 private:
  void ApplyCurrentOrientation();
  void OnDeviceOrientationChanged(bool isPortrait);
  void OnDisplayChanged();
  void SubscribeToSwitcher();
  bool IsTablet() const;
  // Sets one thing to a point between its start and its target. Numbers may overshoot as the curve does. Positions and
  // vectors may not: they use `fraction`.
  using Track = std::function<void(float eased, float fraction)>;
  std::vector<Track> TracksTo(const RectLayout& target, bool isPortrait, bool isTablet) const;
  Routine AnimateTo(RectLayout target, bool isPortrait, bool isTablet);
  void Place(const RectLayout& layout) const;
  void StopOrientationTransition();

  Ref<Rect> _rectTransform;
  RoutineHandle _animationCoroutine;
  std::vector<float> _canvasGroupsPrevAlpha;
  std::vector<Tween> _fadeCanvasGroupTweens;
  bool _displayRefreshPending = false, _appliedDuoLayout = false;
};
FIELDS(OrientationUpdater::DuoLayoutOverride, enabled, initialized, anchorMin, anchorMax, anchoredPosition, sizeDelta)

// Scales an object by the kind of device and its orientation.
class Orientation_LocalScale : public Component {
 public:
  vec3 phonePortraitScale{1}, phoneLandscapeScale{1}, tabletPortraitScale{1}, tabletLandscapeScale{1};
  bool tabletScaleOnDuoOuter = false;  // also uses the tablet scale on the outer screen of a foldable device

  void ApplyScale();
  void ApplyScale(bool isVertical);

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  MEMBERS(Orientation_LocalScale, Component, phonePortraitScale, phoneLandscapeScale, tabletPortraitScale,
          tabletLandscapeScale, tabletScaleOnDuoOuter)

 private:
  void QueueScale() { _refreshScale = true; }
  StandardModules::DeviceInfo::DeviceType _deviceType{};
  bool _refreshScale = false;
};
