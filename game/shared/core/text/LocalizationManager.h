#pragma once
#include <unordered_map>

#include "game/shared/core/Singleton.h"
#include "game/shared/core/text/LocalizationSettings.h"

// Knows the languages of the game and the texts of the current one, by tag.
class LocalizationManager : public Singleton<LocalizationManager> {
 public:
  static constexpr const char *LANG_PREF_KEY = "currentLanguage", *DEFAULT_PREF_VALUE = "EN";
  static inline Event<const LocalizedLanguage&, bool> OnLocalizationInitializedEvent;  // and whether any is supported
  static inline Event<const LocalizedLanguage&> OnLanguageChangedEvent;

  static bool IsActive();
  const LocalizedLanguage& CurrentLanguage() const { return currentLanaguage; }
  const LocalizedLanguage* GetCurrentLanguage();  // none when no language is supported
  const std::vector<LocalizedLanguage>& Languages() const { return allLocalizedLanaguages; }
  void SetLocalizedLanguage(const LocalizedLanguage& lang);  // the player's choice
  Routine RequestLanguageBundle(LocalizedLanguage lang);  // the same, once its own bundle has been loaded with its font
  bool HasLanguageChanged() const { return hasLanguageChanged; }  // false: texts stay as they were written

  std::string GetTextWithTag(const std::string& key, XMLDatabase db = XMLDatabase::General);
  // The first table that has it, General at last; none when it is in no table.
  std::optional<std::string> GetTextWithTag(const std::string& key, const std::vector<XMLDatabase>& dbs);
  std::optional<std::string> GetTextWithTag(const std::string& key, const std::string& langCode, XMLDatabase db);

  // The text of a tag, or the English one given when no table has it. English words, too, are changed in the tables of
  // content/resources/Localization, and those of the card game in tools/cards/data.
  static std::string Translate(const std::string& tag, std::string english, XMLDatabase db = XMLDatabase::General);

  void SubscribeToOnAssetBundlesLoaded();
  void InitializeFromBundles();
  void OnCreate() override;
  void OnDisable() override;
  MEMBERS(LocalizationManager, Component)

 private:
  using Tags = std::unordered_map<std::string, std::string>;
  static Tags PopulateTagDictionary(const std::optional<std::string>& xml);
  void ReadSettings(const std::optional<std::string>& json);
  void FindSupported();
  void InitLocalizedContent();  // texts and letters of the current language
  void SetLocalizedLanguageOnAutoDetect(const LocalizedLanguage& lang);
  void AssignTextFilesFromBundle();

  std::optional<LocalizationSettings> localizationSettings;
  LocalizedLanguage currentLanaguage;
  std::vector<LocalizedLanguage> allLocalizedLanaguages;
  std::map<XMLDatabase, Tags> localizedTags;
  bool hasInitialized = false, isLocalizationSupported = false, hasLanguageChanged = false,
       hasSubscribedToAssetBundles = false;
  // The last table that was asked for in another language
  Tags tempLocalizedTags;
  std::string tempLocalizedLangCode;
  XMLDatabase tempLocalizedDB = XMLDatabase::General;
};
