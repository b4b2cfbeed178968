#pragma once
#include <span>

#include "game/cards/guides/MenuTutorialController.h"

class StandardUIController;

// One event of a step while it happens, and what it needs to know: its parameters, its guide, and what the report was
// about. The kinds of events lie in tables, by topic: GuidePointing, GuideMatches, GuideRewards, GuideMenus.
struct GuideDeed {
  using Type = TutorialDB::TutorialEventType;
  using Asset = TutorialDB::TutorialAssetTiming;

  MenuTutorial& guide;
  MenuTutorialController& controller;
  const TutorialDB::TutorialEvent& event;
  const MenuTutorial::Objects& objects;
  StandardUIController* menu;  // none while no menu is open

  // Parameters. What is missing or makes no sense gives the default.
  bool Has(size_t count) const { return event.eventParams.size() >= count; }
  bool Needs(size_t count) const;  // the same, and the log says it when there are fewer
  std::string Text(size_t i) const { return Has(i + 1) ? event.eventParams[i] : ""; }
  int Whole(size_t i, int otherwise = 0) const;
  float Number(size_t i, float otherwise = 0) const;
  bool Yes(size_t i, bool otherwise = false) const;
  vec2 Pair(size_t i, vec2 otherwise = vec2(0)) const;  // only if both are there
  std::vector<int> List(size_t i) const;                // "5_9_12"
  template <class E>
  E Named(size_t i, E otherwise) const {  // a value of an enum
    const std::optional<E> value = Parse<E>(Text(i));
    if (!value && Has(i + 1)) LogError("[Guides] {} does not know {}", NameOf(event.eventType), Text(i));
    return value.value_or(otherwise);
  }
  // What the player reads: the tag of the event's first, second or third text, or the parameter itself.
  std::string Words(int which, size_t param) const;

  template <class T>
  T* First() const {  // what the report was about
    return objects.empty() ? nullptr : dynamic_cast<T*>(objects[0].Get());
  }
  void WhenItMovesOn(void (MenuTutorial::*cleanUp)()) const { guide.onAdvanceTutorialE.Add(&guide, cleanUp); }
  void Say(const std::string& words, vec2 place) const;  // in the speech box

  struct Kind {
    Type type;
    void (*happen)(const GuideDeed&);
  };
  static std::span<const Kind> Pointing();
  static std::span<const Kind> Matches();
  static std::span<const Kind> Rewards();
  static std::span<const Kind> Menus();
  static const Kind* KindOf(Type type);  // none: nothing happens at such an event
};
