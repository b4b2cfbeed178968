#include "game/shared/save/SaveGrabber.h"

#include <mutex>

#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "engine/platform/Files.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/SupportLog.h"
#include "game/shared/save/files/FileSerializer.h"
#include "services/Settings.h"

namespace {

namespace QvFiles = StandardModules::Utils::QvFiles;

constexpr std::string_view exportPrefix = "sessionInfo-";
constexpr int64_t reserve = 10;                // bytes of storage that an export leaves free
constexpr int64_t maxExportSize = 10'000'000;  // bytes; the log is shortened or left out to stay below it

std::mutex guard;  // save files are also written on other threads
std::set<std::filesystem::path> SavePaths;

void DeleteOldExports() {
  for (const std::filesystem::path& file : Files::List(Files::CacheFolder())) {
    if (file.string().find(exportPrefix) == std::string::npos) continue;
    Log("Cleaning up old export: {}", file.string());
    Files::Delete(file);
  }
}

// Not real encryption: support decodes it with the same byte.
std::string EncryptData(std::string text) {
  const int key = Settings::Get("save.exportXor", 0);
  for (char& c : text) c = char(c ^ key);
  return text;
}

std::string GetSaveDataJson() {
  Json files = Json::object();
  const std::lock_guard hold(guard);
  for (const std::filesystem::path& path : SavePaths)
    if (const auto bytes = Files::Read(path)) files[SaveGrabber::TokenizePath(path)] = ToBase64(*bytes);
  Json data{{"prefs", Json::object()}, {"filesData", std::move(files)}};
  const auto logs = SupportLogCapture::BuildSection(maxExportSize - int64_t(data.dump().size()));
  if (logs) data["logs"] = WriteValue(*logs);
  return data.dump();
}

}  // namespace

void SaveGrabber::RegisterSavePath(const std::filesystem::path& path) {
  const std::lock_guard hold(guard);
  SavePaths.insert(path);
}

std::string SaveGrabber::TokenizePath(std::string path) {
  using enum Constants::FileType;
  constexpr std::pair<Constants::FileType, const char*> files[] = {
      {Save, "$smsv$"},           {Inventory, "$smplrs$"},    {Deals, "$smdeals$"},
      {Chests, "$smchsts$"},      {Quests, "$smquests$"},     {Sales, "$smsales$"},
      {EmoteDeals, "$smemotes$"}, {Minigolf, "$smminigolf$"}, {QvAnalytics, "$smlytics$"},
      {Events, "$smevents$"}};
  // Replaced in this order: complete paths come before the folders that contain them.
  std::vector<std::pair<std::string, const char*>> tokens;
  for (const auto& [file, token] : files) tokens.emplace_back(QvFiles::FileSerializer::GetFilePath(file), token);
  tokens.insert(tokens.end(), {{"user_data.json", "$smusrdata$"},
                               {"user_match_history.json", "$smmtchhis$"},
                               {Files::DataFolder(), "$pdata$"},
                               {Files::CacheFolder(), "$tdata$"},
                               {"new", ""},  // some file names end with it; support treats them like those without it
                               {"\\", ";"},
                               {"/", ";"}});
  for (const auto& [original, token] : tokens)
    for (size_t i = path.find(original); i != std::string::npos; i = path.find(original, i + std::strlen(token)))
      path.replace(i, original.size(), token);
  return path;
}

SaveGrabber::Export SaveGrabber::GenerateTempExport() {
  DeleteOldExports();
  const std::string bytes = EncryptData(GetSaveDataJson());
  const int64_t freeBytes = Files::FreeBytes();
  if (freeBytes >= 0 && freeBytes < int64_t(bytes.size()) + reserve) return {SaveStatus::ERR_NO_SPACE, ""};
  const double milliseconds = GameClock::UtcNow().UnixSeconds() * 1000;
  const std::filesystem::path file =
      Files::CacheFolder() / fmt::format("{}{}.dat", exportPrefix, NumberText(milliseconds));
  if (!Files::Write(file, bytes)) {
    LogError("Error writing save export: {}", file.string());
    return {SaveStatus::ERR_OTHER, file.string() + " cannot be written"};
  }
  Log("Wrote save export to: {}", file.string());
  return {SaveStatus::SUCCESS, file};
}
