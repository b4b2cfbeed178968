#include "game/shared/device/display/foldable/DuoFits.h"

REGISTER(DuoContentFit)
REGISTER(DuoTrackFit)

namespace {

constexpr float scaleTolerance = 1e-8f, moveTolerance = 1e-6f;  // squared tolerances
constexpr float minContentSize = 0.01f;                         // units; smaller content is ignored

void ScaleIfDifferent(Rect& rect, vec3 scale) {
  if (duo::Differs(rect.Scale(), scale, scaleTolerance)) rect.SetScale(scale);
}
void MoveIfDifferent(Rect& rect, vec2 anchoredPosition) {
  if (duo::Differs(rect.At(), anchoredPosition, moveTolerance)) rect.SetAt(anchoredPosition);
}

}  // namespace

void DuoContentFit::OnCreate() {
  _authoredScale = Target().Scale();
  _authoredPosition = Target().Position();
}

void DuoContentFit::OnLateUpdate() {
  if (!DuoDisplay::IsActive(displays)) return Restore();
  Fit();
}

void DuoContentFit::Restore() {
  if (!std::exchange(_applied, false)) return;
  Target().SetScale(_authoredScale);
  if (controlPosition) Target().SetPosition(_authoredPosition);
}

Box DuoContentFit::Content() const {
  Box content;
  for (const Ref<Rect>& part : measuredContent)
    if (part && part->object->Active()) {
      const Box bounds = duo::BoundsIn(Target(), *part);
      content.Add(bounds.low);
      content.Add(bounds.high);
    }
  return content.low.x <= content.high.x ? content : duo::BoundsIn(Target(), Target());
}

float DuoContentFit::ScaleFor(vec2 usable, vec2 content) const {
  const bool fits[] = {fitWidth, fitHeight};
  std::optional<float> smallest;
  for (const int axis : {0, 1})
    if (fits[axis] && content[axis] > minContentSize) {
      const float ratio = usable[axis] / content[axis];
      smallest = smallest ? std::min(*smallest, ratio) : ratio;
    }
  return glm::clamp(smallest.value_or(1), minScale, maxScale);
}

void DuoContentFit::Fit() {
  Rect& target = Target();
  const Rect* parent = Rect::Of(target.object->Parent());
  if (!parent) return;
  Box usable = duo::BoundsIn(*parent, usableArea ? *usableArea : *parent);
  usable.low += vec2(usablePadding.x, usablePadding.w);
  usable.high -= vec2(usablePadding.y, usablePadding.z);
  const Box content = Content();
  const vec3 scale = _authoredScale * ScaleFor(usable.high - usable.low, content.high - content.low);
  ScaleIfDifferent(target, scale);
  _applied = true;
  if (!controlPosition) return;

  const vec2 usableCentre = (usable.low + usable.high) * 0.5f, contentCentre = (content.low + content.high) * 0.5f;
  vec3 position = target.Position();
  if (fitWidth) position.x = usableCentre.x - contentCentre.x * scale.x;
  position.y = alignTop ? usable.high.y - content.high.y * scale.y : usableCentre.y - contentCentre.y * scale.y;
  if (duo::Differs(target.Position(), position, moveTolerance)) target.SetPosition(position);
}

float DuoTrackFit::FitScale(float contentHeight, float usableHeight, float maxScale) {
  if (contentHeight <= minContentSize || usableHeight < contentHeight) return 1;
  return std::min(usableHeight / contentHeight, maxScale);
}

float DuoTrackFit::TrimWidth(float right, float usableRight, float parentUnitsPerUnit, float authoredWidth,
                             float minFraction) {
  if (right <= usableRight || parentUnitsPerUnit <= 0) return 0;
  return std::min((right - usableRight) / parentUnitsPerUnit, (1 - minFraction) * authoredWidth);
}

vec2 DuoTrackFit::Group::Position() const { return vec2(root->Position()) - (root->At() - anchoredPosition); }

