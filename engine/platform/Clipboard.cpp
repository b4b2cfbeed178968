#include "engine/platform/Clipboard.h"

#include <SDL.h>

#include "engine/scene/App.h"

namespace engine {
namespace {

std::string privateText;

}  // namespace

void Clipboard::Copy(const std::string& text) {
  privateText = text;
  if (!App::headless) SDL_SetClipboardText(text.c_str());
}

std::string Clipboard::Text() {
  if (App::headless) return privateText;
  char* copied = SDL_GetClipboardText();
  const std::string text = copied ? copied : "";
  SDL_free(copied);
  return text;
}

}  // namespace engine
