#pragma once
#include <unordered_map>

#include "game/shared/core/Singleton.h"
#include "game/shared/core/text/LocalizationSettings.h"

// Keeps the game's languages, and the texts of the current language. Code and content look up a text by its tag.
class LocalizationManager : public Singleton<LocalizationManager> {
 public:
  static constexpr const char *LANG_PREF_KEY = "currentLanguage", *DEFAULT_PREF_VALUE = "EN";
  // Passes the current language, and whether any language is supported at all.
  static inline Event<const LocalizedLanguage&, bool> OnLocalizationInitializedEvent;
  static inline Event<const LocalizedLanguage&> OnLanguageChangedEvent;

  static bool IsActive();
  const LocalizedLanguage& CurrentLanguage() const { return currentLanaguage; }
  const LocalizedLanguage* GetCurrentLanguage();  // null if no language is supported
  const std::vector<LocalizedLanguage>& Languages() const { return allLocalizedLanaguages; }
  void SetLocalizedLanguage(const LocalizedLanguage& lang);       // chosen by the player
  Routine RequestLanguageBundle(LocalizedLanguage lang);          // loads the language's own bundle and font first
  bool HasLanguageChanged() const { return hasLanguageChanged; }  // false until a language has been set

  std::string GetTextWithTag(const std::string& key, XMLDatabase db = XMLDatabase::General);
  // Searches the given tables in order, then General. Empty if none of them has the tag.
  std::optional<std::string> GetTextWithTag(const std::string& key, const std::vector<XMLDatabase>& dbs);
  std::optional<std::string> GetTextWithTag(const std::string& key, const std::string& langCode, XMLDatabase db);

  // The text of a tag, or `english` if the table doesn't have it. To change an English text, edit the tables, too:
  // those in content/resources/Localization, or in tools/cards/data for the card game.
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
  void InitLocalizedContent();  // applies the texts, font and number format of the current language
  const LocalizedLanguage& InitialLanguage() const;
  void SetLocalizedLanguageOnAutoDetect(const LocalizedLanguage& lang);
  void AssignTextFilesFromBundle();

  std::optional<LocalizationSettings> localizationSettings;
  LocalizedLanguage currentLanaguage;
  std::vector<LocalizedLanguage> allLocalizedLanaguages;
  std::map<XMLDatabase, Tags> localizedTags;
  bool hasInitialized = false, isLocalizationSupported = false, hasLanguageChanged = false,
       hasSubscribedToAssetBundles = false;
  // The table that was last loaded for another language
  Tags tempLocalizedTags;
  std::string tempLocalizedLangCode;
  XMLDatabase tempLocalizedDB = XMLDatabase::General;
};
