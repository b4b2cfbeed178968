#pragma once
#include "engine/base/ObjectGraph.h"
#include "game/driving/player/legacy/LegacyPlayerData.h"

// What the types of older versions are called today: the setting save.formerTypes.
struct LegacyTypeNameBinder : ObjectGraph::Binder {
  std::string BindToType(const std::string& assemblyName, const std::string& typeName) const override;
};

// The one file in which older versions kept all that a player has. It has had three forms: enciphered JSON, and an
// object graph with and without a cipher.
class Serializer {
 public:
  static std::string GetSaveFilePath();
  static std::string GetUnEncryptedFilePath();
  static std::string GetModifiedFilePath();  // of the JSON

  static bool SaveFileExists();
  // The newest form that is there; none, with the reason in the log, when it cannot be read. Throws for faulty JSON.
  static std::optional<LegacyPlayerData> Load();
  static LegacyPlayerData LoadPlayerDataUsingJson(const std::string& json);
  static void AddToSupportMail();  // an old record that could not be taken over
  static void DeleteSaveFile();    // once its content is safe elsewhere; a file with another kind of record stays
};
