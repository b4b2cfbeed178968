#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

// Small helpers for screens and game rules.
namespace StandardModule::ExtensionMethods {

bool IsNullWhiteSpaceOrEmptyJson(std::string_view text);

// How ToCustomString() formats a countdown: as "2d 05h", "3h 07m" or "0m 45s", in the player's language or a given one.
// Days are only shown if there are more than `minDays`.
struct CountdownStyle {
  bool showDaysAsHours = false;
  int minDays = 0;
  bool allowNegatives = false;
};
std::string ToCustomString(TimeSpan timeSpan, CountdownStyle style = {});
std::string ToCustomString(TimeSpan timeSpan, std::string_view languageCode, CountdownStyle style = {});

std::string DaysHoursMinutes(TimeSpan left);  // "06d 21h 14m", in the player's language

// Midnight at the start of the next such day of the week (0 = Sunday). If that is today, returns the one a week later.
DateTime Next(DateTime from, int dayOfWeek);

// A value that seeds random numbers, such as a nickname or a time in ticks.
struct Seed {
  int code;
  Seed(int number) : code(number) {}
  Seed(int64_t number);  // gives other results than the same number as an int
  Seed(std::string_view text);
  Seed(const char* text) : Seed(std::string_view(text)) {}
  Seed(const std::string& text) : Seed(std::string_view(text)) {}
};
int Hash(const std::vector<Seed>& seeds);  // the same in every run and on every device

// The same seeds always give the same number. Without seeds the number is random.
int Range(int minInclusive, int maxExclusive, const std::vector<Seed>& seeds = {});
float Range(float minInclusive, float maxExclusive, const std::vector<Seed>& seeds = {});

template <class T>
void Shuffle(std::vector<T>& list) {
  for (size_t n = list.size(); n > 1; --n) std::swap(list[Random::Range(0, int(n))], list[n - 1]);
}

// Overwrites an element, or appends the next one.
template <class T>
void Set(std::vector<T>& list, int index, T value) {
  if (index >= 0 && index < int(list.size()))
    list[index] = std::move(value);
  else if (index == int(list.size()))
    list.push_back(std::move(value));
  else
    LogError("Tried to set non-sequential index {}. Index should be <= {} and >= 0.", index, list.size());
}

// Reads the elements of a JSON array. Throws if the text isn't one: std::invalid_argument if its brackets are missing.
template <class T>
std::vector<T> GetJsonArray(std::string_view json) {
  if (json.empty()) throw std::invalid_argument("Json cannot be empty! (Did you mean to pass in \"[]\"?");
  if (!json.starts_with('[') || !json.ends_with(']'))
    throw std::invalid_argument("Json array must start with \"[\" and end with \"]\"!");
  std::vector<T> list;
  FromText(json, "array", list);
  return list;
}

}  // namespace StandardModule::ExtensionMethods
