#pragma once
#include "engine/interface/Canvas.h"
#include "game/shared/core/text/LocalizedText.h"

// A short explanation next to the button that was pressed. It stays within the screen, and closes the next time the
// pointer is released, the mouse wheel is turned or a menu key is pressed, such as Return or an arrow.
class TooltipPrefab : public Component {
 public:
  Ref<LocalizedText> tooltipTextMesh;
  Ref<Transform> tooltipWindow;  // positioned by its upper left corner
  Ref<Transform> tooltipArrow;   // drawn for a window to the upper right of the button; mirrored otherwise

  static inline Ref<SceneObject> OfMenu;  // the template, set by the open menu

  void SetTooltip(const std::string& tooltipText, const std::string& localizationTag, const Rect& tooltipButtonRect,
                  const Canvas& parentCanvas, const std::vector<std::string>& formatValues);
  // Returns the offset of the tooltip from the button, in units.
  vec2 FitTooltipInScreen(const Rect& tooltipButtonRect, const Canvas& parentCanvas) const;
  void CloseTooltip() { Destroy(object); }
  // Returns whether the player has released the pointer, turned the mouse wheel or pressed a menu key in this frame.
  // The frame in which the tooltip was created doesn't count.
  static bool PressedSince(int64_t creationFrame);

  void OnCreate() override { creationFrame = Time::frame; }
  void OnUpdate() override;
  MEMBERS(TooltipPrefab, Component, tooltipTextMesh, tooltipArrow, tooltipWindow, CloseTooltip)

 private:
  int64_t creationFrame = 0;
};

// A window with details about what was pressed. It moves from there to the canvas, because the list or page around it
// would clip it, and stays within the screen. It closes like a tooltip, or with its opener.
class Bubble : public Component {
 public:
  void Close() { Destroy(object); }
  void OnCreate() override { creationFrame = Time::frame; }
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(Bubble, Component)

 private:
  Ref<SceneObject> opener;
  int64_t creationFrame = 0;
};

// Opens a tooltip beside itself.
class TooltipButton : public Component {
 public:
  std::string tooltipText;      // shown if the game isn't translated; empty = no tooltip
  std::string localizationTag;  // shown if it is
  std::vector<std::string> formatValues;

  void ShowTooltip() { InstantiateTooltip(); }
  void InstantiateTooltip();
  void OnStart() override;
  MEMBERS(TooltipButton, Component, tooltipText, localizationTag, formatValues, ShowTooltip)

 private:
  Ref<Canvas> parentCanvas;
  Ref<SceneObject> tooltip;  // while it is open, a press only closes it
};

// Shows the same toast each time it is pressed.
class ToastOnClick : public Component {
 public:
  std::string message;
  void Toast();
  MEMBERS(ToastOnClick, Component, message, Toast)
};
