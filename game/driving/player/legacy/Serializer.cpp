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

// What the card game's record of the player was called in an object graph. Legacy.cpp looks for the same name.
constexpr const char* cardRecord = "UserDataInfo";

// A bad build added all zones again, once or more.
void TrimZonesForBadBuild(std::vector<ZoneProgressData>& zones) {
  constexpr size_t real = 6;  // at that time, however many there are today
  if (zones.size() > real && zones.size() % real == 0) zones.erase(zones.begin(), zones.end() - real);
}

std::optional<std::string> ReadJsonForm() {
  const std::string path = Serializer::GetModifiedFilePath();
  return Exists(path) ? FileLoad::LoadEncrypted(Constants::FileType::Save, path) : std::nullopt;
}

// What the object graph in this text is; empty when it is none.
std::string GraphType(const std::string& text) {
  try {
    return ObjectGraph::Read(text, LegacyTypeNameBinder()).type;
  } catch (const std::exception&) {
    return "";
  }
}

// The card game's record of the player has the same file name. Where the content does not tell them apart, the file
// with the card collection does: it lies only beside a card game's record.
bool HasOldRecord() {
  const std::string path = Serializer::GetSaveFilePath();
  if (!Exists(path)) return false;
  std::string type;
  Files::Read(path, [&](const std::string& bytes) {
    const auto text = StandardModules::Utils::QvFiles::Crypto::Decrypt(bytes, Constants::FileType::Save);
    if (!text) return false;
    type = Json::accept(*text) ? cardRecord : GraphType(*text);  // in this file only the card game wrote JSON
    return true;
  });
  return type.empty() ? !Exists(FileSerializer::GetFilePath(Constants::FileType::Inventory)) : type != cardRecord;
}

// The same for the file that was not enciphered. What cannot be read may have been the driver's.
bool HasPlainRecord() {
  const std::string path = Serializer::GetUnEncryptedFilePath();
  if (!Exists(path)) return false;
  try {
    return ObjectGraph::Read(NeedFile(path)).type != cardRecord;
  } catch (const std::exception&) {
    return true;
  }
}

// Throws when the file holds something else: the card game's record has the same names.
LegacyPlayerData NeedPlayer(const std::string& path) {
  const std::string bytes = NeedFile(path);
  const bool enciphered = path == Serializer::GetSaveFilePath();
  const auto plain =
      enciphered ? StandardModules::Utils::QvFiles::Crypto::Decrypt(bytes, Constants::FileType::Save) : bytes;
  if (!plain) throw std::runtime_error("it cannot be deciphered");
  const ObjectGraph graph = ObjectGraph::Read(*plain, LegacyTypeNameBinder());
  if (graph.type != "LegacyPlayerData") throw std::runtime_error("it holds a " + graph.type);
  return ObscuredDataUtils::FromJson<LegacyPlayerData>(JsonText(graph.value), false);
}

std::optional<LegacyPlayerData> ReadGraph(const std::string& path, const char* failure) {
  try {
    return NeedPlayer(path);
  } catch (const std::exception& fault) {
    LogError("{}{}", failure, fault.what());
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

bool Serializer::SaveFileExists() { return HasOldRecord() || HasPlainRecord() || Exists(GetModifiedFilePath()); }

std::optional<LegacyPlayerData> Serializer::Load() {
  if (const auto json = ReadJsonForm()) {
    LegacyPlayerData data = LoadPlayerDataUsingJson(*json);
    TrimZonesForBadBuild(data.gameProgress.zoneProgress);
    return data;
  }
  if (HasOldRecord()) return ReadGraph(GetSaveFilePath(), "Load Failed for saveFilePath : ");
  if (HasPlainRecord()) return ReadGraph(GetUnEncryptedFilePath(), "Load Failed for unencryptedFilePath : ");
  return std::nullopt;
}

LegacyPlayerData Serializer::LoadPlayerDataUsingJson(const std::string& json) {
  LogWarning("Setting User data from JSON starting with {}", FirstCharacters(json, 100));
  LegacyPlayerData data;
  StandardModules::Scripts::ObscuredDataConverter reader(ReadContext::Nulls::Clear);
  ReadValue(ParseJson(json, "player data"), data, reader);
  if (!reader.errors.empty()) FirebaseLog::Error("error while loading player data : " + reader.Faults());
  return data;
}

void Serializer::AddToSupportMail() {
  const std::string damaged = GetSaveFilePath() + ".damaged";  // as Files::PutAside() names what cannot be read
  for (const std::string& path : {GetSaveFilePath(), damaged, GetUnEncryptedFilePath()})
    SaveGrabber::RegisterSavePath(path);
}

void Serializer::DeleteSaveFile() {
  if (ReadJsonForm()) Files::Delete(GetModifiedFilePath());
  for (const std::string& path : {GetSaveFilePath(), GetUnEncryptedFilePath()}) {
    try {
      NeedPlayer(path);
      Files::Delete(path);
    } catch (const std::exception&) {  // it is not there, or it is the card game's
    }
  }
}
