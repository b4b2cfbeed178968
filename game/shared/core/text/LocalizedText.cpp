#include "game/shared/core/text/LocalizedText.h"

#include "engine/base/Format.h"

REGISTER(LocalizedText)
REGISTER(LocalizedTMPro)
REGISTER(LocalizedTextMesh)

void LocalizedText::SetWords(const std::string& text) {
  Text::SetWords(text);
  localization.OnTextChanged();
}

void LocalizedText::ShowAsIs(const std::string& text) {
  IgnoreManually();
  SetWords(text);
}

void LocalizedText::ShowTag(const std::string& tag, const std::string& fallback,
                            const std::vector<std::string>& values) {
  const std::string filled = FillPlaceholders(fallback, std::vector<FormatValue>(values.begin(), values.end()));
  if (!LocalizationManager::IsActive()) return ShowAsIs(filled);
  EnableManually();
  SetTxtTag(tag);
  SetFormatValues(values);
  Text::SetWords(filled);
  Localize();
}

void LocalizedText::OnCreate() {
  Text::OnCreate();
  localization.SetComponent(this);
}

void LocalizedText::OnEnable() {
  Text::OnEnable();
  localization.Init();
  LocalizationManager::OnLocalizationInitializedEvent.Add(this, &LocalizedText::OnLocalizationInitialized);
  LocalizationManager::OnLanguageChangedEvent.Add(this, &LocalizedText::OnLanguageChanged);
  if (localization.formatOnEnable) localization.GetFormatValue(words);
  localization.LocalizeContent();
  const std::vector<std::string>& values = localization.formattedValues;
  if (!LocalizationManager::IsActive())
    Text::SetWords(FillPlaceholders(words, std::vector<FormatValue>(values.begin(), values.end())));
}

void LocalizedText::OnDisable() {
  LocalizationManager::OnLocalizationInitializedEvent.Remove(this, &LocalizedText::OnLocalizationInitialized);
  LocalizationManager::OnLanguageChangedEvent.Remove(this, &LocalizedText::OnLanguageChanged);
  Text::OnDisable();
}

void LocalizedText::OnLocalizationInitialized(const LocalizedLanguage&, bool isLocalizationSupported) {
  if (isLocalizationSupported) localization.LocalizeContent();
}

void LocalizedText::Localize(XMLDatabase additionalDB) {
  std::vector<XMLDatabase>& known = localization.additionalDBs;
  if (additionalDB != XMLDatabase::General && !Contains(known, additionalDB)) known.push_back(additionalDB);
  Localize();
}

void LocalizedText::Localize(const std::vector<XMLDatabase>& dbs) {
  Localize();
  std::vector<XMLDatabase>& known = localization.additionalDBs;
  for (const XMLDatabase db : dbs)
    if (db != XMLDatabase::General && !Contains(known, db)) known.push_back(db);
}
