#pragma once
#include <functional>
#include <string>

#include "engine/base/Math.h"

namespace engine {

// Shows web pages. On a desktop they open in the player's browser, so margins and visibility have no effect, and the
// player leaves a page by returning to the game.
class WebView {
 public:
  // Called for the events of a page, each with a text. In a browser, only `started` and `error` are called.
  struct Callbacks {
    std::function<void(const std::string&)> script, error, httpError, loaded, started, hooked, cookies;
  };
  explicit WebView(Callbacks callbacks, bool closeButton = true)
      : callbacks(std::move(callbacks)), closeButton(closeButton) {}

  void Load(const std::string& address);
  void SetVisible(bool on) { visible = on; }
  bool Visible() const { return visible; }
  void SetMargins(glm::ivec4 pixels) { margins = pixels; }  // left, top, right, bottom
  glm::ivec4 Margins() const { return margins; }
  bool HasCloseButton() const { return closeButton; }
  static constexpr bool apart = true;  // pages open in a separate window

 private:
  Callbacks callbacks;
  bool closeButton, visible = false;
  glm::ivec4 margins{0};
};

}  // namespace engine
