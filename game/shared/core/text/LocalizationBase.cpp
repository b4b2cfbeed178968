#include "game/shared/core/text/LocalizationBase.h"

#include "engine/base/Format.h"
#include "game/shared/core/ThisRun.h"

namespace {

// Like LowerCase(), but also converts À to Þ. In UTF-8 these are C3 80 to C3 9E, except for C3 97, the × sign.
std::string LowerCaseLatin(std::string text) {
  text = LowerCase(std::move(text));
  for (size_t i = 1; i < text.size(); ++i) {
    const uint8_t letter = uint8_t(text[i]);
    if (text[i - 1] == '\xC3' && letter >= 0x80 && letter <= 0x9E && letter != 0x97) text[i] = char(letter + 0x20);
  }
  return text;
}

// Splits a text at each of the splitters, or at white space if there are none. Drops empty pieces.
std::vector<std::string> Split(const std::string& text, std::vector<std::string> splitters) {
  std::erase(splitters, "");
  if (splitters.empty()) splitters = {" ", "\t", "\n"};
  std::vector<std::string> pieces(1);
  for (size_t i = 0; i < text.size();) {
    const auto match = std::find_if(splitters.begin(), splitters.end(), [&](const std::string& splitter) {
      return text.compare(i, splitter.size(), splitter) == 0;
    });
    if (match == splitters.end())
      pieces.back() += text[i++];
    else {
      pieces.emplace_back();
      i += match->size();
    }
  }
  std::erase(pieces, "");
  return pieces;
}

}  // namespace

const Tag* LocalizationBase::FindTag(const std::string& name) const {
  for (const Tag& each : additionalTags)
    if (each.tag == name) return &each;
  return nullptr;
}

std::string LocalizationBase::GetDefaultText(const std::string& tag) const {
  const Tag* known = FindTag(tag);
  return known ? known->defaultText : GetTextValue();
}

std::vector<std::string> LocalizationBase::GetTags() const {
  std::vector<std::string> tags;
  if (!txtTag.empty()) tags.push_back(txtTag);
  tags.insert(tags.end(), randomTxtTags.begin(), randomTxtTags.end());
  for (const Tag& each : additionalTags) tags.push_back(each.tag);
  return tags;
}

std::string LocalizationBase::GetTextValue() const {
  if (const Text* text = dynamic_cast<Text*>(component.Get())) return text->Words();
  if (const Pressable* button = dynamic_cast<Pressable*>(component.Get())) return button->label;
  return "";
}

void LocalizationBase::SetTextValue(const std::string& value) {
  writing = true;
  if (Text* text = dynamic_cast<Text*>(component.Get())) text->SetWords(value);
  if (Pressable* button = dynamic_cast<Pressable*>(component.Get())) button->label = value;
  writing = false;
}

void LocalizationBase::Init() {
  if (std::exchange(initialized, true)) return;
  if (!FindTag(txtTag)) additionalTags.push_back({txtTag, GetTextValue()});
  SetupFormatSplitters();
}

// Removes the placeholders from the default texts. What is left of each splits a written text into its values.
void LocalizationBase::SetupFormatSplitters() {
  int budget = 10;  // placeholders that may be removed, for all tags together
  formatSplitters.clear();
  for (Tag& each : additionalTags) {
    std::string& text = each.defaultText;
    for (; budget && text.find_first_of("{}") != std::string::npos; --budget) {
      const size_t open = text.find('{'), close = text.find('}');
      if (open < close && close != std::string::npos) text.erase(open, close - open + 1);
    }
    formatSplitters.push_back(text);
  }
}

// Whether code has written a text that belongs to no tag, so that it is left alone until a tag is set again. This only
// works while the text is visible and has no format values.
bool LocalizationBase::CheckSkipTranslation(const std::string& text, bool foundTag) const {
  return !foundTag && component && component->object->Active() && !lastText.empty() && text != lastText &&
         formattedValues.empty();
}

// The tag whose default text is part of this one. Any other text keeps its tag, unless its translation is skipped.
std::string LocalizationBase::TagOf(const std::string& text) const {
  const std::string lowerCase = LowerCaseLatin(text);
  const auto found = std::find_if(additionalTags.begin(), additionalTags.end(), [&](const Tag& each) {
    return lowerCase.find(LowerCaseLatin(each.defaultText)) != std::string::npos;
  });
  const bool foundTag = found != additionalTags.end();
  if (CheckSkipTranslation(text, foundTag)) return SKIP_TRANSLATION;
  return foundTag ? found->tag : txtTag;
}

// Finds and stores the tag of a text, and the values of its placeholders.
void LocalizationBase::GetFormatValue(const std::string& text) {
  if (!TagSetManually) txtTag = TagOf(text);
  if (formattedValues.empty() || formatValuesSetManually) return;
  const std::vector<std::string> pieces = Split(text, formatSplitters);
  for (size_t i = 0; i < std::min(pieces.size(), formattedValues.size()); ++i) formattedValues[i] = Trimmed(pieces[i]);
}

void LocalizationBase::OnTextChanged() {
  if (writing || GetTextValue() == lastText) return;
  const bool translatedBefore = !lastText.empty();
  if ((translatedBefore || alwaysLocalizeOnSet) && LocalizationManager::IsActive()) Localize();
}

// Returns true if translation is off, or if this is the version text, which is written here.
bool LocalizationBase::LocalizationBlocked() {
  if (!LocalizationActive()) return true;
  if (!isVersionText) return false;
  SetTextValue(LocalizationManager::Instance()->GetTextWithTag(txtTag) + ThisRun().CurrentVersion);
  return true;
}

void LocalizationBase::LocalizeContent() {
  if (component && LocalizationManager::Instance()->HasLanguageChanged() && !LocalizationBlocked()) DoLocalize();
}

void LocalizationBase::Localize() {
  if (!component || LocalizationBlocked()) return;
  GetFormatValue(GetTextValue());
  DoLocalize();
}

// Shows the translation of the current tag.
void LocalizationBase::DoLocalize() {
  if (txtTag != SKIP_TRANSLATION) SetTextWithTag(randomTxtTags.empty() ? txtTag : Random::OneOf(randomTxtTags));
  lastText = GetTextValue();
}

void LocalizationBase::SetTextWithTag(const std::string& tag) {
  if (tag.empty()) return;  // code may set one later
  std::optional<std::string> text = LocalizationManager::Instance()->GetTextWithTag(tag, additionalDBs);
  if (!text) return LogWarning("Localization - Key {} is null - {}", tag, component->object->name);
  *text += punctuation;
  if (forceUppercase || forceLowercase) *text = forceUppercase ? UpperCase(*text) : LowerCaseLatin(*text);
  if (!formattedValues.empty())
    *text = FillPlaceholders(*text, std::vector<FormatValue>(formattedValues.begin(), formattedValues.end()));
  SetTextValue(*text);
}
