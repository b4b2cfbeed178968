#pragma once
#include "engine/interface/Canvas.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/core/text/LocalizedText.h"

enum class StandardMenuPage : int;

// The speech bubble of a guide. Moves out of the way of what the guide highlights. Other windows don't wait for it.
class MenuTutorialMessage : public QvWindow {
 public:
  Ref<Canvas> canvas;
  Ref<LocalizedText> messageText;
  vec2 defaultLocalPosition{0};

  static MenuTutorialMessage* OfMenu();  // null if no menu is open

  // `message` is the tag of a text if the game is localised, and otherwise the text itself.
  void Show(const std::string& message, std::optional<vec2> overridePosition = {}, bool overrideCanvasSorting = false);
  // Whether neither the bubble nor a highlight is visible, because it is closed or the player is on another page.
  bool IsHidden() const;

  void OnEnable() override;
  void OnUpdate() override {}  // the back key does not close it
  void OnLateUpdate() override;
  MEMBERS(MenuTutorialMessage, QvWindow, canvas, messageText, defaultLocalPosition)

 private:
  std::optional<vec2> requestedPosition;  // position set by the guide
  StandardMenuPage page{};                // the page that it belongs to
};
