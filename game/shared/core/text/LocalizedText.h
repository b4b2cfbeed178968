#pragma once
#include "game/shared/core/text/LocalizationBase.h"

// A text that content or code gives a tag, and that shows it in the player's language.
class LocalizedText : public Text {
 public:
  LocalizationBase localization;

  void SetWords(const std::string& text) override;
  void ShowAsIs(const std::string& text);  // final words, whatever the language
  // The words of a tag, which follow the language, with values in their places. `otherwise`: without a translation.
  void ShowTag(const std::string& tag, const std::string& otherwise, const std::vector<std::string>& values = {});
  void SetTxtTag(const std::string& tag, bool flagManual = true) { localization.SetTxtTag(tag, flagManual); }
  void SetFormatValues(const std::vector<std::string>& values) { localization.SetFormatValues(values); }
  void EnableManually() {
    localization.LocalizationEnabled = true;
    localization.LocalizationIgnored = false;
  }
  void IgnoreManually() {
    localization.LocalizationEnabled = false;
    localization.LocalizationIgnored = true;
  }
  void Localize() { localization.Localize(); }
  void Localize(XMLDatabase additionalDB);
  void Localize(const std::vector<XMLDatabase>& dbs);  // used from the next call on
  std::vector<std::string> GetTags() const { return localization.GetTags(); }
  std::string GetDefaultText(const std::string& tag) const { return localization.GetDefaultText(tag); }

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(LocalizedText, Text, localization)

 private:
  void OnLocalizationInitialized(const LocalizedLanguage& lang, bool isLocalizationSupported);
  void OnLanguageChanged() { localization.LocalizeContent(); }
};

// The same with styles and signs inside the text.
class LocalizedTMPro : public LocalizedText {
 public:
  MEMBERS(LocalizedTMPro, LocalizedText)
};

// The same in the scene, on a canvas that stands there.
class LocalizedTextMesh : public LocalizedText {
 public:
  MEMBERS(LocalizedTextMesh, LocalizedText)
};
