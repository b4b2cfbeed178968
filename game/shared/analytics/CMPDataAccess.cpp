/*
 * Reads the stored answers to the consent form as text or numbers, and passes the storage choice
 * on to the analytics service. The named getters go through GetString and GetInt, which ask for
 * the value on each call and fall back to a default. SetConsent stands apart: it works only from
 * the status and the digits that its caller hands in.
 */
#include "game/shared/analytics/CMPDataAccess.h"

#include "engine/base/Format.h"
#include "services/Analytics.h"

namespace StandardModules::Analytics {

std::string CMPDataAccess::GetString(const std::string& key, const std::string& defaultValue) {
  return Consent::Value(key).value_or(defaultValue);
}
// Falls back to the default both when the key is missing and when its text isn't a number.
int CMPDataAccess::GetInt(const std::string& key, int defaultValue) {
  const auto value = Consent::Value(key);
  return value ? int(ParseNumber(*value).value_or(defaultValue)) : defaultValue;
}

// The text has one digit per vendor, so 10110 gives 3 and an empty text gives 0.
int CMPDataAccess::GetNumberOfConsentedNetworks() {
  const std::string vendors = GetVendorConsents();
  return int(std::count(vendors.begin(), vendors.end(), '1'));
}

// A text of 0000 still counts as an answer, since only blank text and the two empty JSON forms
// mean that there is none.
bool CMPDataAccess::GetUserWasUMPed() {
  const std::string answers = GetSpecialFeaturesOptIns();
  return !Trimmed(answers).empty() && answers != "{}" && answers != "[]";
}

std::string CMPDataAccess::GetHumanReadableTCString() {
  const std::pair<const char*, std::string> values[] = {
      {"CmpSdkID", std::to_string(GetCmpSdkID())},
      {"CmpSdkVersion", std::to_string(GetCmpSdkVersion())},
      {"PolicyVersion", std::to_string(GetPolicyVersion())},
      {"gdprApplies", std::to_string(GetGDPRApplicability())},
      {"PublisherCC", GetPublisherCC()},
      {"PurposeOneTreatment", std::to_string(GetPurposeOneTreatment())},
      {"UseNonStandardTexts", std::to_string(GetUseNonStandardTexts())},
      {"TCString", GetTCString()},
      {"VendorConsents", GetVendorConsents()},
      {"VendorLegitimateInterests", GetVendorLegitimateInterests()},
      {"PurposeConsents", GetPurposeConsents()},
      {"PurposeLegitimateInterests", GetPurposeLegitimateInterests()},
      {"SpecialFeaturesOptIns", GetSpecialFeaturesOptIns()},
      {"PublisherRestrictions", GetPublisherRestrictions(0)},
      {"PublisherConsent", GetPublisherConsent()},
      {"PublisherLegitimateInterests", GetPublisherLegitimateInterests()},
      {"PublisherCustomPurposesConsents", GetPublisherCustomPurposesConsents()},
      {"PublisherCustomPurposesLegitimateInterests", GetPublisherCustomPurposesLegitimateInterests()}};
  std::string text = "Human readable UMP TC String: ";
  for (const auto& [name, value] : values) text += fmt::format("\nIABTCF_{}: {}", name, value);
  return text;
}

}  // namespace StandardModules::Analytics

// Required and Obtained depend on the first digit, so 0111 and an empty text both deny.
// NotRequired grants without looking at the text, and other statuses deny.
void QvFirebaseController::SetConsent(Consent::Status consentStatus, const std::string& purposeConsentStr) {
  const bool asked = consentStatus == Consent::Status::Required || consentStatus == Consent::Status::Obtained;
  // The first digit says whether the player allows data to be stored on the device.
  const bool granted = asked ? purposeConsentStr.starts_with('1') : consentStatus == Consent::Status::NotRequired;
  services::Analytics::SetConsent(/*analyticsStorage*/ granted, /*adStorage*/ granted);
}
