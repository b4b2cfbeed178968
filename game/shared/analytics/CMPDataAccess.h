#pragma once
#include "game/Game.h"
#include "services/Consent.h"

namespace StandardModules::Analytics {

// The player's answers to the consent form, which a consent management platform (CMP) shows. The keys are those that
// the advertising industry has agreed on. −1 and "AA" mean that a value is unknown.
struct CMPDataAccess {
  static int GetInt(const std::string& key, int defaultValue);
  static std::string GetString(const std::string& key, const std::string& defaultValue = {});

  static int GetCmpSdkID() { return GetInt("IABTCF_CmpSdkID", -1); }
  static int GetCmpSdkVersion() { return GetInt("IABTCF_CmpSdkVersion", -1); }
  static int GetPolicyVersion() { return GetInt("IABTCF_PolicyVersion", -1); }
  static int GetGDPRApplicability() { return GetInt("IABTCF_gdprApplies", -1); }
  static std::string GetPublisherCC() { return GetString("IABTCF_PublisherCC", "AA"); }
  static int GetPurposeOneTreatment() { return GetInt("IABTCF_PurposeOneTreatment", 0); }
  static int GetUseNonStandardTexts() { return GetInt("IABTCF_UseNonStandardTexts", 0); }
  static std::string GetTCString() { return GetString("IABTCF_TCString"); }
  static std::string GetVendorConsents() { return GetString("IABTCF_VendorConsents"); }
  static std::string GetVendorLegitimateInterests() { return GetString("IABTCF_VendorLegitimateInterests"); }
  static std::string GetPurposeConsents() { return GetString("IABTCF_PurposeConsents"); }
  static std::string GetPurposeLegitimateInterests() { return GetString("IABTCF_PurposeLegitimateInterests"); }
  static std::string GetSpecialFeaturesOptIns() { return GetString("IABTCF_SpecialFeaturesOptIns"); }
  static std::string GetPublisherRestrictions(int id) {
    return GetString(fmt::format("IABTCF_PublisherRestrictions{}", id));
  }
  static std::string GetPublisherConsent() { return GetString("IABTCF_PublisherConsent"); }
  static std::string GetPublisherLegitimateInterests() { return GetString("IABTCF_PublisherLegitimateInterests"); }
  static std::string GetPublisherCustomPurposesConsents() {
    return GetString("IABTCF_PublisherCustomPurposesConsents");
  }
  static std::string GetPublisherCustomPurposesLegitimateInterests() {
    return GetString("IABTCF_PublisherCustomPurposesLegitimateInterests");
  }

  static int GetNumberOfConsentedNetworks();
  static bool GetUserWasUMPed();  // whether the player has answered the consent form
  static std::string GetHumanReadableTCString();
};

}  // namespace StandardModules::Analytics

// Tells the analytics service what the player allows it to store.
struct QvFirebaseController {
  static void SetConsent(Consent::Status consentStatus, const std::string& purposeConsentStr);
};
