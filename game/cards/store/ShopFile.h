#pragma once
#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"

// Small files of the shop: what it offers the player today. They are plain JSON, and are written in the same step as
// what is bought from them.
namespace ShopFile {

// The record written last, even if it still waits to be stored. None for a file that is missing or cannot be read.
template <class T>
std::optional<T> Read(Constants::FileType kind) {
  std::optional<std::string> text;
  if (const auto waiting = FileSave::SaveQueue.find(kind); waiting != FileSave::SaveQueue.end()) {
    text = waiting->second.data();
  } else {
    engine::WriteQueue::Finish();
    text = engine::Files::Read(StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(kind));
  }
  T read;
  if (!text || !Guard("[Shop] " + std::string(NameOf(kind)), [&] { FromText(*text, "offers", read); })) return {};
  return read;
}

template <class T>
void Write(Constants::FileType kind, const T& record) {
  FileSave::SavePlain(kind, [record] { return JsonText(ToJson(record)); });
}

}  // namespace ShopFile
