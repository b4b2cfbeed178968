#pragma once
#include "game/Game.h"

enum class CollectionChangedAction { Add, Remove, Replace, Move, Reset };

// What happened to a collection; an index of −1 says that its items have no order.
template <class Item>
struct CollectionChange {
  CollectionChangedAction action = CollectionChangedAction::Reset;
  std::vector<Item> newItems, oldItems;
  int newStartingIndex = -1, oldStartingIndex = -1;
};

// Not used so far: save files and the player's record tell of their changes themselves.
// Tells of every change that is made to a dictionary through it. It works on the very dictionary it was given. **A new
// key is only announced**: the owner of the dictionary hears of it, stores it, and may refuse.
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
  const TValue& operator[](const TKey& key) const { return dictionary->at(key); }  // throws when it is not there
  auto begin() const { return dictionary->begin(); }
  auto end() const { return dictionary->end(); }

  void Add(const TKey& key, const TValue& value) { AddWithNotification(key, value); }
  void Set(const TKey& key, const TValue& value) { UpdateWithNotification(key, value); }
  bool Remove(const TKey& key) { return RemoveWithNotification(key); }

  void AddWithNotification(const TKey& key, const TValue& value) {
    if (ContainsKey(key)) return UpdateWithNotification(key, value);
    Tell({CollectionChangedAction::Add, {{key, value}}, {}});
  }

  void UpdateWithNotification(const TKey& key, const TValue& value) {
    if (!ContainsKey(key)) return AddWithNotification(key, value);
    TValue old = std::exchange((*dictionary)[key], value);
    Tell({CollectionChangedAction::Replace, {{key, value}}, {{key, std::move(old)}}});
  }

  bool RemoveWithNotification(const TKey& key) {
    if (!ContainsKey(key)) return false;
    Pair old{key, dictionary->at(key)};
    dictionary->erase(key);
    Tell({CollectionChangedAction::Remove, {}, {std::move(old)}});
    return true;
  }

  void Clear() {
    dictionary->clear();
    Tell({});
  }

 private:
  void Tell(const Change& change) {
    CollectionChanged.Raise(*this, change);
    if (change.action != CollectionChangedAction::Replace)
      for (const char* property : {"Count", "Keys"}) PropertyChanged.Raise(*this, property);
    PropertyChanged.Raise(*this, "Values");
  }

  std::shared_ptr<Dictionary> dictionary;
};
