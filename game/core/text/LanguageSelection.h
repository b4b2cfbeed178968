#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/core/text/LocalizationManager.h"

// One language of the language screen.
class LanguageButton : public Component {
 public:
  Ref<Text> txtLangaugeName;
  Ref<Image> imgSelected;

  void SetLanaguage(const LocalizedLanguage& lang, bool isActive);
  void OnLanagueButtonPressed();
  void OnEnable() override {
    LocalizationManager::OnLanguageChangedEvent.Add(this, &LanguageButton::OnLanguageChanged);
  }
  void OnDisable() override {
    LocalizationManager::OnLanguageChangedEvent.Remove(this, &LanguageButton::OnLanguageChanged);
  }
  MEMBERS(LanguageButton, Component, txtLangaugeName, imgSelected, OnLanagueButtonPressed)

 private:
  void OnLanguageChanged(const LocalizedLanguage& lang) {
    ShowActive(lang.languageCode == currentButtonLanaguage.languageCode);
  }
  void ShowActive(bool isActive);
  LocalizedLanguage currentButtonLanaguage;
  bool isActiveLangauge = false;
};

// The language screen: a button for every language of the game.
class LanguageSelection : public Component {
 public:
  Ref<SceneObject> languageButtonTemplate;
  Ref<Transform> languageListContent;

  void OnStart() override { PrepareLanguageSelectionScreen(); }
  void PrepareLanguageSelectionScreen();
  SceneObject* GetLanguageButton(const LocalizedLanguage& lang, bool isActive);
  void OnCloseButtonPressed() { object->SetActive(false); }
  MEMBERS(LanguageSelection, Component, languageButtonTemplate, languageListContent, OnCloseButtonPressed)
};
