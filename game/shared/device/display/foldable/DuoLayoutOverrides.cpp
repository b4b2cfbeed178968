#include "game/shared/device/display/foldable/DuoLayoutOverrides.h"

REGISTER(DuoLayoutOverrides)

namespace {

using Fields = DuoLayoutOverrides::Fields;
constexpr float valueTolerance = 1e-8f;  // squared tolerance

bool Includes(Fields all, Fields one) { return int(all) & int(one); }

// The values of a rectangle, in the order in which they have to be written: later ones depend on earlier ones.
struct RectField {
  Fields field;
  vec2 (Rect::*get)() const;
  void (Rect::*set)(vec2);
  vec2 DuoLayoutOverrides::Entry::* value;
};
constexpr RectField rectFields[] = {
    {Fields::Pivot, &Rect::Pivot, &Rect::SetPivot, &DuoLayoutOverrides::Entry::pivot},
    {Fields::AnchorMin, &Rect::AnchorMin, &Rect::SetAnchorMin, &DuoLayoutOverrides::Entry::anchorMin},
    {Fields::AnchorMax, &Rect::AnchorMax, &Rect::SetAnchorMax, &DuoLayoutOverrides::Entry::anchorMax},
    {Fields::Size, &Rect::Size, &Rect::SetSize, &DuoLayoutOverrides::Entry::size},
    {Fields::Position, &Rect::At, &Rect::SetAt, &DuoLayoutOverrides::Entry::position}};

}  // namespace

void DuoLayoutOverrides::OnCreate() {
  for (const Entry& entry : entries) {
    if (!entry.target) continue;
    const auto existing = std::ranges::find(authored, entry.target, &decltype(authored)::value_type::first);
    if (existing != authored.end()) {
      existing->second.overriddenFields = Fields(int(existing->second.overriddenFields) | int(entry.fields));
      continue;
    }
    const Rect& rect = *entry.target;
    StackLayout* layout = rect.object->Get<StackLayout>();
    Authored original{{}, rect.Scale(), entry.fields, layout, layout && layout->Enabled()};
    for (const RectField& rectField : rectFields) original.values.*rectField.value = (rect.*rectField.get)();
    authored.push_back({entry.target, original});
  }
}

void DuoLayoutOverrides::OnLateUpdate() {
  DuoDisplays display = DuoDisplays::None;
  if (DuoDisplay::IsInnerExpanded()) display = DuoDisplays::InnerExpanded;
  if (DuoDisplay::IsOuter()) display = DuoDisplays::Outer;
  const bool displayChanged = display != applied;
  if (displayChanged) Restore();
  applied = display;
  if (display != DuoDisplays::None) Apply(display, !displayChanged);
}

void DuoLayoutOverrides::Apply(DuoDisplays display, bool countCorrections) {
  for (const Entry& entry : entries) {
    if (!entry.target || !Contains(entry.displays, display)) continue;
    const bool changed = Apply(entry);
    if (changed && countCorrections) ++corrections;
  }
}

// Returns whether anything had to change.
bool DuoLayoutOverrides::Apply(const Entry& entry) {
  Rect& rect = *entry.target;
  bool changed = false;
  StackLayout* layout = Includes(entry.fields, Fields::DisableLayout) ? rect.object->Get<StackLayout>() : nullptr;
  if (layout && layout->Enabled()) {
    layout->SetEnabled(false);
    changed = true;
  }
  for (const RectField& rectField : rectFields)
    if (Includes(entry.fields, rectField.field) &&
        duo::Differs((rect.*rectField.get)(), entry.*rectField.value, valueTolerance)) {
      (rect.*rectField.set)(entry.*rectField.value);
      changed = true;
    }
  const vec3 scale(entry.scale, rect.Scale().z);
  if (Includes(entry.fields, Fields::Scale) && duo::Differs(rect.Scale(), scale, valueTolerance)) {
    rect.SetScale(scale);
    changed = true;
  }
  return changed;
}

void DuoLayoutOverrides::Restore() {
  if (applied == DuoDisplays::None) return;
  for (const auto& [target, original] : authored) {
    if (!target) continue;
    for (const RectField& rectField : rectFields)
      if (Includes(original.overriddenFields, rectField.field))
        ((*target).*rectField.set)(original.values.*rectField.value);
    if (Includes(original.overriddenFields, Fields::Scale)) target->SetScale(original.scale);
    if (Includes(original.overriddenFields, Fields::DisableLayout) && original.layout)
      original.layout->SetEnabled(original.layoutEnabled);
  }
}

void DuoLayoutOverrides::OnDisable() {
  Restore();
  applied = DuoDisplays::None;
}
