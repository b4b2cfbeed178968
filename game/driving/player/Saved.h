#pragma once
#include "game/shared/core/EventManager.h"
#include "game/shared/save/SaveFileManager.h"

// The keys of the player's record, "CarSave", each as a member that reads and writes like what it holds. Writing tells
// the game that the player's data changed; those that hold currencies and belongings are also saved with this frame.
enum class Saving { Later, Now };

class SavedKey {
 public:
  const char* const key;
  const Saving saving;

  static SaveFile& File() {
    static const std::string name = "CarSave";
    return SaveFileManager::GetSaveFile(name);
  }
  static void Tell() { Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::PlayerDataChanged); }

 protected:
  SavedKey(const char* key, Saving saving) : key(key), saving(saving) {}
  bool IsSet() const { return File().IsSet(key); }
};

template <class T>
class Saved : SavedKey {
 public:
  Saved(const char* key, Saving saving = Saving::Later, T otherwise = {})
      : SavedKey(key, saving), otherwise(std::move(otherwise)) {}
  Saved(const Saved&) = delete;

  const T& Get() const {
    const T* found = File().Find<T>(key);
    return found ? *found : otherwise;
  }
  operator const T&() const { return Get(); }
  Saved& operator=(T value) {
    File().Set(key, std::move(value), saving == Saving::Now);
    Tell();
    return *this;
  }
  using SavedKey::IsSet;

 private:
  const T otherwise;
};

// The same for lists, maps and records, which Change() alters in place instead of writing a copy.
template <class T>
class SavedObject : SavedKey {
 public:
  SavedObject(const char* key, Saving saving = Saving::Later) : SavedKey(key, saving) {}
  SavedObject(const SavedObject&) = delete;

  const T& Get() const {
    static const T none{};
    const T* found = File().Find<T>(key);
    return found ? *found : none;
  }
  operator const T&() const { return Get(); }
  const T* operator->() const { return &Get(); }
  auto begin() const { return Get().begin(); }
  auto end() const { return Get().end(); }
  SavedObject& operator=(T value) {
    File().Set(key, std::move(value), saving == Saving::Now);
    Tell();
    return *this;
  }
  // `change(T&)` works on the stored value itself; it may return false when it has changed nothing. A silent change is
  // saved like any other, but not announced.
  template <class F>
  void Change(F&& change, bool silent = false) {
    if (!File().Find<T>(key)) File().Set(key, T{});  // also replaces a value that cannot be read
    T* stored = File().Find<T>(key);
    if (!stored) return;  // nothing can be stored yet, and the file has logged it
    if constexpr (std::is_same_v<std::invoke_result_t<F&, T&>, bool>) {
      if (!change(*stored)) return;
    } else {
      change(*stored);
    }
    File().MarkDirty();
    if (saving == Saving::Now) SaveFileManager::SaveNow();
    if (!silent) Tell();
  }
  template <class Item>
  void Add(const Item& item) {  // to a list
    Change([&](T& all) { all.push_back(item); });
  }
};
