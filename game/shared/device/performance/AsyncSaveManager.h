#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"

namespace Qv::Utils::Performance {

// Stores values as JSON without blocking the frame. SaveAsync() stores one value after the other, and reports whether
// that succeeded. SaveBatched() is for values that change all the time: it writes the latest, at most twice a second.
// Only SaveBatched() may be called on any thread, the rest only on the main thread. Not used so far: the player's save
// data goes through SaveFileManager and FileSave.
class AsyncSaveManager : public Singleton<AsyncSaveManager> {
 public:
  static constexpr float BATCH_WRITE_INTERVAL = 0.5f;  // seconds
  enum class SaveType {
    DevicePrefs,  // a preference under the key
    KvfFile,      // a preference under "Kvf_KEY"
    CustomFile    // a file of that name in the data folder
  };

  template <class T>
  void SaveAsync(const std::string& key, T data, SaveType saveType = SaveType::DevicePrefs,
                 std::function<void(bool)> callback = {}) {
    Queue({key, TextOf(std::move(data)), std::move(callback), saveType});
  }
  template <class T>
  void SaveBatched(const std::string& key, T data) {  // stored as "Batch_KEY"
    std::lock_guard guard(queueLock);
    pendingWrites[key] = TextOf(std::move(data));
  }
  template <class T>
  Task<T> LoadAsync(const std::string& key, SaveType saveType = SaveType::DevicePrefs, T defaultValue = {}) {
    // Preferences can only be read on the main thread, files on any.
    const std::string preferenceText = saveType == SaveType::CustomFile ? "" : ReadPreference(key, saveType);
    return Task<T>::Run([key, saveType, preferenceText, defaultValue = std::move(defaultValue)] {
      const std::string text = saveType == SaveType::CustomFile ? ReadFile(key) : preferenceText;
      if (text.empty()) return defaultValue;
      T value = defaultValue;
      const bool loaded = Guard("Failed to load data", [&] { FromText(text, key, value); });
      return loaded ? value : defaultValue;
    });
  }
  // These two start immediately instead of joining the queue.
  template <class T>
  Task<bool> SaveKvfAsync(const std::string& key, T data) {
    return Store(key, TextOf(std::move(data)), SaveType::KvfFile);
  }
  template <class T>
  Task<bool> SaveToFileAsync(const std::string& filename, T data) {
    return Store(filename, TextOf(std::move(data)), SaveType::CustomFile);
  }

  void OnStart() override;
  void OnDestroy() override;
  MEMBERS(AsyncSaveManager, Component)

 private:
  using MakeText = std::function<std::string()>;  // called on any thread
  struct SaveOperation {
    std::string key;
    MakeText text;
    std::function<void(bool)> callback;
    SaveType saveType;
  };
  template <class T>
  static MakeText TextOf(T data) {
    return [data = std::move(data)] { return JsonText(ToJson(data)); };
  }
  static std::string ReadPreference(const std::string& key, SaveType saveType);
  static std::string ReadFile(const std::string& name);

  void Queue(SaveOperation operation);
  static Task<bool> Store(const std::string& key, MakeText text, SaveType saveType);
  Routine SaveQueued();
  Routine WriteBatches();
  Routine WriteBatch();

  std::deque<SaveOperation> saveQueue;
  std::mutex queueLock;                           // for pendingWrites
  std::map<std::string, MakeText> pendingWrites;  // the latest value for each key
  std::map<std::string, MakeText> batch;          // those that are being written
  bool isProcessingSaves = false;
  double lastBatchWriteTime = 0;  // game time
};

}  // namespace Qv::Utils::Performance

using Qv::Utils::Performance::AsyncSaveManager;
