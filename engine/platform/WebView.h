#pragma once
#include <functional>
#include <string>

#include "engine/base/Math.h"

namespace engine {

// Shows web pages over the game. Where the system has no such view, the player's browser opens beside the game: margins
// and visibility have no effect then, and the player leaves a page by coming back to the game.
class WebView {
 public:
  // What a page answers, each with a text, from any thread.
  struct Heard {
    std::function<void(const std::string&)> script, error, httpError, loaded, started, hooked, cookies;
  };
  explicit WebView(Heard heard, bool closeButton = true) : heard(std::move(heard)), closeButton(closeButton) {}

  void Load(const std::string& address);
  void SetVisible(bool on) { visible = on; }
  bool Visible() const { return visible; }
  void SetMargins(glm::ivec4 pixels) { margins = pixels; }  // left, top, right, bottom
  glm::ivec4 Margins() const { return margins; }
  bool HasCloseButton() const { return closeButton; }
  static constexpr bool apart = true;  // pages lie in a window of their own

 private:
  Heard heard;
  bool closeButton, visible = false;
  glm::ivec4 margins{0};
};

}  // namespace engine
