// Looks on while any script plays: purse, map and windows show what the player has.
#include "engine/base/Format.h"
#include "engine/draw/View.h"
#include "engine/play/PlayScript.h"
#include "game/driving/garage/panels/UpgradeBadge.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarLabel.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/crates/Shop2025CratesHandler.h"
#include "game/driving/progression/quests/QuestsScreen.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/progression/racepass/RacePassScreen.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/driving/screens/TopMenuBar.h"
#include "game/driving/screens/hud/PauseMenu.h"
#include "game/driving/screens/map/EntryPanel.h"
#include "game/driving/screens/map/MissionInfoPanel.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/screens/map/MissionSpot.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/screens/results/RewardsPanel.h"
#include "game/driving/shop/CarPurchaseButton.h"
#include "game/driving/vehicles/kit/VKX_Settings.h"
#include "game/play/driving/Differences.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"

namespace {

void CompareBar(Differences& differences, const PlayerInfo& player) {
  const TopMenuBar* bar = Find<TopMenuBar>();
  if (!bar) return;
  int stars = 0;
  for (const CarSaveData& car : player.userData->ownedCars.Get()) stars += car.TotalCarLevel();
  differences.Compare("all stars", bar->totalStars->Words(), std::to_string(stars));
  differences.Compare("the coins", bar->coinText->Words(), TopMenuBar::ShortNumber(player.Coin()));
  differences.Compare("the diamonds", bar->diamondText->Words(), TopMenuBar::ShortNumber(player.Diamond()));
  differences.Compare("the gas", bar->energyText->Words(),
                      fmt::format("{}/{}", player.Energy(), PlayerInfo::maxEnergy));
  differences.Compare("the marks of the gas", std::to_string(Lit(bar->energies)),
                      std::to_string(std::min(player.Energy(), int(bar->energies.size()))));
  differences.Compare("whether the gas runs out", IsShown(bar->energyLowOverlay),
                      player.Energy() <= PlayerInfo::lowEnergy);
  differences.Compare("whether the tank is full",
                      bar->energyProgressText->Words() == LocalizationManager::Translate("txtFull", "FULL"),
                      player.Energy() >= PlayerInfo::maxEnergy && !ThisRun().unlimitedEnergy);
  const CanvasManager& canvas = *CanvasManager::Instance();
  for (const UpgradeBadge* badge : FindAll<UpgradeBadge>())
    if (!badge->showInGarage && badge->badgeImage)
      differences.Compare(
          "whether a star waits in the garage", badge->badgeImage->ActiveSelf(),
          canvas.currentUIState == UIState::MISSION_SCREEN && player.CanUpgradeCar(player.CurrentCarId()));
  differences.Compare("whether there is a sale", canvas.saleTabUI && canvas.saleTabUI->ActiveSelf(),
                      !player.SaleSkuToShow().empty());
  const bool paid = Purchaser::GetSpentAmount() > 0;
  if (paid || canvas.currentUIState == UIState::MISSION_SCREEN)  // in the garage there may be no room for it
    differences.Compare("whether he is offered NO ADS", canvas.noAdsTabUI->ActiveSelf(),
                        !paid && CanvasManager::OffersNoAds());
}

// --- The map

void CompareMission(Differences& differences, const MissionInfoPanel& panel, const MissionData& mission) {
  PlayerInfo& player = *PlayerInfo::Instance();
  const std::string words = panel.description->Words();
  for (const char* place : {"#Time", "#Distance", "#Speed"})
    differences.Compare("whether he reads " + std::string(place), words.find(place) != std::string::npos, false);
  if (!mission.titleText.empty()) differences.Compare("the mission", panel.titleText->Words(), Say(mission.titleText));
  if (const int* tier = Lookup(mission.requires_, UpgradeType::Tier))
    differences.Compare("whether his car may drive it", panel.tierRecommendationCheck->icon == "met",
                        player.GetCurrentCarTier() == *tier);
  const int stars = std::max(LookupOr(mission.requires_, UpgradeType::Upgrade, 0),
                             LookupOr(mission.recommends, UpgradeType::Upgrade, 0));
  differences.Compare("whether his car has the stars for it", panel.upgradeRecommendationCheck->icon == "met",
                      player.GetCurrentCarLevel() >= stars);
  const bool over = player.IsMissionComplete(mission) && player.IsMissionRewardsOnCooldown();
  if (!over && !player.IsMissionLocked(&mission, mission.zoneId))
    differences.Compare("the place that he needs", panel.placeText->Words(), mission.GetPlaceText());
  differences.Compare("the stars for it", panel.upgradeRequiredText->Words(), std::to_string(stars));
  if (IsShown(panel.entry->gasEntryObj))
    differences.Compare("the gas that it takes", panel.entry->gasAmount->Words(), std::to_string(mission.cost.value));
  const Rewards rewards = player.GetMissionRewards(mission).first;
  const int coins = LookupOr(rewards, ResourceType::Coin, 0);
  if (coins > 0 && !mission.isLiveRace && IsShown(panel.rewards->coinRewardObj))
    differences.Compare("the pay", panel.rewards->coinAmount->Words(), Format("{0:N0}", coins));
}

void CompareMarker(Differences& differences, const MissionSpot& spot, int zone) {
  PlayerInfo& player = *PlayerInfo::Instance();
  const std::string kind(NameOf(spot.markerType));
  const Rewards rewards = player.GetMissionRewards(*spot.missionInfo).first;
  if (IsShown(spot.coinRewardObj))
    differences.Compare("the pay at the marker of " + kind, spot.coinAmount->Words(),
                        Format("{0:N0}", LookupOr(rewards, ResourceType::Coin, 0)));
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(LookupOr(rewards, ResourceType::Car, -1));
  if (car && IsShown(spot.winOneTimeRewardsObject))
    differences.Compare("the car that he can win", spot.oneTimeRewardText->Words(), Say("WIN {0}", car->DisplayName));
  if (const int* tier = Lookup(spot.missionInfo->requires_, UpgradeType::Tier))
    differences.Compare("the car for " + kind, spot.carTierText->Words(), std::to_string(*tier + 1));
  if (spot.markerType == MissionMarkerType::Grind)
    differences.Compare("whether there is a lock on " + kind, spot.gameModeIcon->icon == "locked",
                        player.IsMissionLocked(spot.missionInfo.get(), zone));
  if (spot.markerType == MissionMarkerType::Event)
    differences.Compare("whether the event is free", IsShown(spot.freeTryObject.front()),
                        !player.CurrentEventAttempted());
}

void CompareMap(Differences& differences, const PlayerInfo& player) {
  const MissionScreen& map = *CanvasManager::Instance()->missionScreenUI;
  if (!map.Active()) return;
  const int zone = player.CurrentZoneId();
  const bool open = zone == 0 || player.IsZoneCleared(zone - 1), chosen = open && map.currentMission;
  differences.Compare("the zone", map.zoneNameText->Words(), Say("Zone {0}", zone + 1));
  differences.Compare("whether it is closed", IsShown(map.zoneLockedImage), !open);
  differences.Compare("whether there is a zone before it", IsShown(map.prevZoneSelect), zone > 0);
  differences.Compare("whether there is a zone after it", IsShown(map.nextZoneSelect),
                      zone + 1 < MissionDataManager::Instance()->MaxZone());
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(player.CurrentCarId());
  for (const CarLabel* label : FindAll<CarLabel>())
    if (car) {
      differences.Compare("the car that he drives", label->carName->Words(), car->DisplayName);
      differences.Compare("its stars", label->stars->Words().substr(0, label->stars->Words().find('/')),
                          std::to_string(player.GetCurrentCarLevel()));
    }
  differences.Compare("whether its streets are there", IsShown(map.mapImageController->zonePages.at(size_t(zone))),
                      true);
  for (const Ref<MissionSpot>& spot : map.missionSpots) {
    if (!spot->Active() || !spot->missionInfo) continue;
    CompareMarker(differences, *spot, zone);
    const std::string kind(NameOf(spot->markerType));
    differences.Compare("whether it is the marker of " + kind, IsShown(spot->selectedEffect),
                        chosen && spot == map.currentMissionSpot);
    if (!IsOneOf(spot->markerType, {MissionMarkerType::Story, MissionMarkerType::Boss})) continue;
    const int total = MissionDataManager::Instance()->GetMaxMissionCount(zone, spot->markerType);
    const int next = std::min(player.GetMissionProgress(zone, spot->markerType) + 1, total);
    const std::string number = fmt::format("{}/{}", next, total);
    differences.Compare("how many were won of " + kind, spot->progressText->Words(), number);
    if (chosen && spot == map.currentMissionSpot)
      differences.Compare("which one it is of " + kind, map.missionInfoPanel->progress->Words(), number);
  }
  if (chosen && map.missionInfoPanel->Active()) CompareMission(differences, *map.missionInfoPanel, *map.currentMission);
}

// --- Windows

// Each quest of the day once, with what he has done for it and whether something waits for him.
void CompareQuestRows(Differences& differences, const std::vector<Ref<QuestListItem>>& rows, const Quests& quests,
                      const std::vector<float>& progress, const std::function<bool(int)>& isClaimed) {
  for (size_t i = 0; i < quests.size(); ++i) {
    const std::string title = quests[i]->TranslatedTitle();
    const auto row = std::ranges::find_if(rows, [&](const auto& one) { return one->questTitleText->Words() == title; });
    differences.Compare("whether he reads of \"" + title + "\"", row != rows.end(), true);
    if (row == rows.end()) continue;
    const float share = std::min(progress.at(i) / float(quests[i]->NumRequired), 1.f);
    const bool done = share >= 1, claimed = isClaimed(quests[i]->QuestID);
    const auto* bar = static_cast<const Rect*>((*row)->progressBar.Get());
    differences.Compare("how far he is with \"" + title + "\"", fmt::format("{:.2f}", bar->AnchorMax().x),
                        fmt::format("{:.2f}", share));
    differences.Compare("whether he can claim \"" + title + "\"", IsShown((*row)->claimButton), done && !claimed);
    differences.Compare("whether he has claimed \"" + title + "\"", IsShown((*row)->questItemComplete), claimed);
  }
}

void CompareQuests(Differences& differences) {
  const QuestsScreen* window = Find<QuestsScreen>();
  auto* system = dynamic_cast<RovantaQuestsSystem*>(RovantaQuestsSystem::Instance());
  if (!window || !system) return;
  CompareQuestRows(differences, window->_dailyQuestsListItems, system->GetCurrentDailyQuests(),
                   system->GetCurrentDailyQuestsProgress(),
                   [&](int id) { return system->IsDailyQuestRewardsAccepted(id); });
  CompareQuestRows(differences, window->_bonusQuestsListItems, system->GetCurrentBonusQuests(),
                   system->GetCurrentBonusQuestsProgress(),
                   [&](int id) { return system->IsBonusQuestRewardsAccepted(id); });
}

// Where quests and pass share a window, the tab of either says whether something waits there.
void CompareTabs(Differences& differences, const PlayerInfo& player) {
  const QuestsRacePassScreen* window = Find<QuestsRacePassScreen>();
  const QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  if (!window || !quests || !RacePassDataManager::Available()) return;
  const auto isMarked = [](const std::vector<Ref<SceneObject>>& dots) { return std::ranges::any_of(dots, &IsShown); };
  differences.Compare("whether a quest's reward waits", isMarked(window->questsHeaderAlertBadges),
                      quests->DailyQuestsHaveOutstandingRewards());
  differences.Compare("whether a reward of the pass waits", isMarked(window->racePassHeaderAlertBadges),
                      RacePassDataManager::Instance()->HasClaimableReward());
  differences.Compare("the diamonds beside the pass", window->gemAmountText->Words(),
                      TopMenuBar::ShortNumber(player.Diamond()));
}

void ComparePass(Differences& differences) {
  const RacePassScreen* window = Find<RacePassScreen>();
  RacePassDataManager* pass = RacePassDataManager::IfAvailable();
  const std::vector<RacePassReward>* rewards = pass ? pass->GetAllRacePassRewards() : nullptr;
  if (!window || !rewards) return;
  int waiting = 0, claimed = 0, locked = 0;
  for (const RacePassListItem* cell : window->object->AllInChildren<RacePassListItem>()) {
    if (cell->canvasGroup->alpha == 0) continue;  // an empty place
    waiting += IsShown(cell->notificationObject);
    claimed += IsShown(cell->claimedOverlay);
    locked += IsShown(cell->lockedOverlays.front());
  }
  const auto toClaim = std::ranges::count_if(*rewards, &RacePassReward::IsClaimable),
             his = std::ranges::count_if(*rewards, &RacePassReward::IsClaimed);
  const auto reached = std::ranges::count_if(FindAll<RacePassLevelProgressDot>(),
                                             [](const auto* level) { return IsShown(level->levelObtainedDot); });
  differences.Compare("the levels that he has reached", std::to_string(reached), window->currentLevelText->Words());
  differences.Compare("the rewards that wait", std::to_string(waiting), std::to_string(toClaim));
  differences.Compare("the rewards that he has", std::to_string(claimed), std::to_string(his));
  differences.Compare("the rewards that are locked", std::to_string(locked),
                      std::to_string(int(rewards->size()) - toClaim - his));
  differences.Compare(
      "his level", window->currentLevelText->Words(),
      std::to_string(std::min(PlayerInfo::Instance()->GetNumRacePassLevelsCompleted(), pass->GetMaxTierOfRacePass())));
  differences.Compare("whether he is offered the pass", IsShown(window->racePassInactiveObject),
                      !pass->IsRacePassPremium());
}

// What a purchase costs and gives.
void CompareShop(Differences& differences) {
  if (!Purchaser::instance || !Purchaser::IsInitialized()) return;
  for (const CarPurchaseButton* button : FindAll<CarPurchaseButton>()) {
    const int index = Purchaser::GetItemIndex(button->productId);
    if (button->free || index < 0) continue;
    const IAPItem& item = Purchaser::instance->iapItems[size_t(index)];
    if (button->priceTMPText)
      differences.Compare("the price of " + item.productID, button->priceTMPText->Words(),
                          Purchaser::instance->GetPrice(item.productID, 0) + button->bonusPriceText);
    if (button->currencyAmountText && item.currency > 0)
      differences.Compare("the coins of " + item.productID, button->currencyAmountText->Words(),
                          Format("{0:N0}", item.currency));
    differences.Compare("whether he can buy " + item.productID, button->uiButton->interactable, button->forSale);
  }
}

void CompareCrates(Differences& differences, const PlayerInfo& player) {
  const Shop2025CratesHandler* counter = Find<Shop2025CratesHandler>();
  const CratesSystem* crates = CratesSystem::IfAvailable();
  if (!counter || !crates) return;
  const auto free = [](const CratesListItem* crate) { return !crate->buyButton->costs; };
  differences.Compare("the free crates",
                      std::to_string(std::ranges::count_if(counter->object->AllInChildren<CratesListItem>(), free)),
                      std::to_string(int(crates->IsFreeCrateAvailable(0))));
  differences.Compare("the bronze keys", counter->bronzeKeyQuantityText->Words(), Format("{0:N0}", player.BronzeKey()));
  differences.Compare("the silver keys", counter->silverKeyQuantityText->Words(), Format("{0:N0}", player.SilverKey()));
  differences.Compare("the gold keys", counter->goldKeyQuantityText->Words(), Format("{0:N0}", player.GoldKey()));
}

// What a result says that he was paid is in his purse.
void ComparePay(Differences& differences, const PlayerInfo& player) {
  static std::optional<int> before;  // he crossed the line
  const PopupMissionComplete* result = Find<PopupMissionComplete>();
  if (GameplayManager::IsIn(GameState::IN_GARAGE)) before.reset();
  if (!result && GameplayManager::IsIn(GameState::IN_PLAYING)) before = player.Coin();
  const RewardsPanel* pay = result ? result->rewardsPanel.Get() : nullptr;
  if (before && pay && !pay->Counts() && IsShown(pay->coinRewardObj))
    differences.Compare("the pay of the result", pay->coinAmount->Words(), Format("{0:N0}", player.Coin() - *before));
}

void CompareSettings(Differences& differences) {
  const SettingsMenu* menu = Find<SettingsMenu>();
  const AudioManager* audio = AudioManager::instance.Get();
  if (!menu || !audio) return;
  differences.Compare("whether there is music", menu->music->On(), !audio->MuteMusic());
  differences.Compare("whether there are effects", menu->effects->On(), !audio->MuteSFX());
  differences.Compare("whether he can mute", menu->muteText->label == LocalizationManager::Translate("txtMute", "MUTE"),
                      Sound::volume == 1);
  differences.Compare("whether he steers by wheel", menu->wheelControlsToggle->On(),
                      VKX_Settings::Instance().mobileController == MobileController::SteeringWheel);
  differences.Compare("the graphics", menu->graphicQualityToggles.at(size_t(View::Quality()))->On(), true);
}

// A race that the player has stopped waits for him, unless others drive in it.
void ComparePause(Differences& differences) {
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  if (Find<PauseMenu>() && mission && !mission->IsMultiplayer)
    differences.Compare("whether the race waits", Time::scale == 0, true);
}

const PlayWatch menuWatch([](float seconds) {
  static Differences differences(1.5f), onMap(0.15f);
  static float passed = 0;
  if (!IsTimeToLook(seconds, passed)) return;
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool map = GameplayManager::IsIn(GameState::IN_MISSION_SCREEN);
  const bool garage = GameplayManager::IsIn(GameState::IN_GARAGE) && IsShown(CanvasManager::Instance()->garageUI);
  if (garage || map) CompareBar(differences, player);
  if (map) CompareMap(onMap, player);
  CompareQuests(differences);
  CompareTabs(differences, player);
  ComparePass(differences);
  CompareShop(differences);
  CompareCrates(differences, player);
  ComparePay(differences, player);
  CompareSettings(differences);
  ComparePause(differences);
  differences.Judge(passed);
  onMap.Judge(std::exchange(passed, 0.f));
});

}  // namespace
