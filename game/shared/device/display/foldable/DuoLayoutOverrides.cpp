#include "game/shared/device/display/foldable/DuoLayoutOverrides.h"

REGISTER(DuoLayoutOverrides)

namespace {

using Fields = DuoLayoutOverrides::Fields;
constexpr float sameValue = 1e-8f;  // squared tolerance

bool Touches(Fields all, Fields one) { return int(all) & int(one); }

// The values of a rectangle, in the order in which they have to be written: later ones depend on earlier ones.
struct Part {
  Fields field;
  vec2 (Rect::*get)() const;
  void (Rect::*set)(vec2);
  vec2 DuoLayoutOverrides::Entry::* wanted;
};
constexpr Part parts[] = {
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
      existing->second.touched = Fields(int(existing->second.touched) | int(entry.fields));
      continue;
    }
    const Rect& rect = *entry.target;
    StackLayout* layout = rect.object->Get<StackLayout>();
    Authored original{{}, rect.Scale(), entry.fields, layout, layout && layout->Enabled()};
    for (const Part& part : parts) original.values.*part.wanted = (rect.*part.get)();
    authored.push_back({entry.target, original});
  }
}

void DuoLayoutOverrides::OnLateUpdate() {
  const DuoDisplays wanted = DuoDisplay::IsOuter()           ? DuoDisplays::Outer
                             : DuoDisplay::IsInnerExpanded() ? DuoDisplays::InnerExpanded
                                                             : DuoDisplays::None;
  const bool again = wanted == applied;
  if (!again) Restore();
  applied = wanted;
  if (wanted != DuoDisplays::None) Apply(wanted, again);
}

void DuoLayoutOverrides::Apply(DuoDisplays state, bool countCorrections) {
  for (const Entry& entry : entries)
    if (entry.target && Contains(entry.displays, state) && Apply(entry) && countCorrections) ++corrections;
}

// Returns whether anything had to change.
bool DuoLayoutOverrides::Apply(const Entry& entry) {
  Rect& rect = *entry.target;
  bool changed = false;
  StackLayout* layout = Touches(entry.fields, Fields::DisableLayout) ? rect.object->Get<StackLayout>() : nullptr;
  if (layout && layout->Enabled()) {
    layout->SetEnabled(false);
    changed = true;
  }
  for (const Part& part : parts)
    if (Touches(entry.fields, part.field) && duo::Differs((rect.*part.get)(), entry.*part.wanted, sameValue)) {
      (rect.*part.set)(entry.*part.wanted);
      changed = true;
    }
  const vec3 scale(entry.scale, rect.Scale().z);
  if (Touches(entry.fields, Fields::Scale) && duo::Differs(rect.Scale(), scale, sameValue)) {
    rect.SetScale(scale);
    changed = true;
  }
  return changed;
}

void DuoLayoutOverrides::Restore() {
  if (applied == DuoDisplays::None) return;
  for (const auto& [target, original] : authored) {
    if (!target) continue;
    for (const Part& part : parts)
      if (Touches(original.touched, part.field)) ((*target).*part.set)(original.values.*part.wanted);
    if (Touches(original.touched, Fields::Scale)) target->SetScale(original.scale);
    if (Touches(original.touched, Fields::DisableLayout) && original.layout)
      original.layout->SetEnabled(original.layoutEnabled);
  }
}

void DuoLayoutOverrides::OnDisable() {
  Restore();
  applied = DuoDisplays::None;
}
