#pragma once
#include "engine/interface/Button.h"
#include "game/shared/core/text/LocalizationManager.h"

// A button on the language screen, for one language.
class LanguageButton : public Component {
 public:
  void SetLanaguage(const LocalizedLanguage& lang, bool isActive);
  void OnLanagueButtonPressed();
  void OnEnable() override {
    LocalizationManager::OnLanguageChangedEvent.Add(this, &LanguageButton::OnLanguageChanged);
  }
  void OnDisable() override {
    LocalizationManager::OnLanguageChangedEvent.Remove(this, &LanguageButton::OnLanguageChanged);
  }
  MEMBERS(LanguageButton, Component, OnLanagueButtonPressed)

 private:
  void OnLanguageChanged(const LocalizedLanguage& lang) {
    Get<Button>()->chosen = lang.languageCode == currentButtonLanaguage.languageCode;
  }
  LocalizedLanguage currentButtonLanaguage;
};

// The language screen: a button for every language of the game.
class LanguageSelection : public Component {
 public:
  Ref<SceneObject> languageButtonTemplate;
  Ref<Transform> languageListContent;

  void OnStart() override { PrepareLanguageSelectionScreen(); }
  void PrepareLanguageSelectionScreen();
  SceneObject* GetLanguageButton(const LocalizedLanguage& lang, bool isActive);  // creates the button
  void OnCloseButtonPressed() { object->SetActive(false); }
  MEMBERS(LanguageSelection, Component, languageButtonTemplate, languageListContent, OnCloseButtonPressed)
};
