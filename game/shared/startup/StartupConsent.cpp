// The player's consent to the use of their data, and attribution: which ad or partner the player came from.
#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"
#include "game/shared/analytics/CMPDataAccess.h"
#include "game/shared/core/SessionInfo.h"
#include "game/shared/core/utilities/DebugExtension.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/world/QvImmersiveAds.h"
#include "game/shared/startup/BuildInfo.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/StartupTracking.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Analytics.h"
#include "services/Cloud.h"
#include "services/CrashLog.h"
#include "services/Settings.h"
#include "services/SocialNetwork.h"

namespace {

// Ad networks that pay players to install games. The remote value listOfNetworkPartners can add others.
constexpr const char* INCENT_NETWORKS[] = {"tapjoy", "mistplay",  "adaction", "adgate",     "prodege",
                                           "tyrads", "influence", "adjoe",    "versemedia", "tiktok"};

constexpr const char* incentKey = "INCENT_USER";

// Splits a list that was typed by hand: trims spaces, and skips empty names.
std::vector<std::string> SplitNames(const std::string& list) {
  std::vector<std::string> names;
  for (const std::string& name : SplitAt(list, ','))
    if (const std::string_view bare = Trimmed(name); !bare.empty()) names.emplace_back(bare);
  return names;
}

void ApplyConsent() {
  QvFirebaseController::SetConsent(Consent::CurrentStatus(),
                                   StandardModules::Analytics::CMPDataAccess::GetPurposeConsents());
}

}  // namespace

// Starts the social network's library. The game is paused while the network's own window is open.
void QvGameManager::InitFlowAll() {
  const auto gameShown = [this](bool isShown) {
    if (isShown)
      socialNetworkHold.Release();
    else
      socialNetworkHold.Hold();
  };
  SocialNetwork::Initialize(gameShown).Then([](const Task<>& started) {
    if (started.Succeeded()) return SocialNetwork::ActivateApp();
    LogError("[Startup] The social network could not be started: {}", started.Error());
  });
}

void QvGameManager::RequestConsent() {
  // An earlier answer counts from the first event on, even if the check below fails.
  if (Consent::CurrentStatus() == Consent::Status::Obtained) ApplyConsent();
  const std::string stored = Preferences::GetString(consentTestDevicesKey);
  auto devices = Settings::Get<std::vector<std::string>>("consent.testDevices");
  if (!stored.empty()) Guard("[Startup] consent test devices", [&] { FromText(stored, "test devices", devices); });
  const int geography = QvPrefs::GetInt("DebugUMPGeography");
  Log("UMP Consent Debug Settings: DebugGeography: {}, TestDeviceHashedIDs: {}", geography, fmt::join(devices, ", "));
  Consent::Update(geography, devices).Then([self = Ref(this)](const Task<std::optional<Consent::Problem>>& update) {
    if (self) self->Run(self->OnConsentInfoUpdated(update.Value()));
  });
}

Routine QvGameManager::OnConsentInfoUpdated(std::optional<Consent::Problem> consentError) {
  // The TrackingPrompt stage follows Ump although its number is smaller, but it ends in its first frame.
  while (stage < LoadingStage::Ump) co_await NextFrame();
  if (stage > LoadingStage::Ump) {
    LogWarning("UMP consent callback arrived after startup advanced to {}. Ignoring stale callback.", NameOf(stage));
    co_return;
  }
  Log("UMP Stage reached - Continuing with UMP flow");
  if (consentError) {
    Log("UMP Consent Error code: {}, message: {}", consentError->code, consentError->message);
    SetStage(LoadingStage::TrackingPrompt);
    StartupTracking::Instance()->UMPConsentComplete(false);
    co_return;
  }
  const std::optional<Consent::Problem> formError = co_await Consent::ShowIfRequired();
  EndConsent(LoadingStage::TrackingPrompt);
  if (formError)
    LogError("Failed to load consent form. Error code: {}, message: {}", formError->code, formError->message);
  else if (!Consent::MayRequestAds())
    LogError(
        "UMP ConsentInformation CanRequestAds failed - Not sure what to do here since I never got this case in "
        "testing");
  else
    QvImmersiveAds::InitializeImmersiveAds();
}

void QvGameManager::EndConsent(LoadingStage next) {
  // A player who takes long to read may answer after this stage has ended.
  if (stage == LoadingStage::Ump) SetStage(next);
  ApplyConsent();
  StartupTracking::Instance()->UMPConsentComplete(true);
}

