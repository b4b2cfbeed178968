// Dialogs about zones and offers
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/screens/TopMenuBar.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/shared/core/EventManager.h"
#include "game/shared/core/text/Say.h"

namespace {

using Imagetype = GenericPopupImagePanel::Imagetype;
using Data = PopupMessage::GenericPopupData;

// Pictures by zone. The first zone has no line-up of its own.
constexpr int zoneCount = MissionDataManager::MaxZoneCount;
constexpr Imagetype lineUpPictures[] = {Imagetype::Tier2LineUp, Imagetype::Tier2LineUp, Imagetype::Tier3LineUp,
                                        Imagetype::Tier4LineUp, Imagetype::Tier5LineUp, Imagetype::Tier6LineUp};
// Each shows the car that is on sale in that zone; shop_test.cpp checks this.
constexpr Imagetype salePictures[] = {Imagetype::GrandSale,  Imagetype::SaleArtA,   Imagetype::SaleArtB,
                                      Imagetype::eTruckSale, Imagetype::HotrodSale, Imagetype::SaleArtC};
// Animation triggers of the card that announces a new zone (content/clips/zone_unlocked.json). The last zone has none.
constexpr const char* unlockTriggers[] = {"Tier1", "Tier2", "Tier3", "Tier4", "Tier7"};
static_assert(std::size(lineUpPictures) == zoneCount && std::size(salePictures) == zoneCount &&
              std::size(unlockTriggers) == zoneCount - 1);

Imagetype PictureOf(const Imagetype (&pictures)[zoneCount], int zone) {
  return zone >= 0 && zone < zoneCount ? pictures[zone] : Imagetype::Tier2LineUp;
}

int Zone() { return PlayerInfo::Instance()->CurrentZoneId(); }

// Opens the welcome to a new zone after its card. If the player has started a race or a purchase by then, the welcome
// opens later.
Routine WelcomeAfterCard() {
  constexpr float welcomeDelay = 11;  // seconds; the card has faded out long before
  co_await Seconds(welcomeDelay);
  if (CanvasManager* canvas = CanvasManager::IfAvailable()) ShowPart(canvas->areaUnlockedScreen, false);
  ScreenQueue::QueueDueWindows();
}

// A new zone offers one of its cars at half price. Returns whether the player hasn't seen that offer yet, because they
// quit before the welcome to the zone.
bool SaleIsDue() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int zone = Zone();
  return player.LastPlayedZoneIdClip() < zone && player.IsZoneCleared(zone - 1) && !player.GetOwnsCarInTier(zone);
}

// Opens the garage: at the car on sale if there is one, otherwise at the cars of this zone if the player has none.
void GoToCarsOfZone() {
  const bool sale = SaleIsDue();
  if (sale) PlayerInfo::Instance()->userData->lastPlayedZoneIdClip = Zone();
  GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE,
                                           sale ? GameStateData::ToOffer() : GameStateData::ToGarage());
}

bool CanBuyCarOfZone() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool sale = SaleIsDue();
  return std::ranges::any_of(CarDataManager::Instance()->GetPlayableCarsOfTier(Zone()), [&](const CarDataInfo* car) {
    return player.carUpgradeTotal >= car->UnlocksAt &&
           (player.CanBuyCar(car->Id, ResourceType::Coin) || player.CanBuyCar(car->Id, ResourceType::Diamond) ||
            (sale && player.CanBuyOfferCar(car->Id, ResourceType::Diamond)));
  });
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
  if (!popupMessage) return;
  const int nextZone = Zone() + 1;  // players count zones from 1, so this is also the number of the completed zone
  const std::string done = "<b>" + Say("Zone {0} Complete!", nextZone) + "</b>\n";
  if (nextZone >= zoneCount) {
    Data data = OkData(done + Say("The whole city is yours."), Say("OKAY"), Imagetype::GuideA);
    data.okHandler = Answer({});
    return popupMessage->OpenImagePopup(data);
  }
  Data data = OkData(done + Say("New streets and new rivals are waiting."), Say("NEXT"), lineUpPictures[nextZone]);
  data.okHandler = Answer({this, [] {
                             CanvasManager& canvas = *CanvasManager::Instance();
                             if (canvas.missionScreenUI) canvas.missionScreenUI->OnNextZoneClick();
                           }});
  popupMessage->OpenImagePopup(data);
}

// The first answer leads to the garage if the player can buy a car there, and otherwise to the previous zone, to earn
// money. The back key chooses neither.
void CanvasManager::ShowReturnToPreviousZoneDialog() {
  const std::string question = Say("Zone {0} Requires a <sprite=\"TierIcons\" index={0} > Car.", Zone() + 1);
  const std::string garage = Say("GARAGE"), back = Say("BACK TO ZONE {0}", Zone());
  const Action<> toGarage(this, &GoToCarsOfZone);
  const Action<> goBack(this, [this] {
    if (missionScreenUI) missionScreenUI->OnPreviousZoneClick();
  });
  if (CanBuyCarOfZone())
    WarnPopup(question, garage, toGarage, back, goBack);
  else
    WarnPopup(question, back, goBack, garage, toGarage);
}

