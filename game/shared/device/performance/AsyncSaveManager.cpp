#include "game/shared/device/performance/AsyncSaveManager.h"

#include "engine/platform/Files.h"
#include "game/shared/device/performance/FlushPreferences.h"
#include "game/shared/save/QvPrefs.h"

namespace Qv::Utils::Performance {

REGISTER(AsyncSaveManager)

namespace {

constexpr float batchCheckInterval = 0.1f;  // seconds

std::string PreferenceKey(const std::string& key, AsyncSaveManager::SaveType saveType) {
  return saveType == AsyncSaveManager::SaveType::KvfFile ? "Kvf_" + key : key;
}

std::string BatchKey(const std::string& key) { return "Batch_" + key; }

// Callers choose the names, but must not be able to leave the data folder.
std::filesystem::path FileNamed(const std::string& name) {
  const std::filesystem::path file(name);
  if (name.empty() || name == "." || name == ".." || file.filename() != file)
    throw std::runtime_error("not a plain file name: " + name);
  return Files::DataFolder() / file;
}

}  // namespace

void AsyncSaveManager::OnStart() { Run(WriteBatches()); }

// Writes everything that is still queued, and the batch that was just being written.
void AsyncSaveManager::OnDestroy() {
  std::lock_guard guard(queueLock);
  pendingWrites.merge(batch);  // keeps newer values
  for (const auto& [key, text] : std::exchange(pendingWrites, {}))
    Guard("Batch write failed", [&] { QvPrefs::SetString(BatchKey(key), text()); });
  for (const SaveOperation& queued : std::exchange(saveQueue, {}))
    Guard("Failed to save " + queued.key, [&] {
      if (queued.saveType == SaveType::CustomFile)
        Files::Write(FileNamed(queued.key), queued.text());
      else
        QvPrefs::SetString(PreferenceKey(queued.key, queued.saveType), queued.text());
    });
  FlushPreferences();
}

std::string AsyncSaveManager::ReadPreference(const std::string& key, SaveType saveType) {
  return QvPrefs::GetString(PreferenceKey(key, saveType));
}

std::string AsyncSaveManager::ReadFile(const std::string& name) {
  std::string text;
  Guard("Failed to load data", [&] { text = Files::Read(FileNamed(name)).value_or(""); });
  return text;
}

// Texts are created and files written on another thread, preferences only on the main thread.
Task<bool> AsyncSaveManager::Store(const std::string& key, MakeText text, SaveType saveType) {
  if (saveType == SaveType::CustomFile)
    return Task<bool>::Run([key, text = std::move(text)] {
      bool written = false;
      Guard("Failed to save file", [&] { written = Files::Write(FileNamed(key), text()); });
      return written;
    });
  const auto stored = Task<bool>::Begin();
  Task<std::string>::Run(std::move(text)).Then([stored, key = PreferenceKey(key, saveType)](const auto& textTask) {
    stored.Complete(Guard("Failed to save " + key, [&] { QvPrefs::SetString(key, textTask.Value()); }));
  });
  return stored;
}

void AsyncSaveManager::Queue(SaveOperation operation) {
  saveQueue.push_back(std::move(operation));
  if (!isProcessingSaves) Run(SaveQueued());
}

// Saves one value after the other. Each stays queued until it is stored, because OnDestroy writes the whole queue.
Routine AsyncSaveManager::SaveQueued() {
  const Finally ended([this] { isProcessingSaves = false; });
  isProcessingSaves = true;
  while (!saveQueue.empty()) {
    const SaveOperation next = saveQueue.front();
    const bool success = co_await Store(next.key, next.text, next.saveType);
    saveQueue.pop_front();
    if (next.callback) Guard("[AsyncSave] callback", [&] { next.callback(success); });
    if (success && next.saveType != SaveType::CustomFile) FlushPreferences();
    co_await NextFrame();
  }
}

Routine AsyncSaveManager::WriteBatches() {
  for (;; co_await Seconds(batchCheckInterval)) {
    if (Time::now - lastBatchWriteTime <= double(BATCH_WRITE_INTERVAL)) continue;
    {
      std::lock_guard guard(queueLock);
      batch = std::exchange(pendingWrites, {});
    }
    if (batch.empty()) continue;
    co_await WriteBatch();
    lastBatchWriteTime = Time::now;
  }
}

// A value that can't be written is retried with the next batch, unless there is a newer one.
Routine AsyncSaveManager::WriteBatch() {
  for (const auto& [key, text] : batch) {
    if (co_await Store(BatchKey(key), text, SaveType::DevicePrefs)) continue;
    LogError("Batch write failed: {}", key);
    std::lock_guard guard(queueLock);
    pendingWrites.try_emplace(key, text);
  }
  batch.clear();
  FlushPreferences();
}

}  // namespace Qv::Utils::Performance
