#include "services/Consent.h"

#include "engine/platform/Preferences.h"
#include "engine/platform/SystemDialog.h"
#include "services/Settings.h"

using engine::Preferences;

namespace services {
namespace {

using Outcome = std::optional<Consent::Problem>;
constexpr const char *consentService = "consent", *answerKey = "consent.answer";  // 1 yes, 0 no
constexpr int networks = 40, purposes = 11, specialFeatures = 2;  // the player allows or refuses all of them at once

bool updated = false;

engine::Task<Outcome> SimulateAnswer() {
  const auto task = engine::Task<Outcome>::Begin();
  Answers::Later(consentService, [task](const std::string& failure) {
    task.Complete(failure.empty() ? Outcome() : Outcome({1, failure}));
  });
  return task;
}

engine::Task<Outcome> AskPlayer() {
  const auto task = engine::Task<Outcome>::Begin();
  const auto onAnswer = [task](int yes) {
    return engine::Action<>([task, yes] {
      Preferences::SetInt(answerKey, yes);
      task.Complete({});
    });
  };
  engine::SystemDialog::Show("Your data", "May we use your data to show you ads you might like?", {"No", onAnswer(0)},
                             {"Yes", onAnswer(1)});
  return task;
}

}  // namespace

engine::Task<Outcome> Consent::Update(int, std::vector<std::string>) {
  const auto task = SimulateAnswer();
  task.Then([](const engine::Task<Outcome>& ended) { updated = !ended.Value().has_value(); });  // there was no problem
  return task;
}
engine::Task<Outcome> Consent::ShowIfRequired() {
  return CurrentStatus() == Status::Required ? AskPlayer() : SimulateAnswer();
}
engine::Task<Outcome> Consent::ShowPrivacyOptions() { return AskPlayer(); }

Consent::Status Consent::CurrentStatus() {
  if (Preferences::Has(answerKey)) return Status::Obtained;
  if (!updated) return Status::Unknown;
  return Settings::Get<bool>("consent.required") ? Status::Required : Status::NotRequired;
}
Consent::Status Consent::PrivacyOptions() {
  return CurrentStatus() == Status::Obtained ? Status::Required : CurrentStatus();
}
bool Consent::MayRequestAds() { return CurrentStatus() == Status::Obtained || CurrentStatus() == Status::NotRequired; }
std::optional<std::string> Consent::Value(std::string_view key) {
  if (!Preferences::Has(answerKey)) return {};
  const char answer = Preferences::GetInt(answerKey) ? '1' : '0';
  if (key == "IABTCF_PurposeConsents") return std::string(purposes, answer);
  if (key == "IABTCF_VendorConsents") return std::string(networks, answer);
  if (key == "IABTCF_SpecialFeaturesOptIns") return std::string(specialFeatures, answer);
  return {};
}
void Consent::Reset() { Preferences::Delete(answerKey); }

}  // namespace services
