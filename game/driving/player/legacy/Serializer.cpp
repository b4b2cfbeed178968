#include "game/driving/player/legacy/Serializer.h"

#include "engine/base/File.h"
#include "engine/base/Format.h"
#include "engine/platform/Files.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/save/SaveGrabber.h"
#include "game/shared/save/files/Crypto.h"
#include "game/shared/save/files/FileLoad.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/save/files/Legacy.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "services/Settings.h"

using StandardModules::Utils::QvFiles::FileSerializer;
using StandardModules::Utils::QvFiles::Legacy;

namespace {

bool Exists(const std::string& path) {
  std::error_code ignored;
  return std::filesystem::exists(path, ignored);
}

// A faulty build added all zones again, once or several times.
void TrimZonesForBadBuild(std::vector<ZoneProgressData>& zones) {
  constexpr size_t zoneCount = 6;  // at that time; independent of today's number
  if (zones.size() > zoneCount && zones.size() % zoneCount == 0) zones.erase(zones.begin(), zones.end() - zoneCount);
}

std::optional<std::string> ReadJsonFile() {
  const std::string path = Serializer::GetModifiedFilePath();
  return Exists(path) ? FileLoad::LoadEncrypted(Constants::FileType::Save, path) : std::nullopt;
}

// Returns the type of the object graph in this text, or an empty string if it isn't one.
std::string GraphType(const std::string& text) {
  try {
    return ObjectGraph::Read(text, LegacyTypeNameBinder()).type;
  } catch (const std::exception&) {
    return "";
  }
}

// Whether there is an encrypted object graph of the driving game. The card game uses the same file name. A file of
// unknown type counts as the card game's if there is a card collection, too.
bool HasEncryptedGraph() {
  const std::string path = Serializer::GetSaveFilePath();
  if (!Exists(path)) return false;
  std::string type;
  Files::Read(path, [&](const std::string& bytes) {
    const auto text = StandardModules::Utils::QvFiles::Crypto::Decrypt(bytes, Constants::FileType::Save);
    if (!text) return false;
    type = Json::accept(*text) ? Legacy::cardGameType : GraphType(*text);  // in this file only the card game wrote JSON
    return true;
  });
  if (!type.empty()) return type != Legacy::cardGameType;
  return !Exists(FileSerializer::GetFilePath(Constants::FileType::Inventory));  // the card collection
}

// The same for the unencrypted file. An unreadable file counts, since it may belong to the driving game.
bool HasPlainGraph() {
  const std::string path = Serializer::GetUnEncryptedFilePath();
  if (!Exists(path)) return false;
  try {
    return ObjectGraph::Read(ReadFileOrThrow(path)).type != Legacy::cardGameType;
  } catch (const std::exception&) {
    return true;
  }
}

// Throws if the file doesn't contain the driving game's save data.
LegacyPlayerData ReadGraphOrThrow(const std::string& path) {
  const std::string bytes = ReadFileOrThrow(path);
  const bool encrypted = path == Serializer::GetSaveFilePath();
  const auto plain =
      encrypted ? StandardModules::Utils::QvFiles::Crypto::Decrypt(bytes, Constants::FileType::Save) : bytes;
  if (!plain) throw std::runtime_error("it cannot be deciphered");
  const ObjectGraph graph = ObjectGraph::Read(*plain, LegacyTypeNameBinder());
  if (graph.type != "LegacyPlayerData") throw std::runtime_error("it holds a " + graph.type);
  return ObscuredDataUtils::FromJson<LegacyPlayerData>(JsonText(graph.value), false);
}

std::optional<LegacyPlayerData> ReadGraph(const std::string& path, const char* failure) {
  try {
    return ReadGraphOrThrow(path);
  } catch (const std::exception& error) {
    LogError("{}{}", failure, error.what());
    return std::nullopt;
  }
}

}  // namespace

std::string LegacyTypeNameBinder::BindToType(const std::string&, const std::string& typeName) const {
  return LookupOr(Settings::Get<OrderedMap<std::string, std::string>>("save.formerTypes"), typeName, "");
}

std::string Serializer::GetSaveFilePath() { return FileSerializer::GetFilePath(Constants::FileType::Save); }
std::string Serializer::GetUnEncryptedFilePath() { return Legacy::GetEarly2021FilePath(Constants::FileType::Save); }
std::string Serializer::GetModifiedFilePath() { return GetSaveFilePath() + "new"; }

bool Serializer::SaveFileExists() { return HasEncryptedGraph() || HasPlainGraph() || Exists(GetModifiedFilePath()); }

std::optional<LegacyPlayerData> Serializer::Load() {
  if (const auto json = ReadJsonFile()) {
    LegacyPlayerData data = LoadPlayerDataUsingJson(*json);
    TrimZonesForBadBuild(data.gameProgress.zoneProgress);
    return data;
  }
  if (HasEncryptedGraph()) return ReadGraph(GetSaveFilePath(), "Load Failed for saveFilePath : ");
  if (HasPlainGraph()) return ReadGraph(GetUnEncryptedFilePath(), "Load Failed for unencryptedFilePath : ");
  return std::nullopt;
}

LegacyPlayerData Serializer::LoadPlayerDataUsingJson(const std::string& json) {
  LogWarning("Setting User data from JSON starting with {}", FirstCharacters(json, 100));
  LegacyPlayerData data;
  StandardModules::Scripts::ObscuredDataConverter reader(ReadContext::Nulls::Clear);
  ReadValue(ParseJson(json, "player data"), data, reader);
  if (!reader.errors.empty()) FirebaseLog::Error("error while loading player data : " + reader.ErrorText());
  return data;
}

void Serializer::AddToSupportMail() {
  const std::string damaged = GetSaveFilePath() + ".damaged";  // the name that Files::PutAside() gives it
  for (const std::string& path : {GetSaveFilePath(), damaged, GetUnEncryptedFilePath()})
    SaveGrabber::RegisterSavePath(path);
}

void Serializer::DeleteSaveFile() {
  if (ReadJsonFile()) Files::Delete(GetModifiedFilePath());
  for (const std::string& path : {GetSaveFilePath(), GetUnEncryptedFilePath()}) {
    try {
      ReadGraphOrThrow(path);
      Files::Delete(path);
    } catch (const std::exception&) {  // the file doesn't exist, or belongs to the card game
    }
  }
}
