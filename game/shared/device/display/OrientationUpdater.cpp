#include "game/shared/device/display/OrientationUpdater.h"

#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/device/display/DisplayContextService.h"
#include "game/shared/device/display/ScreenOrientationSwitcher.h"

REGISTER(OrientationTransitionData)
REGISTER(OrientationUpdater)

using StandardModules::DeviceInfo::DeviceType;
using StandardModules::UI::Orientation::DisplayContext;
using StandardModules::UI::Orientation::DisplayContextService;

namespace {

constexpr float moveFraction = 0.6f;   // fraction of the transition time in which parts move
constexpr float pauseFraction = 0.1f;  // fraction of the transition time before groups fade back in

bool IsWideScreen() { return Screen::Size().x > Screen::Size().y; }
bool IsPortraitNow() {
  return ScreenOrientationSwitcher::Available() ? ScreenOrientationSwitcher::isVertical
                                                : Screen::Size().y > Screen::Size().x;
}

template <class Entry>
auto ValueFor(const Entry& entry, bool isPortrait, bool isTablet) {
  return OrientationUpdater::SelectAuthoredValue(isPortrait, isTablet, entry.phonePortraitValue,
                                                 entry.phoneLandscapeValue, entry.tabletPortraitValue,
                                                 entry.tabletLandscapeValue);
}

// The safe area as anchors, in fractions of the parent.
std::pair<vec2, vec2> SafeAnchors(const Rect& rect) {
  const Canvas* canvas = rect.object->GetInParents<Canvas>(Inactive::Include);
  const Rect* parent = rect.object->Parent() ? Rect::Of(rect.object->Parent()) : nullptr;
  if (!canvas || !parent || parent->Extent().x <= 0 || parent->Extent().y <= 0) return {vec2(0), vec2(1)};
  const ScreenArea safe = Screen::SafeArea();
  const auto fraction = [&](vec2 pixel) {
    return (vec2(parent->FromWorld(vec3(canvas->FromPixels(pixel), 0))) - parent->Low()) / parent->Extent();
  };
  return {fraction(safe.at), fraction(safe.at + safe.size)};
}

// The object and member that a path leads to. `object` is null if the path leads through a plain value or a null
// reference.
struct MemberLocation {
  Object* object = nullptr;
  std::string name;
  bool exists = true;
};

Object* ReferencedObject(Object& object, std::string_view name) {
  const Type* owner = nullptr;
  const Member* member = object.GetType().Find(name, &owner);
  if (!member->remap) return nullptr;
  Object* found = nullptr;
  // The callback returns the same reference, so nothing changes.
  member->remap(member->At(owner->self(&object)), [&](Object* referred) { return found = referred; });
  return found;
}

MemberLocation Walk(const Component& component, std::string_view path) {
  MemberLocation location{const_cast<Component*>(&component)};
  for (;;) {
    const size_t dot = path.find('.');
    location.name = path.substr(0, dot);
    location.exists = location.object->GetType().Find(location.name);
    if (dot == std::string_view::npos || !location.exists) return location;
    location.object = ReferencedObject(*location.object, location.name);
    if (!location.object) return location;
    path.remove_prefix(dot + 1);
  }
}

void ReportNoMember(const Component& component, const std::string& path) {
  LogError(
      "Error with additional key data in OrientationUpdater: No such property or field {} exists on component {} "
      "on sceneObject {}",
      path, component.GetType().name, component.object->name);
}

}  // namespace

OrientationUpdater::RectLayout OrientationUpdater::GetRectLayout(bool isPortrait, bool isTablet,
                                                                 const DuoLayoutOverride& duoLayout) const {
  if (duoLayout.enabled)
    return {duoLayout.anchorMin, duoLayout.anchorMax, duoLayout.anchoredPosition, duoLayout.sizeDelta};
  return SelectAuthoredValue(
      isPortrait, isTablet,
      RectLayout{phonePortraitAnchorMin, phonePortraitAnchorMax, phonePortraitAnchoredPosition, phonePortraitSizeDelta},
      RectLayout{phoneLandscapeAnchorMin, phoneLandscapeAnchorMax, phoneLandscapeAnchoredPosition,
                 phoneLandscapeSizeDelta},
      RectLayout{tabletPortraitAnchorMin, tabletPortraitAnchorMax, tabletPortraitAnchoredPosition,
                 tabletPortraitSizeDelta},
      RectLayout{tabletLandscapeAnchorMin, tabletLandscapeAnchorMax, tabletLandscapeAnchoredPosition,
                 tabletLandscapeSizeDelta});
}

OrientationUpdater::DuoLayoutOverride OrientationUpdater::GetDuoLayout(bool isPortrait, bool isWideViewport) const {
  if (!DisplayContextService::IsFoldable) return {};
  if (DisplayContextService::IsInnerDisplay()) return isWideViewport ? duoInnerLandscape : duoInnerPortrait;
  if (DisplayContextService::Current != DisplayContext::Phone) return {};
  if (isWideViewport) return duoOuterLandscape;
  return isPortrait ? duoOuterPortrait : DuoLayoutOverride();
}

