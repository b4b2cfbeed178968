#pragma once
#include "engine/interface/Canvas.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/core/text/LocalizedText.h"

enum class StandardMenuPage : int;

// The box in which a guide speaks. Other windows do not wait for it, and it never covers what the guide has lit.
class MenuTutorialMessage : public QvWindow {
 public:
  Ref<Canvas> canvas;
  Ref<LocalizedText> messageText;
  vec2 defaultLocalPosition{0};

  static MenuTutorialMessage* OfMenu();  // none while no menu is open

  // `message` is a tag of the guides' texts while the game is translated.
  void Show(const std::string& message, std::optional<vec2> overridePosition = {}, bool overrideCanvasSorting = false);
  bool Rests() const;  // while the player looks at another page, and nothing is lit there

  void OnEnable() override;
  void OnUpdate() override {}  // the back key does not close it
  void OnLateUpdate() override;
  MEMBERS(MenuTutorialMessage, QvWindow, canvas, messageText, defaultLocalPosition)

 private:
  std::optional<vec2> wanted;  // where the guide has put it
  StandardMenuPage page{};     // on which it speaks
};
