#include "game/shared/core/text/HindiCorrector.h"

#include "engine/base/Format.h"
#include "engine/interface/Text.h"

REGISTER(TextWrapper)

namespace {

// Replaced in this order. The characters on the right only exist in fonts without shaping.
constexpr std::pair<std::string_view, std::string_view> conjuncts[] = {
    {"\u0915\u094D\u0930", "\uF3D1"}, {"\u091F\u094D\u091F", "\uF5A2\uF61F"}, {"\u0930\u0947", "\u0930\uF008"}};

}  // namespace

std::string HindiCorrector::Correct(std::string text) {
  for (const auto& [source, dest] : conjuncts)
    for (size_t offset = 0; (offset = text.find(source, offset)) != std::string::npos; offset += dest.size())
      text.replace(offset, source.size(), dest);

  // The vowel sign I goes before its consonant.
  constexpr std::string_view signI = "\u093F";
  size_t previous = std::string::npos;  // the previous letter, in the same word
  for (size_t offset = 0; offset < text.size();) {
    size_t next = offset;
    NextCode(text, next);
    const std::string letter = text.substr(offset, next - offset);
    if (letter == signI && previous != std::string::npos) {
      std::rotate(text.data() + previous, text.data() + offset, text.data() + next);  // swaps the two letters
      previous += letter.size();
    } else
      previous = letter == " " ? std::string::npos : offset;
    offset = next;
  }
  return text;
}

void TextWrapper::OnStart() {
  if (Text* shown = Get<Text>()) shown->SetWords(HindiCorrector::Correct(text));
}