DeviceType OrientationUpdater::_deviceType() const {
  using Service = DisplayContextService;
  if (!Service::ManagesCurrentDisplay()) return DeviceInfo::GetDeviceType();
  const ScreenOrientationSwitcher* switcher = ScreenOrientationSwitcher::IfAvailable();
  const bool tablet = switcher ? switcher->GetOrientationPolicy().UseTabletLayout(
                                     Service::Current, Service::UseExpandedLayout, switcher->isVertical)
                               : Service::UseExpandedLayout;
  return tablet ? DeviceType::Tablet : DeviceType::Phone;
}

bool OrientationUpdater::IsTablet() const { return _deviceType() != DeviceType::Phone; }

vec2 OrientationUpdater::GetNearestAnchorMinInSafeArea(vec2 anchorMin, const Rect& rect) const {
  return lockAnchorsToSafeArea ? glm::max(anchorMin, SafeAnchors(rect).first) : anchorMin;
}
vec2 OrientationUpdater::GetNearestAnchorMaxInSafeArea(vec2 anchorMax, const Rect& rect) const {
  return lockAnchorsToSafeArea ? glm::min(anchorMax, SafeAnchors(rect).second) : anchorMax;
}

void OrientationUpdater::SetKeyDataField(const Component* component, const std::string& propertyName,
                                         const Json& value) const {
  if (!component)
    return LogWarning("OrientationUpdater on SceneObject {} has null component assignment for {}!", object->name,
                      propertyName);
  const MemberLocation location = Walk(*component, propertyName);
  if (!location.exists) return ReportNoMember(*component, propertyName);
  if (!location.object) return;  // a null reference, or a plain value, of which only a copy would change
  const Json current = GetMember(*location.object, location.name);
  const bool isInteger = current.is_number_integer() && value.is_number();
  try {
    ReadContext context;
    SetMember(*location.object, location.name, isInteger ? Json(int64_t(std::nearbyint(value.get<float>()))) : value,
              context);
    if (!context.errors.empty()) throw std::runtime_error(context.errors.front());
  } catch (const std::exception&) {
    LogError("Error with OrientationUpdater! Invalid type provided for property: {}. Required type is {}", propertyName,
             current.type_name());
  }
}

std::optional<Json> OrientationUpdater::GetKeyDataField(const Component* component,
                                                        const std::string& propertyName) const {
  if (!component) return {};
  const MemberLocation location = Walk(*component, propertyName);
  if (location.exists && location.object) return GetMember(*location.object, location.name);
  ReportNoMember(*component, propertyName);
  return {};
}

void OrientationUpdater::Place(const RectLayout& layout) const {
  Rect& rect = *_rectTransform;
  if (useAnchors) {
    rect.SetAnchorMin(GetNearestAnchorMinInSafeArea(layout.anchorMin, rect));
    rect.SetAnchorMax(GetNearestAnchorMaxInSafeArea(layout.anchorMax, rect));
  }
  if (!useAnchoredPositionAndSize) return;
  rect.SetAt(layout.anchoredPosition);
  rect.SetSize(layout.sizeDelta);
}

void OrientationUpdater::ApplyCurrentOrientation() {
  const bool isPortrait = IsPortraitNow();
  const DuoLayoutOverride duo = GetDuoLayout(isPortrait, IsWideScreen());
  if (_appliedDuoLayout || duo.enabled) StopOrientationTransition();  // it may lead to another layout
  _appliedDuoLayout = duo.enabled;
  const bool isTablet = IsTablet();
  Place(GetRectLayout(isPortrait, isTablet, duo));
  for (const auto& entry : additionalKeyData)
    SetKeyDataField(entry.component.Get(), entry.propertyName, ValueFor(entry, isPortrait, isTablet));
  for (const auto& entry : additionalVector2KeyData)
    SetKeyDataField(entry.component.Get(), entry.propertyName, WriteValue(ValueFor(entry, isPortrait, isTablet)));
}

void OrientationUpdater::OnDeviceOrientationChanged(bool isPortrait) {
  const DuoLayoutOverride duo = GetDuoLayout(isPortrait, IsWideScreen());
  _appliedDuoLayout = duo.enabled;
  const bool isTablet = IsTablet();
  StopOrientationTransition();
  if (!object->Active()) return;  // OnEnable will apply the layout
  _animationCoroutine = Run(AnimateTo(GetRectLayout(isPortrait, isTablet, duo), isPortrait, isTablet));
}

