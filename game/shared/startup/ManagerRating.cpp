#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Device.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/RatingPanel.h"
#include "game/shared/ui/RatePromptGate.h"
#include "services/Reviews.h"
#include "services/Settings.h"

// Asks for a rating, and finds the links to the game's pages in the store that installed it.
namespace {

// The store that each installer belongs to. `store.pages` in settings.json uses the same names.
constexpr std::pair<std::string_view, const char*> storeOfInstaller[] = {
    {"com.amazon.venezia", "Amazon Appstore"},
    {"com.sec.android.app.samsungapps", "Samsung Galaxy Apps"},
    {"com.huawei.appmarket", "Huawei"},
    {"com.xiaomi.market", "Xiaomi"},
    {"com.oppo.market", "Oppo"},
    {"com.lenovo.leos.appstore", "Lenovo"},
    {"com.asus.appmarket", "Asus"},
    {"com.nvidia.nvgamestore", "Nvidia"},
    {"com.zing.zalo", "Zalo"},
    {"com.microsoft.windowsstore", "Windows Store"},
    {"com.apple.appstore", "Apple App Store"}};

// Reads a link from the settings. {0} stands for the application id, {1} for the id in Apple's store.
std::string StoreLink(const std::string& kind, const std::string& store) {
  return Format(Settings::Text("store." + kind + "." + store), Device::applicationId, Settings::Text("store.appleId"));
}

std::string PreferConfigured(const char* caller, const std::string& link, const std::string& configured) {
  if (configured.empty() || configured == link) return link;
  LogError("New {}() got {} which is different than hardcoded {}. Returning hardcoded {} instead.", caller, link,
           configured, configured);
  return configured;
}

// Events have no column for error codes, so `grantBalance` contains it.
void SendRatingEvent(const char* type, const char* kind, int errorCode = 0) {
  StandardModule::PlayerStat::Report("Rating",
                                     {.counter = "rate_me", .type = type, .type_2 = kind, .grantBalance = errorCode});
}

}  // namespace

// Shows the game's own panel until it gets a good rating, so that only players who like the game are sent to the store.
void QvGameManager::ShowRatePopup(SceneObject* parentCanvasToShowFakePopup) {
  Log("Spawning Rate Popup. Real popup? {}", !parentCanvasToShowFakePopup);
  if (RatePromptGate::IsFakeReviewPopupShownAndroid()) {
    RatePromptGate::SetRatePopupCount(RatePromptGate::RatePopupCount() + 1);
    RatePromptGate::AskLater();
    SendRatingEvent("impression", "native");
    Run(RequestGoogleReview());
    return;
  }
  SendRatingEvent("impression", "fake");
  const bool isNewPanel = GetExperimentValue(RatingPanel::panelExperiment) == 1;
  const SceneObject* panel = Template::Load(isNewPanel ? "Prefabs/PanelAppRating_2025" : "Prefabs/PanelAppRating");
  if (panel) CopyObject(panel, parentCanvasToShowFakePopup ? parentCanvasToShowFakePopup : CreateRateCanvas());
}

// A canvas above all screens. It stays open until the player answers, even if the scene changes.
SceneObject* QvGameManager::CreateRateCanvas() {
  constexpr const char* name = "TempRateDialogCanvas";
  if (SceneObject* earlier = object->Child(name)) Destroy(earlier);
  SceneObject* canvas = CopyObject(Template::Load("ui/overlay"), object);
  canvas->name = name;
  constexpr int aboveAll = 999;
  canvas->Get<Canvas>()->layer = aboveAll;
  return canvas;
}

Routine QvGameManager::RequestGoogleReview() {
  Log("[Rating] Requesting a real Google Review popup...");
  const Task<int> request = Reviews::Request();
  co_await Until([request] { return request.Done(); });
  const int errorCode = request.Succeeded() ? request.Value() : 1;  // 0: the dialog is ready
  SendRatingEvent("rated_native", "", errorCode);
  if (errorCode) {
    LogError("[Rating] Error spawning real Google Review popup: {}", errorCode);
    co_return;
  }
  RatePromptGate::AskLater();
  co_await Reviews::Launch();
}

std::string QvGameManager::GetStoreName() {
  for (const auto& [installer, store] : storeOfInstaller)
    if (installer == Device::Profile().installer) return store;
  return "Google Play";
}

std::string QvGameManager::GetGameRatingLink() {
  const std::string store = GetStoreName(), review = StoreLink("reviews", store);
  const std::string link = review.empty() ? StoreLink("pages", store) : review;
  if (link.empty()) LogError("Unknown store name: {}", store);
  return PreferConfigured("GetGameRatingLink", link, gameRatingLink);
}
std::string QvGameManager::GetUpdateGameLink() {
  return PreferConfigured("GetUpdateGameLink", StoreLink("pages", GetStoreName()), updateGameLink);
}
