#include "game/shared/device/performance/AsyncSaveManager.h"

#include "engine/platform/Files.h"
#include "game/shared/device/performance/FlushPreferences.h"
#include "game/shared/save/QvPrefs.h"

namespace Qv::Utils::Performance {

REGISTER(AsyncSaveManager)

namespace {

constexpr float batchCheck = 0.1f;  // seconds

std::string PreferenceKey(const std::string& key, AsyncSaveManager::SaveType saveType) {
  return saveType == AsyncSaveManager::SaveType::KvfFile ? "Kvf_" + key : key;
}

std::string BatchKey(const std::string& key) { return "Batch_" + key; }

// Names come from callers, but never lead out of the data folder.
std::filesystem::path FileNamed(const std::string& name) {
  const std::filesystem::path file(name);
  if (name.empty() || name == "." || name == ".." || file.filename() != file)
    throw std::runtime_error("not a plain file name: " + name);
  return Files::DataFolder() / file;
}

}  // namespace

void AsyncSaveManager::OnStart() { Run(WriteBatches()); }

// What still waits is written before the manager goes, and so is what was being written.
void AsyncSaveManager::OnDestroy() {
  std::lock_guard guard(queueLock);
  pendingWrites.merge(batch);  // newer values stay
  for (const auto& [key, text] : std::exchange(pendingWrites, {}))
    Guard("Batch write failed", [&] { QvPrefs::SetString(BatchKey(key), text()); });
  for (const SaveOperation& waiting : std::exchange(saveQueue, {}))
    Guard("Failed to save " + waiting.key, [&] {
      if (waiting.saveType == SaveType::CustomFile)
        Files::Write(FileNamed(waiting.key), waiting.text());
      else
        QvPrefs::SetString(PreferenceKey(waiting.key, waiting.saveType), waiting.text());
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

// Text is made on another thread, and files are written there. Preferences belong to the main thread.
Task<bool> AsyncSaveManager::Store(const std::string& key, MakeText text, SaveType saveType) {
  if (saveType == SaveType::CustomFile)
    return Task<bool>::Run([key, text = std::move(text)] {
      bool written = false;
      Guard("Failed to save file", [&] { written = Files::Write(FileNamed(key), text()); });
      return written;
    });
  const auto stored = Task<bool>::Begin();
  Task<std::string>::Run(std::move(text)).Then([stored, key = PreferenceKey(key, saveType)](const auto& made) {
    stored.Complete(Guard("Failed to save " + key, [&] { QvPrefs::SetString(key, made.Value()); }));
  });
  return stored;
}

void AsyncSaveManager::Queue(SaveOperation operation) {
  {
    std::lock_guard guard(queueLock);
    saveQueue.push_back(std::move(operation));
  }
  if (!isProcessingSaves) Run(SaveQueued());
}

// One after another. Each stays in the queue until it is stored: OnDestroy writes what it finds there.
Routine AsyncSaveManager::SaveQueued() {
  const Finally ended([this] { isProcessingSaves = false; });
  isProcessingSaves = true;
  while (!saveQueue.empty()) {
    SaveOperation next;
    {
      std::lock_guard guard(queueLock);
      next = saveQueue.front();
    }
    const bool success = co_await Store(next.key, next.text, next.saveType);
    {
      std::lock_guard guard(queueLock);
      saveQueue.pop_front();
    }
    if (next.callback) Guard("[AsyncSave] callback", [&] { next.callback(success); });
    if (success && next.saveType != SaveType::CustomFile) FlushPreferences();
    co_await NextFrame();
  }
}

Routine AsyncSaveManager::WriteBatches() {
  for (;; co_await Seconds(batchCheck)) {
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

// A value that cannot be written waits for the next time, unless a newer one has come.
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
