#pragma once
#include "engine/interface/Canvas.h"
#include "game/shared/core/text/LocalizedText.h"

// A short explanation beside what was pressed, inside the screen. The next time the pointer is let go, or a key
// pressed, it closes.
class TooltipPrefab : public Component {
 public:
  Ref<LocalizedText> tooltipTextMesh;
  Ref<Transform> tooltipWindow;  // hangs from its upper left corner
  Ref<Transform> tooltipArrow;   // drawn for a window at the upper right of what was pressed; else mirrored

  static inline Ref<SceneObject> OfMenu;  // the template of the open menu, which sets it

  void SetTooltip(const std::string& tooltipText, const std::string& localizationTag, const Rect& tooltipButtonRect,
                  const Canvas& parentCanvas, const std::vector<std::string>& formatValues);
  vec2 FitTooltipInScreen(const Rect& tooltipButtonRect, const Canvas& parentCanvas) const;  // from the button, units
  void CloseTooltip() { Destroy(object); }
  static bool PressedSince(int64_t made);  // pointer let go or key pressed now; never in the frame `made`

  void OnCreate() override { made = Time::frame; }
  void OnUpdate() override;
  MEMBERS(TooltipPrefab, Component, tooltipTextMesh, tooltipArrow, tooltipWindow, CloseTooltip)

 private:
  int64_t made = 0;  // the frame
};

// Opens a tooltip beside itself.
class TooltipButton : public Component {
 public:
  std::string tooltipText;      // shown while the game is not translated; empty: there is no tooltip
  std::string localizationTag;  // shown otherwise
  std::vector<std::string> formatValues;

  void ShowTooltip() { InstantiateTooltip(); }
  void InstantiateTooltip();
  void OnStart() override;
  MEMBERS(TooltipButton, Component, tooltipText, localizationTag, formatValues, ShowTooltip)

 private:
  Ref<Canvas> parentCanvas;
  Ref<SceneObject> tooltip;  // while it is open, a press closes it and opens no other
};

// Shows the same toast each time it is pressed.
class ToastOnClick : public Component {
 public:
  std::string message;
  void Toast();
  MEMBERS(ToastOnClick, Component, message, Toast)
};
