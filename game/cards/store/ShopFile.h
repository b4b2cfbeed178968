#pragma once
#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"

// The shop's small files, which store the player's current offers as plain JSON. Changes are saved together with the
// purchases that cause them.
namespace ShopFile {

// Returns the newest version, even if it hasn't been written yet, or nullopt if the file is missing or can't be read.
template <class T>
std::optional<T> Read(Constants::FileType kind) {
  std::optional<std::string> text;
  if (const auto queued = FileSave::SaveQueue.find(kind); queued != FileSave::SaveQueue.end()) {
    text = queued->second.data();
  } else {
    engine::WriteQueue::Finish();
    text = engine::Files::Read(StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(kind));
  }
  T parsed;
  if (!text || !Guard("[Shop] " + std::string(NameOf(kind)), [&] { FromText(*text, "offers", parsed); })) return {};
  return parsed;
}

template <class T>
void Write(Constants::FileType kind, const T& record) {
  FileSave::SavePlain(kind, [record] { return JsonText(ToJson(record)); });
}

}  // namespace ShopFile
