#include "engine/platform/Preferences.h"

#include <map>
#include <mutex>

#include "engine/base/Log.h"
#include "engine/base/Task.h"
#include "engine/base/Time.h"
#include "engine/platform/Files.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct Store {
  std::recursive_mutex lock;  // a log hook may ask for a value while Load() reports a damaged file
  std::mutex writing;
  std::map<std::string, Json, std::less<>> values;
  bool loaded = false;
  uint64_t changes = 0;  // number of changes so far
  uint64_t written = 0;  // how many of them are in the file
  double changedAt = 0;  // real time of the first unsaved change, or of the last attempt to write

  ~Store() { Write(); }

  static std::filesystem::path File() { return Files::DataFolder() / "preferences.json"; }

  void Load() {  // with the lock held
    if (loaded) return;
    loaded = true;
    Guard("[Preferences] reading", [&] {
      const Json kept = Files::ReadJson(File());
      for (const auto& [key, value] : kept.items()) values[key] = value;
    });
  }

  bool Write() {
    std::lock_guard one(writing);
    Json all = Json::object();
    uint64_t includedChanges;
    {
      std::lock_guard guard(lock);
      if (changes == written) return true;
      for (const auto& [key, value] : values) all[key] = value;
      includedChanges = changes;
    }
    if (!Files::WriteJson(File(), all.dump(1, ' ', false, Json::error_handler_t::replace))) return false;
    std::lock_guard guard(lock);
    written = includedChanges;
    return true;
  }

  template <class T, class F>
  T Get(std::string_view key, T fallback, F&& fits) {
    std::lock_guard guard(lock);
    Load();
    const auto found = values.find(key);
    return found != values.end() && fits(found->second) ? found->second.get<T>() : fallback;
  }
  template <class F>
  void Change(F&& change) {
    std::lock_guard guard(lock);
    Load();
    change();
    if (changes == written) changedAt = Time::RealNow();  // the first unsaved change
    ++changes;
  }
};

Store& All() {
  Files::DataFolder();  // called first, so that the folder still exists when the last values are written
  static Store store;
  return store;
}

const AtFrame writeChanges(FramePhase::End, [] {
  Store& store = All();
  {
    std::lock_guard guard(store.lock);
    if (store.changes == store.written || Time::RealNow() - store.changedAt < 1) return;
    store.changedAt = Time::RealNow();  // if writing fails, try again in a second
  }
  Task<bool>::Run([&store] { return store.Write(); });
});

}  // namespace

int Preferences::GetInt(std::string_view key, int fallback) {
  return All().Get(key, fallback, [](const Json& value) { return value.is_number_integer(); });
}
float Preferences::GetFloat(std::string_view key, float fallback) {
  return All().Get(key, fallback, [](const Json& value) { return value.is_number_float(); });
}
std::string Preferences::GetString(std::string_view key, std::string_view fallback) {
  return All().Get(key, std::string(fallback), [](const Json& value) { return value.is_string(); });
}

void Preferences::SetInt(std::string_view key, int value) {
  All().Change([&] { All().values[std::string(key)] = value; });
}
void Preferences::SetFloat(std::string_view key, float value) {
  All().Change([&] { All().values[std::string(key)] = value; });
}
void Preferences::SetString(std::string_view key, std::string_view value) {
  All().Change([&] { All().values[std::string(key)] = value; });
}

bool Preferences::Has(std::string_view key) {
  Store& store = All();
  std::lock_guard guard(store.lock);
  store.Load();
  return store.values.contains(key);
}
void Preferences::Delete(std::string_view key) {
  All().Change([&] { All().values.erase(std::string(key)); });
}
void Preferences::DeleteAll() {
  All().Change([&] { All().values.clear(); });
}
bool Preferences::Flush() { return All().Write(); }

}  // namespace engine
