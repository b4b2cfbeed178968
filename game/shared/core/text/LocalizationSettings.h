#pragma once
#include "game/Game.h"

// The text tables of a language. LocalizationManager.cpp lists their files.
enum class XMLDatabase { General, PlayerInfoStatic, Tutorial, Data, Quests, Notes, SpecialEvents };

// One language: its names, and the built-in text file of each table.
struct LocalizedLanguage {
  std::string languageName;         // in English, as devices report it
  std::string langaugeDisplayName;  // in the language itself
  std::string languageCode;         // such as "EN"; stored and compared
  bool isLanguageEnabled = true;
  std::string fontAsset;                      // a font of the theme; if empty, texts use the fonts of their styles
  bool disableBoldText = false;               // where bold letters are hard to read
  bool decimalComma = false;                  // 1.234,5 instead of 1,234.5
  std::string assetBundleName;                // the language's own bundle
  std::string fontAssetName;                  // the font in that bundle
  std::string localizedTextFile, SMTextFile;  // both for General; the first file takes precedence
  std::string PISTextFile, TutTextFile, DataTextFile, QuestTextFile, NotesTextFile, SpecialEventsTextFile;

  OrderedMap<XMLDatabase, std::string> fromBundle;  // newer texts that replace the built-in files
  std::optional<std::string> Text(XMLDatabase db) const;
};
FIELDS(LocalizedLanguage, languageName, langaugeDisplayName, languageCode, isLanguageEnabled, fontAsset,
       disableBoldText, decimalComma, assetBundleName, fontAssetName, localizedTextFile, SMTextFile, PISTextFile,
       TutTextFile, DataTextFile, QuestTextFile, NotesTextFile, SpecialEventsTextFile)

// The languages of the game, from content/resources/LocalizationSettings.json.
struct LocalizationSettings {
  bool useLocalization = true;
  bool useAssetBundles = false;  // newer settings and texts may come from the content bundles
  std::vector<LocalizedLanguage> localizedLanguages;
  int defaultLanguage = 0;  // index among the supported ones
  bool localizeToSystemDetectedLanguage = false;
};
FIELDS(LocalizationSettings, useLocalization, useAssetBundles, localizedLanguages, defaultLanguage,
       localizeToSystemDetectedLanguage)
