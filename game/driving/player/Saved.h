#pragma once
#include "engine/base/Routine.h"
#include "game/shared/core/EventManager.h"
#include "game/shared/save/SaveFileManager.h"

// Values in the player's save file "CarSave", used like plain members. Writing one raises PlayerDataChanged. Currencies
// and most belongings use Saving::Now, which also saves the file within the same frame.
enum class Saving { Later, Now };

class SavedKey {
 public:
  const char* const key;
  const Saving saving;

  static SaveFile& File() {
    static const std::string name = "CarSave";
    return SaveFileManager::GetSaveFile(name);
  }
  static void NotifyChanged() {
    Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::PlayerDataChanged);
  }
  // Until the result is destroyed, changes don't count as progress. For those that also happen on devices where nobody
  // plays: the player would have to choose between two saved games.
  [[nodiscard]] static auto WithoutProgress() {
    return engine::Finally([wasPlayed = File().IsPlayed] { File().IsPlayed = wasPlayed; });
  }

 protected:
  SavedKey(const char* key, Saving saving) : key(key), saving(saving) {}
  bool IsSet() const { return File().IsSet(key); }
};

// A single value, such as a number or a text.
template <class T>
class Saved : SavedKey {
 public:
  Saved(const char* key, Saving saving = Saving::Later, T defaultValue = {})
      : SavedKey(key, saving), defaultValue(std::move(defaultValue)) {}
  Saved(const Saved&) = delete;

  const T& Get() const {
    const T* found = File().Find<T>(key);
    return found ? *found : defaultValue;
  }
  operator const T&() const { return Get(); }
  Saved& operator=(T value) {
    File().Set(key, std::move(value), saving == Saving::Now);
    NotifyChanged();
    return *this;
  }
  using SavedKey::IsSet;

 private:
  const T defaultValue;
};

// The same for lists, maps and structs. Change() modifies the stored value in place instead of replacing it.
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
    NotifyChanged();
    return *this;
  }
  // `change(T&)` gets the stored value itself, and may return false if it hasn't changed anything. A silent change is
  // saved like any other, but doesn't raise PlayerDataChanged.
  template <class F>
  void Change(F&& change, bool silent = false) {
    if (!File().Find<T>(key)) File().Set(key, T{});  // also replaces an unreadable value
    T* stored = File().Find<T>(key);
    if (!stored) return;  // nothing can be saved yet, which the file has logged
    if constexpr (std::is_same_v<std::invoke_result_t<F&, T&>, bool>) {
      if (!change(*stored)) return;
    } else {
      change(*stored);
    }
    File().MarkDirty();
    if (saving == Saving::Now) SaveFileManager::SaveNow();
    if (!silent) NotifyChanged();
  }
  template <class Item>
  void Add(const Item& item) {  // appends to a list
    Change([&](T& all) { all.push_back(item); });
  }
};
