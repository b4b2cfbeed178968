#pragma once
#include "engine/base/ObjectGraph.h"
#include "game/driving/player/legacy/LegacyPlayerData.h"

// Maps the type names of older versions to today's names, by the setting save.formerTypes.
struct LegacyTypeNameBinder : ObjectGraph::Binder {
  std::string BindToType(const std::string& assemblyName, const std::string& typeName) const override;
};

// Reads the single save file of older versions, in any of its three formats.
class Serializer {
 public:
  static std::string GetSaveFilePath();         // the encrypted object graph
  static std::string GetUnEncryptedFilePath();  // the unencrypted one
  static std::string GetModifiedFilePath();     // the encrypted JSON file

  static bool SaveFileExists();
  // Reads the JSON file. If there is none or it is damaged, reads an object graph instead. If that fails, too, logs the
  // reason and returns nothing.
  static std::optional<LegacyPlayerData> Load();
  static LegacyPlayerData LoadPlayerDataUsingJson(const std::string& json);
  static void AddToSupportMail();  // attaches save files that couldn't be migrated
  static void DeleteSaveFile();    // call once the data is saved elsewhere; files of the card game are kept
};
