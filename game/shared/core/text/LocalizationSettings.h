#pragma once
#include "game/Game.h"

// The tables of texts that a language has. LocalizationManager.cpp names the files of each.
enum class XMLDatabase { General, PlayerInfoStatic, Tutorial, Data, Quests, Notes, SpecialEvents };

// One language: its names, and the built-in text file of each table.
struct LocalizedLanguage {
  std::string languageName;         // in English, as devices report it
  std::string langaugeDisplayName;  // as its own speakers write it
  std::string languageCode;         // "EN": what is stored and compared
  bool isLanguageEnabled = true;
  std::string fontAsset;                       // a font of the theme; empty: the fonts of the styles
  bool disableBoldText = false;                // where bold letters are hard to read
  bool decimalComma = false;                   // 1.234,5 instead of 1,234.5
  std::string assetBundleName, fontAssetName;  // a bundle of its own, and the font in it
  std::string localizedTextFile, SMTextFile;   // both General; the first file wins
  std::string PISTextFile, TutTextFile, DataTextFile, QuestTextFile, NotesTextFile, SpecialEventsTextFile;

  OrderedMap<XMLDatabase, std::string> fromBundle;  // newer texts that replace the built-in files
  std::optional<std::string> Text(XMLDatabase db) const;
};
FIELDS(LocalizedLanguage, languageName, langaugeDisplayName, languageCode, isLanguageEnabled, fontAsset,
       disableBoldText, decimalComma, assetBundleName, fontAssetName, localizedTextFile, SMTextFile, PISTextFile,
       TutTextFile, DataTextFile, QuestTextFile, NotesTextFile, SpecialEventsTextFile)

// Which languages the game speaks: content resources/LocalizationSettings.json.
struct LocalizationSettings {
  bool useLocalization = true;
  bool useAssetBundles = false;  // newer settings and texts may come from the content bundles
  std::vector<LocalizedLanguage> localizedLanguages;
  int defaultLanguage = 0;  // among the supported ones
  bool localizeToSystemDetectedLanguage = false;
};
FIELDS(LocalizationSettings, useLocalization, useAssetBundles, localizedLanguages, defaultLanguage,
       localizeToSystemDetectedLanguage)