Routine QvGameManager::InitAttribtionPartner() {
  Attribution::Start start;
  start.appToken = Settings::Text("attribution.appToken");
  start.sandbox = standardmodules::Utils::EditorUtils::IsDevMode();
  start.succeeded = [](const std::string& message, const std::string&, const std::string& time) {
    Log("[Adjust] Session Success: {} : {} ", message, time);
  };
  start.failed = [](const std::string& message) { Log("[Adjust] Session recording failed. Response: {}", message); };
  start.originChanged = {this, &QvGameManager::HandleAdjustAttribution};
  if (!adjustTrackerToken.empty() && enableAdjustPreinstallTracking) start.preinstallFile = "../EngagementFile.xml";
  Attribution::Begin(start);
  co_await NextFrame();

  const auto analyticsId = Analytics::InstanceId();  // requested first, because the event about the origin needs it
  const auto origin = Attribution::FindOrigin();
  const auto deviceId = Attribution::DeviceId();
  firebaseInstallId = Cloud::InstallationId();
  analyticsId.Then([self = Ref(this)](const Task<std::string>& id) {
    if (self && id.Succeeded()) self->firebaseID = id.Value();
    if (!id.Succeeded()) LogWarning("[Startup] no analytics id: {}", id.Error());
  });
  origin.Then([self = Ref(this)](const Task<std::optional<Attribution::Origin>>& found) {
    if (self && found.Succeeded()) self->HandleAdjustAttribution(found.Value());
  });
  deviceId.Then([self = Ref(this)](const Task<std::string>& id) {
    if (self) self->OnAdvertisingId(id.Succeeded() ? id.Value() : "");
  });
  co_await NextFrame();
  Run(InitNotification());
  if (IsIncentUser()) showAdsLevel = showAdsLevelIncent;
  LoadGame();
}

// The id is personal data, so it isn't logged.
void QvGameManager::OnAdvertisingId(const std::string& id) {
  if (id.empty()) return LogWarning("adjust returned null or empty adid!");
  Log("Adjust initialized with an adid.");
  adid = id;
  CrashLog::SetKey("adjustid", id);
  if (GrantVIPJson.find(id) == std::string::npos) return;
  Log("Granting ad-free because remote config override!");
  showAds = false;
}

void QvGameManager::HandleAdjustAttribution(const std::optional<Attribution::Origin>& attribution) {
  Log("ContinueAdjustInit : {}", attribution ? attribution->network : "");
  if (!attribution) return;
  Preferences::SetString("AdjustCampaign", attribution->campaign);
  Preferences::SetString("AdjustAdgroup", attribution->adGroup);
  SendAchievementEvent(attribution->network);
  if (attribution->network.empty()) return;
  std::vector<std::string> incentNetworks = SplitNames(listOfNetworkPartners);
  incentNetworks.insert(incentNetworks.end(), std::begin(INCENT_NETWORKS), std::end(INCENT_NETWORKS));
  const std::string network = LowerCase(attribution->network);
  const bool incentivised = std::any_of(incentNetworks.begin(), incentNetworks.end(), [&](const std::string& name) {
    return network.find(LowerCase(name)) != std::string::npos;
  });
  Preferences::SetInt(incentKey, incentivised);
  if (incentivised) showAdsLevel = showAdsLevelIncent;
}

// Nothing stores "ORGANIC_USER" so far, so nobody counts as having come from an ad. Players who did would see ads
// without a cooldown, see SkipsRules() in AdRules.cpp.
bool RunFacts::IsOrganicUser() const { return Preferences::GetInt("ORGANIC_USER", 1); }
bool RunFacts::IsIncentUser() const { return Preferences::GetInt(incentKey); }

void QvGameManager::SetSessionInfo(const std::string& deviceID) {
  const DeviceProfile& device = Device::Profile();
  const std::pair<const char*, std::string> facts[] = {
      {"commit", standardmodules::Scripts::BuildInfo::Load().commitHash},
      {"adjustAdID", deviceID},
      {"adid", adid},
      {"fcm", fcmToken},
      {"model", device.model},
      {"os", device.systemText},
      {"lang", device.language},
      {"bundles", ::AssetManager::BundleVersion()}};
  for (const auto& [key, value] : facts) SessionInfo::Set(key, value);
}
