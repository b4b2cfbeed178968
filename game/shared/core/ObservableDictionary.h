#pragma once
#include "game/Game.h"

enum class CollectionChangedAction { Add, Remove, Replace, Move, Reset };

// Describes a change to a collection. An index of −1 means that its items have no order.
template <class Item>
struct CollectionChange {
  CollectionChangedAction action = CollectionChangedAction::Reset;
  std::vector<Item> newItems, oldItems;
  int newStartingIndex = -1, oldStartingIndex = -1;
};

// Wraps a dictionary without copying it, and raises an event for each change made through it. **Adding a new key only
// raises the event**: the dictionary's owner has to store the value, and may refuse to. Not used so far: save files and
// the player's save data report their changes themselves.
template <class TKey, class TValue>
class ObservableDictionary {
 public:
  using Dictionary = OrderedMap<TKey, TValue>;
  using Pair = std::pair<TKey, TValue>;
  using Change = CollectionChange<Pair>;

  Event<ObservableDictionary&, const Change&> CollectionChanged;
  Event<ObservableDictionary&, const std::string&> PropertyChanged;  // "Count", "Keys", "Values"

  explicit ObservableDictionary(std::shared_ptr<Dictionary> wrapped = nullptr)
      : dictionary(wrapped ? std::move(wrapped) : std::make_shared<Dictionary>()) {}

  const std::shared_ptr<Dictionary>& GetUnderlyingDictionary() const { return dictionary; }
  int Count() const { return int(dictionary->size()); }
  bool ContainsKey(const TKey& key) const { return dictionary->contains(key); }
  const TValue& operator[](const TKey& key) const { return dictionary->at(key); }  // throws if the key is missing
  auto begin() const { return dictionary->begin(); }
  auto end() const { return dictionary->end(); }

  // Short names for the three functions below
  void Add(const TKey& key, const TValue& value) { AddWithNotification(key, value); }
  void Set(const TKey& key, const TValue& value) { UpdateWithNotification(key, value); }
  bool Remove(const TKey& key) { return RemoveWithNotification(key); }

  void AddWithNotification(const TKey& key, const TValue& value) {
    if (ContainsKey(key)) return UpdateWithNotification(key, value);
    Notify({CollectionChangedAction::Add, {{key, value}}, {}});
  }

  void UpdateWithNotification(const TKey& key, const TValue& value) {
    if (!ContainsKey(key)) return AddWithNotification(key, value);
    TValue old = std::exchange((*dictionary)[key], value);
    Notify({CollectionChangedAction::Replace, {{key, value}}, {{key, std::move(old)}}});
  }

  bool RemoveWithNotification(const TKey& key) {
    if (!ContainsKey(key)) return false;
    Pair old{key, dictionary->at(key)};
    dictionary->erase(key);
    Notify({CollectionChangedAction::Remove, {}, {std::move(old)}});
    return true;
  }

  void Clear() {
    dictionary->clear();
    Notify({});
  }

 private:
  void Notify(const Change& change) {
    CollectionChanged.Raise(*this, change);
    if (change.action != CollectionChangedAction::Replace)
      for (const char* property : {"Count", "Keys"}) PropertyChanged.Raise(*this, property);
    PropertyChanged.Raise(*this, "Values");
  }

  std::shared_ptr<Dictionary> dictionary;
};