void DuoTrackFit::OnCreate() {
  for (const Ref<Rect>& root : groupRoots)
    if (root) groups.push_back({root, root->At(), root->Scale()});
  for (const Ref<Rect>& part : trimToRightEdge)
    if (part) trims.push_back({part, part->Size(), part->At()});
}

const DuoTrackFit::Group* DuoTrackFit::GroupOf(const Rect& part) const {
  for (const SceneObject* o = part.object; o; o = o->Parent()) {
    for (const Group& group : groups)
      if (group.root && group.root->object == o) return &group;
    if (o == object) break;
  }
  return nullptr;
}

// In this rectangle's space, before any scaling.
Box DuoTrackFit::MeasureContent() const {
  Box content;
  for (const Ref<Rect>& part : measuredContent) {
    const Group* group = part && part->object->Active() ? GroupOf(*part) : nullptr;
    if (!group) continue;
    const Box bounds = duo::BoundsIn(*group->root, *part);
    content.Add(group->Position() + bounds.low * vec2(group->scale));
    content.Add(group->Position() + bounds.high * vec2(group->scale));
  }
  return content;
}

void DuoTrackFit::OnLateUpdate() {
  if (!DuoDisplay::IsActive(displays)) return Restore();
  const Box content = MeasureContent();
  if (content.low.x <= content.high.x) Fit(content);
}

void DuoTrackFit::Fit(const Box& content) {
  const Rect& ownRect = *Rect::Of(object);
  const float top = ownRect.Low().y + ownRect.Extent().y - verticalPadding.x,
              bottom = ownRect.Low().y + verticalPadding.y;
  appliedScale = FitScale(content.high.y - content.low.y, top - bottom, maxScale);
  // The parts are scaled around the middle of the content's left edge, which moves to the middle of the free height.
  const vec2 scaleOrigin(content.low.x, (content.low.y + content.high.y) * 0.5f);
  const vec2 centredOrigin(content.low.x, (top + bottom) * 0.5f);
  for (const Group& group : groups) {
    if (!group.root) continue;
    const vec2 before = group.Position(), now = centredOrigin + appliedScale * (before - scaleOrigin);
    MoveIfDifferent(*group.root, group.anchoredPosition + now - before);
    ScaleIfDifferent(*group.root, group.scale * appliedScale);
  }
  for (const Trimmed& trimmed : trims)
    if (const Group* group = trimmed.part ? GroupOf(*trimmed.part) : nullptr) Trim(trimmed, *group);
  applied = true;
}

void DuoTrackFit::Trim(const Trimmed& trimmed, const Group& group) const {
  Rect& part = *trimmed.part;
  const float width = part.Extent().x;
  if (width <= 0) return;
  const Box inRoot = duo::BoundsIn(*group.root, part);
  const float rootUnitsPerUnit = (inRoot.high.x - inRoot.low.x) / width, scale = group.scale.x * appliedScale;
  // The right edge at the original width, in this rectangle's space
  const float right = group.root->Position().x + scale * (inRoot.low.x + rootUnitsPerUnit * trimmed.size.x);
  const Rect& ownRect = *Rect::Of(object);
  const float cut =
      TrimWidth(right, ownRect.Low().x + ownRect.Extent().x, rootUnitsPerUnit * scale, trimmed.size.x, minTrimmedWidth);
  const vec2 size(trimmed.size.x - cut, trimmed.size.y);
  if (duo::Differs(part.Size(), size, moveTolerance)) part.SetSize(size);
  MoveIfDifferent(part, {trimmed.anchoredPosition.x - cut * part.Pivot().x, trimmed.anchoredPosition.y});
}

void DuoTrackFit::Restore() {
  if (!std::exchange(applied, false)) return;
  appliedScale = 1;
  for (const Group& group : groups)
    if (group.root) {
      MoveIfDifferent(*group.root, group.anchoredPosition);
      ScaleIfDifferent(*group.root, group.scale);
    }
  for (const Trimmed& trimmed : trims)
    if (trimmed.part) {
      trimmed.part->SetSize(trimmed.size);
      trimmed.part->SetAt(trimmed.anchoredPosition);
    }
}
