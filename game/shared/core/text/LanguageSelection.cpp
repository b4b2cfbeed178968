#include "game/shared/core/text/LanguageSelection.h"

REGISTER(LanguageButton)
REGISTER(LanguageSelection)

void LanguageSelection::PrepareLanguageSelectionScreen() {
  LocalizationManager* manager = LocalizationManager::Instance();
  const LocalizedLanguage* current = manager->GetCurrentLanguage();
  if (!current) return;
  for (const LocalizedLanguage& lang : manager->Languages())
    GetLanguageButton(lang, lang.languageCode == current->languageCode);
}

SceneObject* LanguageSelection::GetLanguageButton(const LocalizedLanguage& lang, bool isActive) {
  SceneObject* button = Copy(languageButtonTemplate.Get(), languageListContent->object);
  button->name = lang.languageName;
  button->Get<LanguageButton>()->SetLanaguage(lang, isActive);
  button->SetActive(true);
  return button;
}

void LanguageButton::SetLanaguage(const LocalizedLanguage& lang, bool isActive) {
  currentButtonLanaguage = lang;
  Get<Button>()->label = lang.langaugeDisplayName;
  Get<Button>()->chosen = isActive;
}

void LanguageButton::OnLanagueButtonPressed() {
  if (!Get<Button>()->chosen) LocalizationManager::Instance()->SetLocalizedLanguage(currentButtonLanaguage);
}
