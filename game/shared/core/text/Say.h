#pragma once
#include "engine/base/Format.h"
#include "game/shared/core/text/LocalizationManager.h"

// Translates a sentence into the player's language. The English sentence is its tag in the text tables:
//   Say("Zone {0} Complete!", zone + 1)
// To choose between two sentences, write two calls instead of one with `?:` in it: the test that looks for missing
// translations only finds a sentence that directly follows the opening bracket.
template <class... Values>
std::string Say(const std::string& english, const Values&... values) {
  return Format(LocalizationManager::Translate(english, english), values...);
}

// Marks a sentence that is stored first and passed to Say() later, so that the same test finds it:
//   constexpr const char* first = ToSay("Select a Mission");
constexpr const char* ToSay(const char* english) { return english; }

// Like Say(), for a sentence whose tag is not its English text:
//   SayTagged("EventEndsInText", "Event ends in {0}", left)
// The tables are used for English, too: `english` is only a fallback for texts that are missing there.
template <class... Values>
std::string SayTagged(const std::string& tag, const std::string& english, const Values&... values) {
  return Format(LocalizationManager::Translate(tag, english), values...);
}
