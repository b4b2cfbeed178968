#include "game/shared/core/text/HindiCorrector.h"

#include "engine/interface/Atlas.h"
#include "engine/interface/Text.h"

REGISTER(TextWrapper)

namespace {

// Replaced in this order. The characters on the right only exist in fonts without shaping.
constexpr std::pair<std::string_view, std::string_view> conjuncts[] = {
    {"\u0915\u094D\u0930", "\uF3D1"}, {"\u091F\u094D\u091F", "\uF5A2\uF61F"}, {"\u0930\u0947", "\u0930\uF008"}};

}  // namespace

std::string HindiCorrector::Correct(std::string text) {
  for (const auto& [source, dest] : conjuncts)
    for (size_t at = 0; (at = text.find(source, at)) != std::string::npos; at += dest.size())
      text.replace(at, source.size(), dest);

  // The vowel sign I goes before its consonant.
  constexpr std::string_view signI = "\u093F";
  size_t previous = std::string::npos;  // the previous letter, in the same word
  for (size_t at = 0; at < text.size();) {
    size_t next = at;
    NextCode(text, next);
    const std::string letter = text.substr(at, next - at);
    if (letter == signI && previous != std::string::npos) {
      text.replace(previous, next - previous, letter + text.substr(previous, at - previous));
      previous += letter.size();
    } else
      previous = letter == " " ? std::string::npos : at;
    at = next;
  }
  return text;
}

void TextWrapper::OnStart() {
  if (Text* shown = Get<Text>()) shown->SetWords(HindiCorrector::Correct(text));
}
