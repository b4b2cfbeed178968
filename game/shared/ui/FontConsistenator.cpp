#include "game/shared/ui/FontConsistenator.h"

#include "engine/assets/Content.h"

REGISTER(FontStyleApplier)

const FontConsistenator* FontConsistenator::Load() {
  static const std::optional<FontConsistenator> table = [] {
    std::optional<FontConsistenator> loaded;
    if (const auto text = Content::Read("resources/FontConsistenator.json"))
      FromText(*text, "FontConsistenator", loaded.emplace());
    return loaded;
  }();
  return table ? &*table : nullptr;
}

bool FontConsistenator::Available() { return Load(); }

const FontConsistenator& FontConsistenator::Instance() {
  if (const FontConsistenator* table = Load()) return *table;
  // The menu in this message doesn't exist here. The styles are in content/resources/FontConsistenator.json.
  throw std::runtime_error(
      "FontConsistenator asset not found at Resources/FontConsistenator. Use Tools > Font Consistenator > Create or "
      "Select Settings.");
}

const FontStyleEntry* FontConsistenator::GetStyle(const std::string& styleName) const {
  if (styleName.empty()) return nullptr;
  const auto found =
      std::find_if(styles.begin(), styles.end(), [&](const FontStyleEntry& entry) { return entry.name == styleName; });
  return found == styles.end() ? nullptr : &*found;
}

std::vector<std::string> FontConsistenator::GetStyleNames() const {
  std::vector<std::string> names;
  for (const FontStyleEntry& entry : styles) names.push_back(entry.name);
  return names;
}

void FontConsistenator::Apply(Text& text, const std::string& styleName) const {
  const FontStyleEntry* entry = GetStyle(styleName);
  const std::string& style = entry && !entry->style.empty() ? entry->style : fallbackStyle;
  if (!style.empty()) text.style = style;
  if (!entry) return;

  // Plain texts have whole font sizes, with halves rounded to even.
  const auto sized = [&](float size) { return text.rich ? size : std::nearbyint(size); };
  if (entry->overrideColor) text.colour = entry->color;
  if (entry->overrideFontSize) {
    text.fontSize = sized(entry->fontSize);
    text.smallest = 0;
  }
  if (!entry->overrideAutoSizeRange) return;
  text.fontSize = sized(entry->maxFontSize);
  text.smallest = sized(entry->minFontSize);
}

void FontStyleApplier::SetStyle(const std::string& name) {
  styleName = name;
  ApplyStyle();
}

void FontStyleApplier::ApplyStyle() {
  if (ignore || !FontConsistenator::Available()) return;
  if (Text* text = Get<Text>()) FontConsistenator::Instance().Apply(*text, styleName);
}
