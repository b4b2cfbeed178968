#pragma once
#include "engine/base/Format.h"
#include "game/shared/core/text/LocalizationManager.h"

// A sentence in the player's language. The English one is its tag in the tables:
//   Say("Zone {0} Complete!", zone + 1)
// Of two sentences to choose from, each gets its own Say() or ToSay(): the test of content finds only what stands right
// behind the bracket.
template <class... Values>
std::string Say(const std::string& english, const Values&... values) {
  return Format(LocalizationManager::Translate(english, english), values...);
}

// A sentence that reaches Say() as a value. So marked, the test of content looks for its translations, too:
//   constexpr const char* first = ToSay("Select a Mission");
constexpr const char* ToSay(const char* english) { return english; }

// The same for a sentence whose tag is not its English text:
//   SayTagged("EventEndsInText", "Event ends in {0}", left)
// English players read the tables, too: the words given here only stand in for a text that these lack.
template <class... Values>
std::string SayTagged(const std::string& tag, const std::string& english, const Values&... values) {
  return Format(LocalizationManager::Translate(tag, english), values...);
}
