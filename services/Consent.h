#pragma once
#include <optional>
#include <string>
#include <vector>

#include "services/Answers.h"

namespace services {

// Shows the form that asks how the player's data may be used, and keeps the answers.
class Consent {
 public:
  enum class Status { Unknown, Required, NotRequired, Obtained };
  struct Problem {
    int code = 0;
    std::string message;
  };
  // These tasks return the problem, or nothing if there was none. Update() finds out whether the player has to be
  // asked, so call it first. This version ignores its arguments.
  static engine::Task<std::optional<Problem>> Update(int geography, std::vector<std::string> testDevices);
  static engine::Task<std::optional<Problem>> ShowIfRequired();
  static engine::Task<std::optional<Problem>> ShowPrivacyOptions();
  static Status CurrentStatus();
  static Status PrivacyOptions();  // Required if the game has to let the player change their answers
  static bool MayRequestAds();
  // An answer in the format of the advertising industry, by key ("IABTCF_PurposeConsents"). Returns nothing if there is
  // no such answer.
  static std::optional<std::string> Value(std::string_view key);
  static void Reset();
};

}  // namespace services
