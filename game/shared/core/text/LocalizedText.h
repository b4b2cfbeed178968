#pragma once
#include "game/shared/core/text/LocalizationBase.h"

// A text that is translated by its tag, which content or code sets.
class LocalizedText : public Text {
 public:
  LocalizationBase localization;

  void SetWords(const std::string& text) override;
  void ShowAsIs(const std::string& text);  // shows a text that is not translated
  // Shows the text of a tag with these values, always in the current language; `fallback` if there is no translation.
  void ShowTag(const std::string& tag, const std::string& fallback, const std::vector<std::string>& values = {});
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
  void Localize(XMLDatabase additionalDB);             // also searches this table, from now on
  void Localize(const std::vector<XMLDatabase>& dbs);  // searches these tables, too, from the next call on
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

// The same, for texts with formatting tags and sprites.
class LocalizedTMPro : public LocalizedText {
 public:
  MEMBERS(LocalizedTMPro, LocalizedText)
};

// For texts in the scene itself, on a canvas of their own.
class LocalizedTextMesh : public LocalizedText {
 public:
  MEMBERS(LocalizedTextMesh, LocalizedText)
};
