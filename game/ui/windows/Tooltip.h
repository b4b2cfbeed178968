#pragma once
#include "engine/interface/Canvas.h"
#include "game/core/text/LocalizedText.h"

// A short explanation beside what was pressed, inside the screen. The next time the pointer is let go, or a key
// pressed, it closes.
class TooltipPrefab : public Component {
 public:
  Ref<LocalizedText> tooltipTextMesh;
  Ref<Transform> tooltipWindow;  // hangs from its upper left corner
  Ref<Transform> tooltipArrow;   // drawn for a window at the upper right of what was pressed; else mirrored

  void SetTooltip(const std::string& tooltipText, const std::string& localizationTag, const Rect& tooltipButtonRect,
                  const Canvas& parentCanvas, const std::vector<std::string>& formatValues);
  vec2 FitTooltipInScreen(const Rect& tooltipButtonRect, const Canvas& parentCanvas) const;  // from the button, units
  void CloseTooltip() { Destroy(object); }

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

// A tooltip that stays with its target until it is cleaned up.
class Tooltip_ObjectSnap : public Component {
 public:
  Ref<Transform> targetRect;
  bool EnableScrollSnap = true;  // cleaning up destroys it; else it is kept for another time

  void TrackObject(Transform* target);
  void CleanUp();
  void OnLateUpdate() override { Follow(); }
  MEMBERS(Tooltip_ObjectSnap, Component, targetRect, EnableScrollSnap, CleanUp)

 private:
  void Follow();
};

// What is needed to make a Tooltip_ObjectSnap.
class TooltipSpawner : public Component {
 public:
  Ref<Tooltip_ObjectSnap> tooltipPrefab, spawnedTooltip;
  Ref<Transform> targetRect;
  Ref<Canvas> tooltipCanvas;
  Ref<SceneObject> parentObject;
  MEMBERS(TooltipSpawner, Component, tooltipPrefab, targetRect, tooltipCanvas, parentObject)
};

// Shows the same toast each time it is pressed.
class ToastOnClick : public Component {
 public:
  std::string message;
  void Toast();
  MEMBERS(ToastOnClick, Component, message, Toast)
};
