#pragma once
#include "engine/interface/Layout.h"
#include "game/shared/device/display/foldable/DuoDisplay.h"

// Overrides the layout of many parts at once while a certain screen of a foldable phone is used. Not used so far.
class DuoLayoutOverrides : public Component {
 public:
  static constexpr int order = 1100;
  enum class Fields {
    None = 0,
    AnchorMin = 1,
    AnchorMax = 2,
    Pivot = 4,
    Position = 8,
    Size = 16,
    Scale = 32,
    DisableLayout = 64
  };
  struct Entry {
    Ref<Rect> target;
    DuoDisplays displays = DuoDisplays::None;
    Fields fields = Fields::None;  // the fields to override
    vec2 anchorMin{0}, anchorMax{0}, pivot{0}, position{0}, size{0}, scale{1};
  };
  std::vector<Entry> entries;

  int CorrectionCount() const { return corrections; }  // how often other code has changed an overridden value

  void OnCreate() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  MEMBERS(DuoLayoutOverrides, Component, entries)

 private:
  struct Authored {  // the original values of a part
    Entry values;
    vec3 scale;
    Fields overriddenFields;
    Ref<StackLayout> layout;
    bool layoutEnabled;
  };
  void Apply(DuoDisplays display, bool countCorrections);
  bool Apply(const Entry& entry);
  void Restore();

  std::vector<std::pair<Ref<Rect>, Authored>> authored;  // one for each part, even if it has several entries
  DuoDisplays applied = DuoDisplays::None;
  int corrections = 0;
};
FIELDS(DuoLayoutOverrides::Entry, target, displays, fields, anchorMin, anchorMax, pivot, position, size, scale)
