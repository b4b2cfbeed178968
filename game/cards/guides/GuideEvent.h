#pragma once
#include <span>

#include "game/cards/guides/MenuTutorialController.h"

class StandardUIController;

// An event of a guide's step while it runs, such as "point at the shop" or "grant gems": with its parameters, its
// guide, and the objects that the player's last action was about. The handlers are in GuidePointing.cpp,
// GuideMatches.cpp, GuideRewards.cpp and GuideMenus.cpp.
struct GuideEvent {
  using Type = TutorialDB::TutorialEventType;
  using Asset = TutorialDB::TutorialAssetTiming;

  MenuTutorial& guide;
  MenuTutorialController& controller;
  const TutorialDB::TutorialEvent& event;
  const MenuTutorial::Objects& objects;
  StandardUIController* menu;  // null if no menu is open

  // Parameters. Missing ones return the fallback, and so do invalid numbers and enum values.
  bool Has(size_t count) const { return event.eventParams.size() >= count; }
  bool Needs(size_t count) const;  // same, but logs an error if there are fewer
  std::string Text(size_t i) const { return Has(i + 1) ? event.eventParams[i] : ""; }
  int ReadInt(size_t i, int fallback = 0) const;
  float ReadFloat(size_t i, float fallback = 0) const;
  bool ReadBool(size_t i, bool fallback = false) const;
  vec2 ReadVec2(size_t i, vec2 fallback = vec2(0)) const;  // the fallback unless both numbers are given
  std::vector<int> List(size_t i) const;                   // numbers such as "5_9_12"
  template <class E>
  E ReadEnum(size_t i, E fallback) const {  // a value of an enum
    const std::optional<E> value = Parse<E>(Text(i));
    if (!value && Has(i + 1)) LogError("[Guides] {} does not know {}", NameOf(event.eventType), Text(i));
    return value.value_or(fallback);
  }
  // Text number `which` of this event: its tag or, if the game isn't localised, the text in parameter `param`.
  std::string Words(int which, size_t param) const;

  template <class T>
  T* First() const {  // the object that the player's action was about
    return objects.empty() ? nullptr : dynamic_cast<T*>(objects[0].Get());
  }
  void AddCleanUp(void (MenuTutorial::*cleanUp)()) const { guide.onAdvanceTutorialE.Add(&guide, cleanUp); }
  void Say(const std::string& words, vec2 position) const;  // in the speech bubble

  struct Handler {
    Type type;
    void (*run)(const GuideEvent&);
  };
  static std::span<const Handler> Pointing();
  static std::span<const Handler> Matches();
  static std::span<const Handler> Rewards();
  static std::span<const Handler> Menus();
  static const Handler* HandlerOf(Type type);  // null if such events do nothing
};
