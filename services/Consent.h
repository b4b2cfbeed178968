#pragma once
#include <optional>
#include <string>
#include <vector>

#include "services/Answers.h"

namespace services {

// The form that asks what may be done with the player's data, and what was answered.
class Consent {
 public:
  enum class Status { Unknown, Required, NotRequired, Obtained };
  struct Problem {
    int code = 0;
    std::string message;
  };
  static engine::Task<std::optional<Problem>> Update(int geography, std::vector<std::string> testDevices);
  static engine::Task<std::optional<Problem>> ShowIfRequired();
  static engine::Task<std::optional<Problem>> ShowPrivacyOptions();
  static Status CurrentStatus();
  static Status PrivacyOptions();  // Required: the player must be able to change his answers
  static bool MayRequestAds();
  // The answers in the advertising trade's own texts ("IABTCF_PurposeConsents"); none when there is no such answer.
  static std::optional<std::string> Value(std::string_view key);
  static void Reset();
};

}  // namespace services
