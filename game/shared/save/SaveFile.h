#pragma once
#include <any>

#include "engine/base/OrderedMap.h"
#include "game/Game.h"

namespace StandardModules::SaveSystem {

// One named document of the player's saved state, such as "CarSave": values by key. They are held in their own types,
// so that reading costs no conversion; text is made when the document is stored and read when a value is first asked
// for. Found through SaveFileManager::GetSaveFile.
class SaveFile {
 public:
  SaveFile(std::string fileName, bool cacheOnly, std::string parentName = {})
      : FileName(std::move(fileName)), CacheOnly(cacheOnly), _parentName(std::move(parentName)) {}

  static constexpr const char* unreadEnding = "_unread";  // of the key of a value that could not be read in full

  const std::string FileName;
  const bool CacheOnly;  // never stored, and usable at any time
  bool IsDirty = false, SubfilesDirty = false;
  bool IsPlayed = false;  // changed since the last save, by more than time alone
  OrderedMap<std::string, std::unique_ptr<SaveFile>> Subfiles;

  // None when the key is missing, or while the file may not be used yet. The value may be changed in place; it is
  // stored again when it is Set, or with MarkDirty.
  template <class T>
  T* Find(std::string_view key) {
    if (!IsSafeOp()) {
      Refused("load", key);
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
    if (!IsSafeOp()) return Refused("save", key);
    auto old = entries.find(key);
    Json unread;
    if (old != entries.end()) {
      Value<T>(old.value(), key);  // fills `unread` when the old value cannot be read
      unread = old->second.unread;
    }
    entries.insert_or_assign(std::string(key),
                             Entry{.value = std::move(value), .write = WriteAny<T>, .unread = std::move(unread)});
    Changed(key, forceSave);
  }
  // These two are not refused before the file is loaded: then no key is set, and a deleted one comes back.
  bool IsSet(std::string_view key) const { return entries.count(key); }
  void Delete(std::string_view key);
  void MarkDirty(std::string_view key = {});  // counts as play, unless `key` changes by time alone
  void Clear() { entries.clear(); }           // is stored only after MarkDirty

  // A document of its own that is stored inside this one. The game has none so far: a file with one would count
  // as played after each start, and its copy in the cloud would pass for the older one.
  SaveFile* Subfile(const std::string& name);
  bool IsSubfile() const { return !_parentName.empty(); }
  void PackSubfiles();
  void UnpackSubfiles();

  bool Empty() const { return entries.empty(); }
  std::string Text() const { return Written(entries); }  // {"key": {"__type": …, "value": …}, …}; empty without keys
  // Making that text takes longer than a frame may. A copy makes the text of this moment later, on any thread.
  using TextLater = std::function<std::string()>;
  TextLater Copy() const {
    return [entries = entries] { return Written(entries); };
  }
  void OverwriteWithJson(std::string_view json);  // throws when it is not JSON
  void Load(std::string_view json);               // the same for a stored text; the file does not count as changed

 private:
  struct Entry {
    Json text;  // until the value is first asked for
    std::any value;
    Json (*write)(const std::any&) = nullptr;
    Json unread;     // what was stored here and could not be read in full; kept under KEY + unreadEnding beside what
                     // replaces it
    std::any asked;  // the value as another kind of number, for a caller that expects that kind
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
  // All stored values have this form, and IsSound in SyncFiles.cpp refuses a save of the cloud that has another.
  template <class T>
  static Json WriteAny(const std::any& value) {
    return {{"__type", TypeName<T>()}, {"value", ToJson(*std::any_cast<T>(&value))}};
  }
  template <class T>
  static T* Value(Entry& entry, std::string_view key) {
    if (T* value = std::any_cast<T>(&entry.value)) return value;
    const Json text = entry.write ? entry.write(entry.value) : entry.text;
    T value{};
    ReadContext context;
    // A faulty member costs only itself; the rest of what the player has stays.
    if (!Guard(fmt::format("[SaveFile] {}", key), [&] { ReadValue(text.at("value"), value, context); })) {
      entry.unread = text;
      return nullptr;
    }
    for (const std::string& fault : context.errors) LogError("[SaveFile] {}: {}", key, fault);
    if constexpr (std::is_arithmetic_v<T>)
      if (Json(value) != text.at("value")) return &entry.asked.emplace<T>(value);  // the stored number stays as it is
    Json unread = context.errors.empty() ? std::move(entry.unread) : text;
    entry = Entry{.value = std::move(value), .write = WriteAny<T>, .unread = std::move(unread)};
    return std::any_cast<T>(&entry.value);
  }

  bool IsSafeOp() const;
  void Refused(const char* what, std::string_view key) const;
  void Changed(std::string_view key, bool forceSave);
  SaveFile* Parent() const;

  // Can be searched with a string_view, so that a lookup makes no string.
  using Entries = tsl::ordered_map<std::string, Entry, std::hash<std::string_view>, std::equal_to<>>;

  static std::string Written(const Entries& entries);

  std::string _parentName;
  Entries entries;
};

}  // namespace StandardModules::SaveSystem

using StandardModules::SaveSystem::SaveFile;
