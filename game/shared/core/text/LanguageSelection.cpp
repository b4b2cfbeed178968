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
  SceneObject* made = Copy(languageButtonTemplate.Get(), languageListContent->object);
  made->name = lang.languageName;
  made->Get<LanguageButton>()->SetLanaguage(lang, isActive);
  made->SetActive(true);
  return made;
}

void LanguageButton::SetLanaguage(const LocalizedLanguage& lang, bool isActive) {
  currentButtonLanaguage = lang;
  Get<Button>()->label = lang.langaugeDisplayName;
  Get<Button>()->chosen = isActive;
}

void LanguageButton::OnLanagueButtonPressed() {
  if (!Get<Button>()->chosen) LocalizationManager::Instance()->SetLocalizedLanguage(currentButtonLanaguage);
}
