// Checks during play scripts that currencies, map and windows show what the player has.
#include "engine/base/Format.h"
#include "engine/draw/View.h"
#include "engine/platform/SystemDialog.h"
#include "game/driving/garage/panels/UpgradeBadge.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarLabel.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/crates/Shop2025CratesHandler.h"
#include "game/driving/progression/quests/QuestsScreen.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/driving/progression/quests/SeasonCard.h"
#include "game/driving/progression/racepass/PassProgress.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/progression/racepass/RacePassLevelMarks.h"
#include "game/driving/progression/racepass/RacePassScreen.h"
#include "game/driving/progression/racepass/RacePassSubscriptionSelection.h"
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
#include "game/driving/shop/PurseLine.h"
#include "game/driving/shop/ShopSections.h"
#include "game/driving/shop/offers/OfferPanels.h"
#include "game/driving/vehicles/kit/VKX_Settings.h"
#include "game/play/driving/GarageWatch.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"

namespace {

void CheckBar(const PlayerInfo& player) {
  const TopMenuBar* bar = Find<TopMenuBar>();
  if (!bar) return;
  int stars = 0;
  for (const CarSaveData& car : player.userData->ownedCars.Get()) stars += car.TotalCarLevel();
  Expect("all stars", bar->totalStars->Words(), std::to_string(stars));
  Expect("the coins", bar->coinText->Words(), TopMenuBar::ShortNumber(player.Coin()));
  Expect("the diamonds", bar->diamondText->Words(), TopMenuBar::ShortNumber(player.Diamond()));
  Expect("the gas", bar->energyText->Words(), fmt::format("{}/{}", player.Energy(), PlayerInfo::maxEnergy));
  Expect("the marks of a full tank", int(bar->energies.size()), PlayerInfo::maxEnergy);
  Expect("the marks of the gas", CountLit(bar->energies), std::min(player.Energy(), int(bar->energies.size())));
  Expect("whether the gas runs out", IsShown(bar->energyLowOverlay), player.Energy() <= PlayerInfo::lowEnergy);
  Expect("whether the tank is full", bar->energyProgressText->Words() == SayTagged("txtFull", "FULL"),
         player.Energy() >= PlayerInfo::maxEnergy && !ThisRun().unlimitedEnergy);
  const CanvasManager& canvas = *CanvasManager::Instance();
  const bool onMap = canvas.currentUIState == UIState::MISSION_SCREEN;
  if (onMap || canvas.currentUIState == UIState::GARAGE)
    Expect("whether the offers lie on the map", bar->offers.front()->Parent() == bar->offersOnMap.Get(), onMap);
  if (onMap) Expect("where the map leads back to", bar->backButton->label, SayTagged("txtGarage", "GARAGE"));
  for (const UpgradeBadge* badge : FindAll<UpgradeBadge>())
    if (!badge->showInGarage && badge->badgeImage)
      Expect("whether a star waits in the garage", badge->badgeImage->ActiveSelf(),
             GameplayManager::IsIn(GameState::IN_MISSION_SCREEN) && player.CanUpgradeCar(player.CurrentCarId()));
  Expect("whether there is a sale", canvas.saleTabUI && canvas.saleTabUI->ActiveSelf(),
         !player.SaleSkuToShow().empty());
  const bool paid = Purchaser::GetSpentAmount() > 0;
  if (paid || onMap)  // in the garage there may be no room for it
    Expect("whether the player is offered NO ADS", canvas.noAdsTabUI->ActiveSelf(),
           !paid && CanvasManager::OffersNoAds());
}

// --- The map

void CheckMission(const MissionInfoPanel& panel, const MissionData& mission) {
  PlayerInfo& player = *PlayerInfo::Instance();
  const std::string words = panel.description->Words();
  for (const char* placeholder : {"#Time", "#Distance", "#Speed"})
    Expect("whether the player reads " + std::string(placeholder), words.find(placeholder) != std::string::npos, false);
  if (!mission.titleText.empty()) Expect("the mission", panel.titleText->Words(), Say(mission.titleText));
  if (const int* tier = Lookup(mission.requires_, UpgradeType::Tier))
    Expect("whether the player's car may drive it", panel.tierRecommendationCheck->icon == "met",
           player.GetCurrentCarTier() == *tier);
  const int required = LookupOr(mission.requires_, UpgradeType::Upgrade, 0);
  const int stars = required > 0 ? required : LookupOr(mission.recommends, UpgradeType::Upgrade, 0);
  Expect("whether the player's car has the stars for it", panel.upgradeRecommendationCheck->icon == "met",
         player.GetCurrentCarLevel() >= stars);
  const bool eventCompleted = mission.markerType == MissionMarkerType::Event && player.CurrentEventCompleted();
  const bool offered = !eventCompleted && !player.IsMissionLocked(&mission, mission.zoneId);
  if (offered)
    Expect("the place that the player needs", panel.placeText->Words(), mission.GetPlaceText());
  else
    Expect("whether the player can accept what is not offered", panel.acceptButton->interactable, false);
  Expect("whether the player is offered a live race", IsShown(panel.altAcceptButton),
         mission.markerType == MissionMarkerType::FreeRoam && Remote().OnlineDisabled < 1);
  for (const Ref<SceneObject>& need : {panel.SectionCarTier, panel.SectionRequired})
    Expect("whether the player reads what the mission needs", IsShown(need), !eventCompleted);
  Expect("the stars for it", panel.upgradeRequiredText->Words(), std::to_string(stars));
  const bool takesGas = !eventCompleted && mission.cost.rType == ResourceType::Gas;
  Expect("whether it takes gas", IsShown(panel.entry->gasEntryObj), takesGas);
  if (takesGas) Expect("the gas that it takes", panel.entry->gasAmount->Words(), std::to_string(mission.cost.value));
  const Rewards rewards = player.GetMissionRewards(mission).first;
  const int coins = LookupOr(rewards, ResourceType::Coin, 0);
  if (eventCompleted || mission.isLiveRace) return;
  Expect("whether it pays coins", IsShown(panel.rewards->coinRewardObj), coins > 0);
  if (coins > 0) Expect("the pay", panel.rewards->coinAmount->Words(), Format("{0:N0}", coins));
}

void CheckMarker(const MissionSpot& spot, int zone) {
  PlayerInfo& player = *PlayerInfo::Instance();
  const std::string kind(NameOf(spot.markerType));
  const Rewards rewards = player.GetMissionRewards(*spot.missionInfo).first;
  const int coins = player.IsMissionComplete(*spot.missionInfo) ? 0 : LookupOr(rewards, ResourceType::Coin, 0);
  Expect("whether there is pay at the marker of " + kind, IsShown(spot.coinRewardObj), coins > 0);
  if (coins > 0) Expect("the pay at the marker of " + kind, spot.coinAmount->Words(), Format("{0:N0}", coins));
  if (player.UserCompletedAnyMissions(/*zoneIndex*/ 0))
    Expect("whether a finger points at the marker of " + kind, IsShown(spot.fingerGuide), false);
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(LookupOr(rewards, ResourceType::Car, -1));
  if (car && IsShown(spot.winOneTimeRewardsObject))
    Expect("the car that the player can win", spot.oneTimeRewardText->Words(), Say("WIN {0}", car->DisplayName));
  if (const int* tier = Lookup(spot.missionInfo->requires_, UpgradeType::Tier))
    Expect("the car for " + kind, spot.carTierText->Words(), std::to_string(*tier + 1));
  if (spot.markerType == MissionMarkerType::Grind)
    Expect("whether there is a lock on " + kind, spot.gameModeIcon->icon == "locked",
           player.IsMissionLocked(spot.missionInfo.get(), zone));
  if (spot.markerType == MissionMarkerType::Event)
    Expect("whether the event is free", IsShown(spot.freeTryObject.front()), !player.CurrentEventAttempted());
}

void CheckMap(const PlayerInfo& player) {
  const MissionScreen& map = *CanvasManager::Instance()->missionScreenUI;
  if (!map.Active()) return;
  const int zone = player.CurrentZoneId();
  const bool open = zone == 0 || player.IsZoneCleared(zone - 1), missionChosen = open && map.currentMission;
  Expect("the zone", map.zoneNameText->Words(), Say("Zone {0}", zone + 1));
  Expect("whether it is closed", IsShown(map.zoneLockedImage), !open);
  Expect("whether it is dark", Colour(map.zoneOverlayColor->colour).a > 0, !open);
  Expect("whether there is a zone before it", IsShown(map.prevZoneSelect), zone > 0);
  Expect("whether there is a zone after it", IsShown(map.nextZoneSelect),
         zone + 1 < MissionDataManager::Instance()->MaxZone());
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(player.CurrentCarId());
  for (const CarLabel* label : FindAll<CarLabel>())
    if (car) {
      Expect("the car that the player drives", label->carName->Words(), car->DisplayName);
      Expect("its stars", label->stars->Words().substr(0, label->stars->Words().find('/')),
             std::to_string(player.GetCurrentCarLevel()));
    }
  Expect("whether a finger points at ACCEPT", IsShown(map.missionAcceptFinger), false);
  Expect("whether its streets are there", IsShown(map.mapImageController->zonePages.at(size_t(zone))), true);
  for (const Ref<MissionSpot>& spot : map.missionSpots) {
    if (!spot->Active() || !spot->missionInfo) continue;
    CheckMarker(*spot, zone);
    const std::string kind(NameOf(spot->markerType));
    const bool selected = missionChosen && spot == map.currentMissionSpot;
    Expect("whether it is the marker of " + kind, IsShown(spot->selectedEffect), selected);
    if (!IsOneOf(spot->markerType, {MissionMarkerType::Story, MissionMarkerType::Boss})) continue;
    const int total = MissionDataManager::Instance()->GetMaxMissionCount(zone, spot->markerType);
    const int next = std::min(player.GetMissionProgress(zone, spot->markerType) + 1, total);
    const std::string number = fmt::format("{}/{}", next, total);
    Expect("how many were won of " + kind, spot->progressText->Words(), number);
    if (selected) Expect("which one it is of " + kind, map.missionInfoPanel->progress->Words(), number);
  }
  if (missionChosen && map.missionInfoPanel->Active()) CheckMission(*map.missionInfoPanel, *map.currentMission);
}

// --- Windows

void CheckQuestRows(RovantaQuestsSystem& system, const std::vector<Ref<QuestListItem>>& rows, const Quests& quests,
                    const std::vector<float>& progress, const std::function<bool(int)>& isClaimed) {
  for (size_t i = 0; i < quests.size(); ++i) {
    const std::string title = quests[i]->TranslatedTitle();
    const auto row = std::ranges::find_if(rows, [&](const auto& one) { return one->questTitleText->Words() == title; });
    Expect("whether the player reads of \"" + title + "\"", row != rows.end(), true);
    if (row == rows.end()) continue;
    const QuestListItem& item = **row;
    const float fraction = std::min(progress.at(i) / float(quests[i]->NumRequired), 1.f);
    const bool done = fraction >= 1, claimed = isClaimed(quests[i]->QuestID);
    const auto* bar = static_cast<const Rect*>(item.progressBar.Get());
    Expect("how far the player is with \"" + title + "\"", fmt::format("{:.2f}", bar->AnchorMax().x),
           fmt::format("{:.2f}", fraction));
    Expect("whether the player can claim \"" + title + "\"", IsShown(item.claimButton), done && !claimed);
    Expect("whether the player has claimed \"" + title + "\"", IsShown(item.questItemComplete), claimed);
    if (item.questIconImage) Expect("the picture of \"" + title + "\"", item.questIconImage->icon, quests[i]->Icon);
    const Rewards pay = system.GetRewardsForDailyQuest(quests[i]->QuestID).value_or(Rewards());
    for (const Ref<Text>& points : item.rewardTexts)
      Expect("the points for \"" + title + "\"", LastWord(points->Words()),
             std::to_string(LookupOr(pay, ResourceType::RacePassXP, 0)));
  }
}

// The window keeps the quests of the day on which it was opened. Asking for them after midnight would create new ones.
void CheckQuests() {
  static DateTime dayOpened;
  const DateTime today = GameClock::UtcNow().Date();
  const QuestsScreen* window = Find<QuestsScreen>();
  auto* system = dynamic_cast<RovantaQuestsSystem*>(QuestsSystemBase::IfAvailable());
  if (!window) dayOpened = today;
  if (!window || !system || today != dayOpened) return;
  CheckQuestRows(*system, window->_dailyQuestsListItems, system->GetCurrentDailyQuests(),
                 system->GetCurrentDailyQuestsProgress(),
                 [&](int id) { return system->IsDailyQuestRewardsAccepted(id); });
  CheckQuestRows(*system, window->_bonusQuestsListItems, system->GetCurrentBonusQuests(),
                 system->GetCurrentBonusQuestsProgress(),
                 [&](int id) { return system->IsBonusQuestRewardsAccepted(id); });
}

// Each tab has a badge while something can be claimed there.
void CheckTabs(const PlayerInfo& player) {
  const QuestsRacePassScreen* window = Find<QuestsRacePassScreen>();
  const QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  if (!window || !quests || !RacePassDataManager::Available()) return;
  const auto isMarked = [](const std::vector<Ref<SceneObject>>& dots) {
    return std::ranges::any_of(dots, &IsShown<SceneObject>);
  };
  Expect("whether a quest's reward waits", isMarked(window->questsHeaderAlertBadges), quests->HasClaimableReward());
  Expect("whether a reward of the pass waits", isMarked(window->racePassHeaderAlertBadges),
         RacePassDataManager::Instance()->HasClaimableReward());
  const bool onQuests = IsShown(window->questsScreen), onPass = IsShown(window->racePassScreen);
  Expect("whether quests and pass lie over each other", onQuests && onPass, false);
  if (onQuests != onPass)
    Expect("whether the quests' tab is chosen", IsShown(window->questsScreenHeaderPanel), onQuests);
  constexpr float arrivalTime = 3;  // seconds until the last points have been added
  if (const SeasonCard* season = Find<SeasonCard>()) {
    const PassProgress now = PassProgress::Now();
    Expect("the level beside the quests", season->level->Words(), std::to_string(now.level), arrivalTime);
    Expect("the points beside the quests", season->points->Words(), now.points, arrivalTime);
  }
  Expect("the diamonds beside the pass", window->gemAmountText->Words(), TopMenuBar::ShortNumber(player.Diamond()));
}

void CheckPass() {
  const RacePassScreen* window = Find<RacePassScreen>();
  RacePassDataManager* pass = RacePassDataManager::IfAvailable();
  const std::vector<RacePassReward>* rewards = pass ? pass->GetAllRacePassRewards() : nullptr;
  if (!window || !rewards) return;
  int claimableShown = 0, claimedShown = 0, lockedShown = 0;
  for (const RacePassListItem* cell : window->object->AllInChildren<RacePassListItem>()) {
    if (cell->canvasGroup->alpha == 0) continue;  // an empty slot
    claimableShown += IsShown(cell->notificationObject);
    claimedShown += IsShown(cell->claimedOverlay);
    lockedShown += IsShown(cell->lockedOverlays.front());
  }
  const auto claimable = std::ranges::count_if(*rewards, &RacePassReward::IsClaimable);
  const auto claimed = std::ranges::count_if(*rewards, &RacePassReward::IsClaimed);
  const auto reached = std::ranges::count_if(FindAll<RacePassLevelProgressDot>(),
                                             [](const auto* level) { return IsShown(level->levelObtainedDot); });
  Expect("the levels that the player has reached", std::to_string(reached), window->currentLevelText->Words());
  Expect("the rewards that wait", claimableShown, int(claimable));
  Expect("the rewards that the player has", claimedShown, int(claimed));
  Expect("the rewards that are locked", lockedShown, int(rewards->size()) - int(claimable + claimed));
  Expect(
      "the player's level", window->currentLevelText->Words(),
      std::to_string(std::min(PlayerInfo::Instance()->GetNumRacePassLevelsCompleted(), pass->GetMaxTierOfRacePass())));
  Expect("whether the player is offered the pass", IsShown(window->racePassInactiveObject), !pass->IsRacePassPremium());
}

void CheckShop(const PlayerInfo& player) {
  for (const PurseLine* purse : FindAll<PurseLine>()) {
    Expect("the coins in the shop", purse->coins->Words(), TopMenuBar::ShortNumber(player.Coin()));
    Expect("the diamonds in the shop", purse->diamonds->Words(), TopMenuBar::ShortNumber(player.Diamond()));
  }
  for (const ShopSections* page : FindAll<ShopSections>())
    Expect("how many tabs of the shop are marked",
           int(std::ranges::count_if(page->tabs, [](const Ref<Button>& tab) { return tab->chosen; })), 1);
  constexpr float storeTimeout = 5;  // seconds
  if (!SystemDialog::Current())
    Expect("whether the player waits for the store", IsShown(CanvasManager::Instance()->processingTransaction), false,
           storeTimeout);
  if (!Purchaser::instance || !Purchaser::IsInitialized()) return;
  for (const CarPurchaseButton* button : FindAll<CarPurchaseButton>()) {
    const int index = Purchaser::GetItemIndex(button->productId);
    if (button->free || index < 0) continue;
    const IAPItem& item = Purchaser::instance->iapItems[index];
    if (button->priceTMPText)
      Expect("the price of " + item.productID, button->priceTMPText->Words(),
             Purchaser::instance->GetPrice(item.productID, 0) + button->bonusPriceText);
    if (button->currencyAmountText && item.currency > 0)
      Expect("the coins of " + item.productID, button->currencyAmountText->Words(), Format("{0:N0}", item.currency));
    Expect("whether the player can buy " + item.productID, button->uiButton->interactable, button->forSale);
  }
  for (const SalePanel* offer : FindAll<SalePanel>()) {
    const int index = Purchaser::GetItemIndex(offer->carPurchaseButton->productId);
    if (index < 0 || !IsShown(offer->coinCurrencyText)) continue;
    const IAPItem& bundle = Purchaser::instance->iapItems[index];
    Expect("the coins of the bundle", offer->coinCurrencyText->Words(), Format("{0:N0}", bundle.currency));
    Expect("the diamonds of the bundle", offer->diamondCurrencyText->Words(), Format("{0:N0}", bundle.premiumCurrency));
  }
  if (const auto* offer = Find<RacePassSubscriptionSelection>())
    for (const SubscriptionPlan& plan : offer->plans)
      if (IsShown(plan.toggle) && plan.toggle->On())
        Expect("the price of the plan that the player has chosen", offer->subscribeButtonText->Words(),
               plan.price->Words());
}

void CheckCrates(const PlayerInfo& player) {
  const Shop2025CratesHandler* counter = Find<Shop2025CratesHandler>();
  const CratesSystem* crates = CratesSystem::IfAvailable();
  if (!counter || !crates) return;
  const auto isFree = [](const CratesListItem* crate) { return !crate->buyButton->costs; };
  Expect("the free crates", int(std::ranges::count_if(counter->object->AllInChildren<CratesListItem>(), isFree)),
         int(crates->IsFreeCrateAvailable(/*bronze*/ 0)));
  Expect("the bronze keys", counter->bronzeKeyQuantityText->Words(), Format("{0:N0}", player.BronzeKey()));
  Expect("the silver keys", counter->silverKeyQuantityText->Words(), Format("{0:N0}", player.SilverKey()));
  Expect("the gold keys", counter->goldKeyQuantityText->Words(), Format("{0:N0}", player.GoldKey()));
}

void CheckPay(const PlayerInfo& player) {
  static std::optional<int> coinsBefore;  // before the pay for the drive
  const PopupMissionComplete* result = Find<PopupMissionComplete>();
  if (GameplayManager::IsIn(GameState::IN_GARAGE)) coinsBefore.reset();
  if (!result && GameplayManager::IsIn(GameState::IN_PLAYING)) coinsBefore = player.Coin();
  const RewardsPanel* pay = result ? result->rewardsPanel.Get() : nullptr;
  if (coinsBefore && pay && !pay->IsCounting() && IsShown(pay->coinRewardObj))
    Expect("the pay of the result", pay->coinAmount->Words(), Format("{0:N0}", player.Coin() - *coinsBefore));
}

void CheckSettings() {
  const SettingsMenu* menu = Find<SettingsMenu>();
  const AudioManager* audio = AudioManager::instance.Get();
  if (!menu || !audio) return;
  Expect("whether there is music", menu->music->On(), !audio->MuteMusic());
  Expect("whether there are effects", menu->effects->On(), !audio->MuteSFX());
  Expect("whether the player can mute", menu->muteText->label == SayTagged("txtMute", "MUTE"), Sound::volume == 1);
  Expect("whether the player steers by wheel", menu->wheelControlsToggle->On(),
         VKX_Settings::Instance().mobileController == MobileController::SteeringWheel);
  Expect("the graphics", menu->graphicQualityToggles.at(size_t(View::Quality()))->On(), true);
}

void CheckPause() {
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  if (Find<PauseMenu>() && mission && !mission->IsMultiplayer) Expect("whether the race waits", Time::scale == 0, true);
}

const PlayWatch menuWatch({.every = 0.1f, .patience = 1.5f}, [](float) {
  if (!IsTutorialOver()) return;
  const PlayerInfo& player = *PlayerInfo::Instance();
  if (IsInGarage() || GameplayManager::IsIn(GameState::IN_MISSION_SCREEN)) CheckBar(player);
  CheckQuests();
  CheckTabs(player);
  CheckPass();
  CheckShop(player);
  CheckCrates(player);
  CheckPay(player);
  CheckSettings();
  CheckPause();
});

// The patience is short, because scripts leave the map quickly. Nothing slides in or counts up there.
const PlayWatch mapWatch({.every = 0.1f, .patience = 0.15f}, [](float) {
  if (IsTutorialOver() && GameplayManager::IsIn(GameState::IN_MISSION_SCREEN)) CheckMap(*PlayerInfo::Instance());
});

}  // namespace