void CanvasManager::ShowNewZoneUnlocked() {
  PlayerInfo& player = *PlayerInfo::Instance();
  const int zone = Zone();
  if (player.LastPlayedZoneIdClip() >= zone) return;
  if (size_t(zone) < std::size(unlockTriggers) && areaUnlockedScreen) {
    areaUnlockedScreen->SetActive(true);
    if (auto* clips = areaUnlockedScreen->GetInChildren<Animator>()) clips->SetTrigger(unlockTriggers[zone]);
  }
  // Only after the card: this immediately notifies UpgradeBadge, which asks its own question unless the card is
  // visible.
  player.userData->lastPlayedZoneIdClip = zone;
  ScreenQueue::ScheduleWelcome(zone);
  player.Run(WelcomeAfterCard());  // the canvas stops its own routines when a mission ends
}

void CanvasManager::ShowBuyNewCarForZoneSecondDialog(int zone) {
  if (!popupMessage) return;
  const bool owns = PlayerInfo::Instance()->GetOwnsCarInTier(zone);
  Log("ShowBuyNewCarForZoneSecondDialog called. CurrentZoneId: {}, GetOwnsCarInTier: {}", zone, owns);
  Data data;
  if (owns && zone == 0) {
    data = OkData(Say("<b>Rule the City!</b>\nComplete missions, defeat bosses to unlock new cars and areas!"),
                  Say("Drive"), Imagetype::GuideA);
    data.okHandler = Answer({this, [] { GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE); }});
  } else if (owns) {
    data = OkData(Say("Welcome to Zone {0}", zone + 1), Say("Race"), PictureOf(lineUpPictures, zone));
    data.okHandler = Answer({});
  } else {
    data = OkData(Say("Welcome to Zone {0}! You will need a <sprite=\"TierIcons\" index={0}> Car.", zone + 1),
                  Say("Garage"), PictureOf(lineUpPictures, zone));
    // By now the map may show the next zone, which is locked.
    data.okHandler = Answer({this, [zone] {
                               PlayerInfo::Instance()->userData->currentZoneId = zone;
                               GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE, GameStateData::ToOffer());
                             }});
  }
  // Only the answer marks the welcome as read, so a player who quits before that sees it again.
  data.okHandler = {this, [answer = data.okHandler] {
                      ScreenQueue::MarkWelcomeRead();
                      answer();
                    }};
  popupMessage->OpenImagePopup(data);
}

void CanvasManager::ShowCarOnSalePopup() {
  if (!popupMessage) return;
  Data data = OkData("", Say("Okay"), PictureOf(salePictures, Zone()));
  data.okHandler = Answer({});
  popupMessage->OpenImagePopup(data);
}

void CanvasManager::ShowOfferLeaveWarningPopup(Action<> leave) {
  WarnPopup(Say("50% Off Sale will expire \n if you leave the Garage."), Say("Garage"), {}, Say("Leave Anyway"),
            {this, [this, leave = std::move(leave)] {
               NotifyTopbarForOffer(false);
               if (leave) return leave();
               GameplayManager::Instance()->ChangeState(GameState::IN_MISSION_SCREEN);
             }});
}

bool CanvasManager::AskBeforeSaleEnds(Action<> leave) {
  const TopMenuBar* bar = TopMenuUI() ? TopMenuUI()->Get<TopMenuBar>() : nullptr;
  if (!bar || !bar->isOfferInGarage) return false;
  ShowOfferLeaveWarningPopup(std::move(leave));
  return true;
}

void CanvasManager::ShowSelectOtherMission(const MissionData& boss, const std::string& overrideText) {
  if (!popupMessage) return;
  refusingBoss->Show(boss, /*line*/ "");
  Data data = OkData(
      overrideText.empty() ? Say("You'll need to make some cash and Upgrade your Car to challenge me!") : overrideText,
      Say("SELECT ANOTHER MISSION"), Imagetype::GrandBoss);
  data.okHandler = Answer({});
  popupMessage->OpenImagePopup(data);
}

void CanvasManager::ShowUpgradeCarToBeatTutorialThreePopup() {
  ShowOKMessagePopup(Say("You need to upgrade your car to beat the Boss!"), /*showFinger*/ false, Say("Upgrade"),
                     {this, [this] {
                        SetActiveUpgradeShop(true, UIState::GARAGE);
                        Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::UpgradeScreenOpened);
                      }});
}

void CanvasManager::ShowWatchAdForZoneUnlockPopup(Action<> onAccept, bool denied, int targetZone) {
  // Players count zones from 1, so for them `targetZone` is the number of the zone before it.
  if (denied)
    return ShowOKMessagePopup(Say("You must unlock zone {0} first!", targetZone), /*showFinger*/ false, Say("Close"));
  AskCustomYesNoButton(Say("Watch an ad to explore zone {0}?", targetZone + 1), Say("Sure!"), std::move(onAccept),
                       Say("Race Pass"), {this, [this] { ShowRacePassPurchasePopup("zone_unlock"); }},
                       Say("No Thanks!"), {}, Imagetype::None);
}

void CanvasManager::ShowNoAdsAvailable(Action<> onClose) {
  ShowOKMessagePopup(Say("Sorry, there are no ads available right now! Please try again."), /*showFinger*/ false,
                     Say("Close"), std::move(onClose));
}

void CanvasManager::AskGaragePopup(const std::string& message, bool) {
  AskYesNoPopup(message, Say("GARAGE"), {this, &GoToCarsOfZone}, Say("CHANGE MISSION"), {});
}
