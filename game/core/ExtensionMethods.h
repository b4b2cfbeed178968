#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// Small helpers that screens and rules share.
namespace StandardModule::ExtensionMethods {

bool IsNullWhiteSpaceOrEmptyJson(std::string_view text);

// The short text of a timer, "2d 05h" or "3h 07m" or "0m 45s", in the player's language or another. Days show only when
// there are more than `minDays`.
struct CountdownStyle {
  bool showDaysAsHours = false;
  int minDays = 0;
  bool allowNegatives = false;
};
std::string ToCustomString(TimeSpan timeSpan, CountdownStyle style = {});
std::string ToCustomString(TimeSpan timeSpan, std::string_view languageCode, CountdownStyle style = {});

// The same seeds give the same number, in every run.
int Range(int minInclusive, int maxExclusive, std::initializer_list<std::string> seeds);
float Range(float minInclusive, float maxExclusive, std::initializer_list<std::string> seeds);

template <class T>
void Shuffle(std::vector<T>& list) {
  for (size_t n = list.size(); n > 1; --n) std::swap(list[size_t(Random::Range(0, int(n)))], list[n - 1]);
}

// Overwrites an element or appends the next.
template <class T>
void Set(std::vector<T>& list, int index, T value) {
  if (index >= 0 && index < int(list.size()))
    list[size_t(index)] = std::move(value);
  else if (index == int(list.size()))
    list.push_back(std::move(value));
  else
    LogError("Tried to set non-sequential index {}. Index should be <= {} and >= 0.", index, list.size());
}

}  // namespace StandardModule::ExtensionMethods