std::vector<OrientationUpdater::Track> OrientationUpdater::TracksTo(const RectLayout& target, bool isPortrait,
                                                                    bool isTablet) const {
  const Rect& rect = *_rectTransform;
  const RectLayout start{rect.AnchorMin(), rect.AnchorMax(), rect.At(), rect.Size()};
  std::vector<Track> tracks = {[=, this](float, float fraction) {
    Place({glm::mix(start.anchorMin, target.anchorMin, fraction), glm::mix(start.anchorMax, target.anchorMax, fraction),
           glm::mix(start.anchoredPosition, target.anchoredPosition, fraction),
           glm::mix(start.sizeDelta, target.sizeDelta, fraction)});
  }};
  for (const auto& entry : additionalKeyData) {
    const std::optional<Json> value = GetKeyDataField(entry.component.Get(), entry.propertyName);
    const float from = value && value->is_number() ? value->get<float>() : 0;
    tracks.push_back([=, this, to = ValueFor(entry, isPortrait, isTablet)](float eased, float) {
      SetKeyDataField(entry.component.Get(), entry.propertyName, glm::mix(from, to, eased));
    });
  }
  for (const auto& entry : additionalVector2KeyData) {
    const std::optional<Json> value = GetKeyDataField(entry.component.Get(), entry.propertyName);
    if (!value) throw std::runtime_error("OrientationUpdater cannot read " + entry.propertyName);
    vec2 from{0};
    ReadContext context;
    ReadValue(*value, from, context);
    tracks.push_back([=, this, to = ValueFor(entry, isPortrait, isTablet)](float, float fraction) {
      SetKeyDataField(entry.component.Get(), entry.propertyName, WriteValue(glm::mix(from, to, fraction)));
    });
  }
  return tracks;
}

// Call StopOrientationTransition first: it shows what an earlier transition has hidden, and clears its lists.
Routine OrientationUpdater::AnimateTo(RectLayout target, bool isPortrait, bool isTablet) {
  const std::vector<Track> tracks = TracksTo(target, isPortrait, isTablet);
  const auto moveTo = [&](float eased) {
    for (const Track& track : tracks) track(eased, glm::clamp(eased, 0.f, 1.f));
  };
  const OrientationTransitionData& timing = *OrientationTransitionData::Instance();
  const float seconds = timing.orientationTransitionTimeSeconds;
  const Curve curve = timing.orientationTransitionAnimationCurve;
  for (const Ref<Group>& group : canvasGroupsToFadeOutDuringTransition) {
    _canvasGroupsPrevAlpha.push_back(group ? group->alpha : 1);
    if (group) group->alpha = 0;
  }
  for (float t = 0; t < moveFraction * seconds; t += Time::delta) {
    moveTo(curve.At(t / (moveFraction * seconds)));
    co_await NextFrame();
  }
  moveTo(1);
  co_await Seconds(pauseFraction * seconds);
  for (const Ref<Group>& group : canvasGroupsToFadeOutDuringTransition)
    if (group)
      _fadeCanvasGroupTweens.push_back(
          Tween::Of(group.Get()).Append(seconds, Ease::Linear, [group = group.Get()](float t) { group->alpha = t; }));
}

void OrientationUpdater::StopOrientationTransition() {
  _animationCoroutine.Stop();
  for (Tween& tween : _fadeCanvasGroupTweens) tween.Kill();
  _fadeCanvasGroupTweens.clear();
  for (size_t i = 0; i < _canvasGroupsPrevAlpha.size(); ++i)
    if (const Ref<Group>& group = canvasGroupsToFadeOutDuringTransition[i]) group->alpha = _canvasGroupsPrevAlpha[i];
  _canvasGroupsPrevAlpha.clear();
}

void OrientationUpdater::SubscribeToSwitcher() {
  if (ScreenOrientationSwitcher::Available())
    ScreenOrientationSwitcher::OnOrientationChange.Add(this, &OrientationUpdater::OnDeviceOrientationChanged);
}

void OrientationUpdater::OnEnable() {
  DisplayContextService::Changed.Add(this, &OrientationUpdater::OnDisplayChanged);
  _rectTransform = Rect::Of(object);
  ApplyCurrentOrientation();
  SubscribeToSwitcher();
}

// The switcher may have been created after OnEnable.
void OrientationUpdater::OnStart() {
  ApplyCurrentOrientation();
  SubscribeToSwitcher();
}

// Also shows the groups that a transition has hidden.
void OrientationUpdater::OnDisable() {
  DisplayContextService::Changed.Remove(this, &OrientationUpdater::OnDisplayChanged);
  ScreenOrientationSwitcher::OnOrientationChange.Remove(this, &OrientationUpdater::OnDeviceOrientationChanged);
  StopOrientationTransition();
}

void OrientationUpdater::OnDisplayChanged() {
  if (DisplayContextService::ManagesCurrentDisplay() || _appliedDuoLayout) _displayRefreshPending = true;
}

void OrientationUpdater::OnLateUpdate() {
  if (std::exchange(_displayRefreshPending, false)) ApplyCurrentOrientation();
}
