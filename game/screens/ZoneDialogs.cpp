// What the player is told about zones and offers.
#include "game/core/text/LocalizationManager.h"
#include "game/gameplay/GameplayManager.h"
#include "game/save/player/PlayerData.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/MissionScreen.h"

namespace {

using Imagetype = GenericPopupImagePanel::Imagetype;
using Data = PopupMessage::GenericPopupData;

constexpr int zones = 6;
constexpr Imagetype lineUps[zones] = {Imagetype::Tier2LineUp, Imagetype::Tier2LineUp, Imagetype::Tier3LineUp,
                                      Imagetype::Tier4LineUp, Imagetype::Tier5LineUp, Imagetype::Tier6LineUp};
constexpr Imagetype sales[zones] = {Imagetype::GrandSale,  Imagetype::SaleArtA,   Imagetype::SaleArtB,
                                    Imagetype::eTruckSale, Imagetype::HotrodSale, Imagetype::SaleArtC};
constexpr const char* unlockTriggers[] = {"Tier1", "Tier2", "Tier3", "Tier4", "Tier7"};  // by zone

Imagetype PictureOf(const Imagetype (&pictures)[zones], int zone) {
  return zone >= 0 && zone < zones ? pictures[zone] : Imagetype::Tier2LineUp;
}

int Zone() { return PlayerInfo::Instance()->CurrentZoneId(); }

std::string Replaced(std::string text, const std::string& what, int number) {
  if (const size_t at = text.find(what); at != std::string::npos) text.replace(at, what.size(), std::to_string(number));
  return text;
}

Data OkData(const std::string& description, const std::string& button, Imagetype picture = Imagetype::None) {
  Data data;
  data.buttonType = PopupMessage::ButtonType::Ok;
  data.description = description;
  data.okText = button;
  data.imagetype = picture;
  return data;
}

}  // namespace

void CanvasManager::ShowZoneCompleteddDialog() {
  ShowOKMessagePopup(fmt::format("Zone {} Complete!", Zone() + 1), false, "NEXT");
}

void CanvasManager::ShowReturnToPreviousZoneDialog() {
  ShowOKMessagePopup(fmt::format("Zone {0} Requires a <sprite=\"TierIcons\" index={0} > Car.", Zone() + 1), false,
                     fmt::format("BACK TO ZONE {}", Zone()), {this, [this] {
                                                                if (missionScreenUI)
                                                                  missionScreenUI->OnPreviousZoneClick();
                                                              }});
}

void CanvasManager::ShowNewZoneUnlocked() {
  PlayerInfo& player = *PlayerInfo::Instance();
  const int zone = Zone();
  if (player.LastPlayedZoneIdClip() >= zone) return;
  player.userData->lastPlayedZoneIdClip = zone;
  if (size_t(zone) < std::size(unlockTriggers) && areaUnlockedScreen) {
    areaUnlockedScreen->SetActive(true);
    if (auto* clips = areaUnlockedScreen->GetInChildren<Animator>()) clips->SetTrigger(unlockTriggers[zone]);
  }
  Run([this]() -> Routine {
    co_await Seconds(11);
    Show(areaUnlockedScreen.Get(), false);
    // Whoever has begun a race meanwhile reads it afterwards.
    co_await Until([this] { return currentUIState != UIState::GAMEPLAY; });
    ShowBuyNewCarForZoneSecondDialog();
  });
}

void CanvasManager::ShowBuyNewCarForZoneSecondDialog() {
  if (!popupMessage) return;
  const int zone = Zone();
  const bool owns = PlayerInfo::Instance()->GetOwnsCarInTier(zone);
  Data data;
  if (owns && zone == 0) {
    data = OkData("<b>Rule the City!</b>\nComplete missions, defeat bosses to unlock new cars and areas!", "Drive",
                  Imagetype::GuideA);
    data.okHandler = Answer({this, [] { GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE); }});
  } else if (owns) {
    data = OkData(fmt::format("Welcome to Zone {}", zone + 1), "Race", PictureOf(lineUps, zone));
    data.okHandler = Answer({});
  } else {
    data = OkData(fmt::format("Welcome to Zone {0}! You will need a <sprite=\"TierIcons\" index={0}> Car.", zone + 1),
                  "Garage", PictureOf(lineUps, zone));
    data.okHandler = Answer({this, [] {
                               const GameStateData offer(true, false, false);
                               GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE, offer);
                             }});
  }
  popupMessage->OpenImagePopup(data);
}

void CanvasManager::ShowCarOnSalePopup() {
  if (!popupMessage) return;
  Data data = OkData("", "Okay", PictureOf(sales, Zone()));
  data.okHandler = Answer({});
  popupMessage->OpenImagePopup(data);
}

void CanvasManager::ShowOfferLeaveWarningPopup() {
  AskYesNoPopup("50% Off Sale will expire \n if you leave the Garage.", "Garage", {}, "Leave Anyway",
                {this, [this] {
                   NotifyTopbarForOffer(false);
                   GameplayManager::Instance()->ChangeState(GameState::IN_MISSION_SCREEN);
                 }});
}

void CanvasManager::ShowSelectOtherMission(const std::string& overrideText) {
  if (!popupMessage) return;
  Data data = OkData(
      overrideText.empty() ? "You'll need to make some cash and Upgrade your Car to challenge me!" : overrideText,
      "SELECT ANOTHER MISSION", Imagetype::GrandBoss);
  data.okHandler = Answer({});
  popupMessage->OpenImagePopup(data);
}

void CanvasManager::ShowUpgradeCarToBeatTutorialThreePopup() {
  ShowOKMessagePopup("You need to upgrade your car to beat the Boss!", false, "Upgrade",
                     {this, [this] { SetActiveUpgradeShop(true, UIState::GARAGE); }});
}

void CanvasManager::ShowWatchAdForZoneUnlockPopup(Action<> onAccept, bool denied, int targetZone) {
  if (denied)
    return ShowOKMessagePopup(Replaced("You must unlock zone %zone% first!", "%zone%", targetZone), false, "Close");
  AskCustomYesNoButton(Replaced("Watch an ad to explore zone %zone%?", "%zone%", targetZone + 1), "Sure!",
                       std::move(onAccept), "Race Pass", {this, [this] { ShowRacePassPurchasePopup("zone_unlock"); }},
                       "No Thanks!", {}, Imagetype::None);
}

void CanvasManager::ShowNoAdsAvailable(Action<> onClose) {
  ShowOKMessagePopup("Sorry, there are no ads available right now! Please try again.", false, "Close",
                     std::move(onClose));
}

void CanvasManager::AskGaragePopup(const std::string& message, bool) {
  AskYesNoPopup(
      message, "GARAGE",
      {this,
       [] { GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE, GameStateData(false, false, false)); }},
      "CHANGE MISSION", {});
}
