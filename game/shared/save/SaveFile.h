#pragma once
#include <any>

#include "engine/base/OrderedMap.h"
#include "game/Game.h"

namespace StandardModules::SaveSystem {

// A named part of the player's save data, such as "CarSave": values by key. They are kept in their own types, so that
// reading them needs no conversion. Their text is created when the file is stored, and parsed when a value is first
// read. See SaveFileManager::GetSaveFile.
class SaveFile {
 public:
  SaveFile(std::string fileName, bool cacheOnly, std::string parentName = {})
      : FileName(std::move(fileName)), CacheOnly(cacheOnly), _parentName(std::move(parentName)) {}

  static constexpr const char* unreadSuffix = "_unread";  // suffix of the keys of values that couldn't be read in full

  const std::string FileName;
  const bool CacheOnly;  // never stored, and available at any time
  bool IsDirty = false, SubfilesDirty = false;
  bool IsPlayed = false;  // whether the player has made progress since the last save
  OrderedMap<std::string, std::unique_ptr<SaveFile>> Subfiles;

  // Null if the key is missing or can't be read, or while the file must not be used yet. The value may be changed in
  // place; call Set() or MarkDirty() to store that. Numbers need Set(), because the pointer may be to a converted copy.
  template <class T>
  T* Find(std::string_view key) {
    if (!IsSafeOp()) {
      LogRefused("load", key);
      return nullptr;
    }
    auto found = entries.find(key);
    return found == entries.end() ? nullptr : Value<T>(found.value(), key);
  }
  template <class T>
  T Get(std::string_view key, T defaultValue = {}) {
    const T* found = Find<T>(key);
    return found ? *found : defaultValue;
  }
  template <class T>
  void Set(std::string_view key, T value, bool forceSave = false) {
    if (!IsSafeOp()) return LogRefused("save", key);
    auto old = entries.find(key);
    Json unread;
    if (old != entries.end()) {
      Value<T>(old.value(), key);  // sets its `unread` if it can't be read as a T
      unread = old->second.unread;
    }
    entries.insert_or_assign(std::string(key),
                             Entry{.value = std::move(value), .write = WriteAny<T>, .unread = std::move(unread)});
    Changed(key, forceSave);
  }
  // These two also work before the file is loaded. But IsSet() returns false then, and loading restores a deleted key.
  bool IsSet(std::string_view key) const { return entries.count(key); }
  void Delete(std::string_view key);
  void MarkDirty(std::string_view key = {});  // also sets IsPlayed, unless `key` is in PlayHistory::NoProgress
  void Clear() { entries.clear(); }           // only stored after MarkDirty()

  // A file of its own that is stored inside this one. The game has none so far. A file with subfiles would count as
  // played after every start, so its copy in the cloud would seem to be the older one.
  SaveFile* Subfile(const std::string& name);
  bool IsSubfile() const { return !_parentName.empty(); }
  void PackSubfiles();
  void UnpackSubfiles();

  bool Empty() const { return entries.empty(); }
  // {"key": {"__type": …, "value": …}, …}; empty if there are no keys
  std::string Text() const { return Serialise(entries); }
  // Creating that text is too slow for a frame. Copy() captures the values, to create it later, on any thread.
  using TextLater = std::function<std::string()>;
  TextLater Copy() const {
    return [entries = entries] { return Serialise(entries); };
  }
  void OverwriteWithJson(std::string_view json);  // replaces the content; throws if it isn't JSON
  void Load(std::string_view json);               // the same, but doesn't mark the file as changed

 private:
  struct Entry {
    Json text;  // until the value is first read
    std::any value;
    Json (*write)(const std::any&) = nullptr;  // creates the text of `value`; null as long as there is only `text`
    // What couldn't be read in full; kept as KEY + unreadSuffix next to the new value.
    Json unread;
    std::any converted;  // the value as another type of number, for callers that expect that type
  };
  template <class T>
  static constexpr const char* TypeName() {
    if constexpr (std::is_same_v<T, bool>)
      return "bool";
    else if constexpr (std::is_integral_v<T>)
      return sizeof(T) == 8 ? "long" : "int";
    else if constexpr (std::is_floating_point_v<T>)
      return sizeof(T) == 8 ? "double" : "float";
    else if constexpr (std::is_same_v<T, std::string>)
      return "string";
    else if constexpr (std::is_enum_v<T>)
      return "enum";
    else if constexpr (requires(T t) { typename T::mapped_type; })
      return "map";
    else if constexpr (requires(T t) { t.push_back(t.front()); })
      return "list";
    else
      return "record";
  }
  // All stored values have this format. IsValidSave in SyncFiles.cpp rejects saves from the cloud that don't.
  template <class T>
  static Json WriteAny(const std::any& value) {
    return {{"__type", TypeName<T>()}, {"value", ToJson(*std::any_cast<T>(&value))}};
  }
  // Returns the value as a T, or null if it can't be read as one.
  template <class T>
  static T* Value(Entry& entry, std::string_view key) {
    if (T* value = std::any_cast<T>(&entry.value)) return value;
    const Json text = entry.write ? entry.write(entry.value) : entry.text;
    T value{};
    ReadContext context;
    // An error only affects this value, not the rest of the player's data.
    if (!Guard(fmt::format("[SaveFile] {}", key), [&] { ReadValue(text.at("value"), value, context); })) {
      entry.unread = text;
      return nullptr;
    }
    for (const std::string& error : context.errors) LogError("[SaveFile] {}: {}", key, error);
    if constexpr (std::is_arithmetic_v<T>)  // a stored 1.5 stays 1.5, even if an int is wanted
      if (Json(value) != text.at("value")) return &entry.converted.emplace<T>(value);
    Json unread = context.errors.empty() ? std::move(entry.unread) : text;
    entry = Entry{.value = std::move(value), .write = WriteAny<T>, .unread = std::move(unread)};
    return std::any_cast<T>(&entry.value);
  }

  bool IsSafeOp() const;  // whether the file can be used now; logs an error if not
  void LogRefused(const char* what, std::string_view key) const;
  void Changed(std::string_view key, bool forceSave);  // called by Set()
  SaveFile* Parent() const;

  // Can be searched with a string_view, so that lookups don't create strings.
  using Entries = tsl::ordered_map<std::string, Entry, std::hash<std::string_view>, std::equal_to<>>;

  static std::string Serialise(const Entries& entries);

  std::string _parentName;
  Entries entries;
};

}  // namespace StandardModules::SaveSystem

using StandardModules::SaveSystem::SaveFile;
