#include "game/shared/core/text/HindiCorrector.h"

#include "engine/interface/Atlas.h"
#include "engine/interface/Text.h"

REGISTER(TextWrapper)

namespace {

// Replaced in this order. The signs on the right exist only in the font.
constexpr std::pair<std::string_view, std::string_view> joined[] = {
    {"\u0915\u094D\u0930", "\uF3D1"}, {"\u091F\u094D\u091F", "\uF5A2\uF61F"}, {"\u0930\u0947", "\u0930\uF008"}};

}  // namespace

std::string HindiCorrector::Correct(std::string text) {
  for (const auto& [source, dest] : joined)
    for (size_t at = 0; (at = text.find(source, at)) != std::string::npos; at += dest.size())
      text.replace(at, source.size(), dest);

  // The vowel sign I stands before its consonant.
  constexpr std::string_view signI = "\u093F";
  size_t before = std::string::npos;  // the letter before, in the same word
  for (size_t at = 0; at < text.size();) {
    size_t next = at;
    NextCode(text, next);
    const std::string letter = text.substr(at, next - at);
    if (letter == signI && before != std::string::npos) {
      text.replace(before, next - before, letter + text.substr(before, at - before));
      before += letter.size();
    } else
      before = letter == " " ? std::string::npos : at;
    at = next;
  }
  return text;
}

void TextWrapper::OnStart() {
  if (Text* shown = Get<Text>()) shown->SetWords(HindiCorrector::Correct(text));
}
