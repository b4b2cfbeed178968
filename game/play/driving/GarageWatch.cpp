// Looks on while any script plays: garage, map and windows show what the player has. A fault has to last, since screens
// slide in and their parts change one after another.
#include "engine/base/Format.h"
#include "engine/draw/View.h"
#include "engine/play/PlayScript.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/panels/UpgradeBadge.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarPreviewItem.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/progression/crates/CratesButton.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/crates/ModsButton.h"
#include "game/driving/progression/quests/QuestsButton.h"
#include "game/driving/progression/quests/QuestsScreen.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/driving/progression/racepass/RacePassButton.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/driving/screens/TopMenuBar.h"
#include "game/driving/screens/hud/PauseMenu.h"
#include "game/driving/screens/map/MissionInfoPanel.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/screens/map/MissionSpot.h"
#include "game/driving/screens/results/RewardsPanel.h"
#include "game/driving/vehicles/kit/VKX_Settings.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"

namespace {

using enum GarageCarViewState::GarageViewType;

// What is shown and what is right, wherever the two differ.
class Differences {
 public:
  explicit Differences(float patience) : patience(patience) {}
  void Compare(const std::string& what, const std::string& shown, const std::string& right) {
    if (shown != right) found[what] = fmt::format("{}: the player reads \"{}\" for \"{}\"", what, shown, right);
  }
  void Compare(const std::string& what, bool shown, bool right) {
    Compare(what, std::string(shown ? "yes" : "no"), std::string(right ? "yes" : "no"));
  }
  void Judge(float passed) {
    std::erase_if(lasting, [this](const auto& entry) { return !found.contains(entry.first); });
    for (const auto& [what, words] : std::exchange(found, {}))
      if ((lasting[what] += passed) > patience) throw std::runtime_error(words);
  }

 private:
  const float patience;  // seconds
  std::map<std::string, std::string> found;
  std::map<std::string, float> lasting;  // seconds
};

bool IsShown(const Ref<SceneObject>& part) { return part && part->Active(); }

// --- The garage

void ComparePaint(Differences& differences, const SceneObject* car, int carId) {
  const auto* body = car ? car->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include) : nullptr;
  const Skins::SkinInfo* chosen = Skins::SkinDb::Instance()->GetSelectedSkinByCarID(carId);
  if (body && body->paint && chosen && chosen->material)
    differences.Compare("the paint of " + car->name, body->paint->path, chosen->material->path);
}

void CompareRoom(Differences& differences, PlayerInfo& player) {
  const auto* cars = GarageCarPreviews::IfAvailable();
  const GarageCarViewState::GarageViewType view = GarageCarViewState::Shown();
  if (!cars || IsOneOf(view, {Customize, DisplayCarCustomize})) return;
  if (IsOneOf(view, {MainCar, FullGarage, Upgrade})) {
    const int carId = cars->GetCurrentFocusedCarId();
    differences.Compare("the car in the room", std::to_string(carId), std::to_string(player.CurrentCarId()));
    ComparePaint(differences, cars->GetCurrentFocusedCar(), carId);
  }
  const std::vector<int> stands = player.CurrentDisplayCarIds();
  for (size_t i = 0; i < stands.size(); ++i) ComparePaint(differences, cars->GetSpawnedDisplayCar(int(i)), stands[i]);
}

void ComparePanel(Differences& differences, const PlayerInfo& player) {
  const CarInfoPanel* panel = Find<CarInfoPanel>();
  const CarShopController* shop = CarShopController::IfAvailable();
  const CarShopModel* car = shop ? shop->selectedCar.Get() : nullptr;
  if (panel && car && car->staticData) {
    differences.Compare("the car's name", panel->carNameText->Words(), car->DisplayName());
    if (player.OwnsCar(car->carId))
      differences.Compare("the car's stars", panel->starProgress->Words(), player.GetCarLevelProgress(car->carId));
  }
  for (const CarPreviewItem* card : FindAll<CarPreviewItem>())
    if (card->carId >= 0)
      differences.Compare("whether he has " + card->object->name, card->ownedPanel->ActiveSelf(),
                          player.OwnsCar(card->carId));
}

// Dots and arrows that say where something waits.
void CompareSigns(Differences& differences, const PlayerInfo& player) {
  const CratesSystem* crates = CratesSystem::IfAvailable();
  const auto opens = [&](const CrateData& crate) { return crates->CanBuyCrate(crate); };
  for (const CratesButton* button : FindAll<CratesButton>())
    if (crates && button->alertDot)
      differences.Compare("the dot of the crates", button->alertDot->ActiveSelf(),
                          std::ranges::any_of(crates->GetAllAvailableCrates(), opens));
  for (const RacePassButton* button : FindAll<RacePassButton>())
    if (button->notification && RacePassDataManager::Available())
      differences.Compare("the dot of the race pass", button->notification->ActiveSelf(),
                          RacePassDataManager::Instance()->HasClaimableReward());
  const QuestsSystemBase* quests = QuestsSystemBase::IfAvailable();
  for (const QuestsButton* button : FindAll<QuestsButton>())
    if (button->alertDot && quests && quests->DailyQuestsHaveOutstandingRewards())
      differences.Compare("the dot of the quests", button->alertDot->ActiveSelf(), true);
  for (const ModsButton* button : FindAll<ModsButton>()) {
    int mods = 0;
    for (const auto& stack : player.GetUnusedBonusPartsForCarAndPartName(player.CurrentCarId(), button->partName))
      mods += stack.second;
    differences.Compare("the mods for " + button->partName, button->count->Words(), std::to_string(mods));
  }
}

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
  const CanvasManager& canvas = *CanvasManager::Instance();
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
  if (!mission.titleText.empty()) differences.Compare("the mission", panel.titleText->Words(), Say(mission.titleText));
  if (const int* tier = Lookup(mission.requires_, UpgradeType::Tier))
    differences.Compare("whether his car may drive it", panel.tierRecommendationCheck->icon == "met",
                        player.GetCurrentCarTier() == *tier);
  const Rewards rewards = player.GetMissionRewards(mission).first;
  const int coins = LookupOr(rewards, ResourceType::Coin, 0);
  if (coins > 0 && !mission.isLiveRace && IsShown(panel.rewards->coinRewardObj))
    differences.Compare("the pay", panel.rewards->coinAmount->Words(), Format("{0:N0}", coins));
}

void CompareMap(Differences& differences, const PlayerInfo& player) {
  const MissionScreen& map = *CanvasManager::Instance()->missionScreenUI;
  if (!map.Active()) return;
  const int zone = player.CurrentZoneId();
  const bool open = zone == 0 || player.IsZoneCleared(zone - 1), chosen = open && map.currentMission;
  differences.Compare("the zone", map.zoneNameText->Words(), Say("Zone {0}", zone + 1));
  differences.Compare("whether it is closed", IsShown(map.zoneLockedImage), !open);
  differences.Compare("whether its streets are there", IsShown(map.mapImageController->zonePages.at(size_t(zone))),
                      true);
  for (const Ref<MissionSpot>& spot : map.missionSpots) {
    if (!spot->Active() || !spot->missionInfo) continue;
    const std::string kind(NameOf(spot->markerType));
    differences.Compare("whether it is the marker of " + kind, IsShown(spot->selectedEffect),
                        chosen && spot == map.currentMissionSpot);
    if (!IsOneOf(spot->markerType, {MissionMarkerType::Story, MissionMarkerType::Boss})) continue;
    const int total = MissionDataManager::Instance()->GetMaxMissionCount(zone, spot->markerType);
    const int next = std::min(player.GetMissionProgress(zone, spot->markerType) + 1, total);
    differences.Compare("how many were won of " + kind, spot->progressText->Words(), fmt::format("{}/{}", next, total));
  }
  if (chosen && map.missionInfoPanel->Active()) CompareMission(differences, *map.missionInfoPanel, *map.currentMission);
}

// --- Windows

void CompareQuests(Differences& differences) {
  const QuestsScreen* window = Find<QuestsScreen>();
  auto* system = dynamic_cast<RovantaQuestsSystem*>(RovantaQuestsSystem::Instance());
  if (!window || !system) return;
  const auto waits = [](const Ref<QuestListItem>& row) { return IsShown(row->claimButton); };
  const auto waiting = std::ranges::count_if(window->_dailyQuestsListItems, waits) +
                       std::ranges::count_if(window->_bonusQuestsListItems, waits);
  int due = 0;
  for (const auto& quest : system->GetCurrentDailyQuests())
    due +=
        system->IsDailyQuestProgressCompleted(quest->QuestID) && !system->IsDailyQuestRewardsAccepted(quest->QuestID);
  for (const auto& quest : system->GetCurrentBonusQuests())
    due +=
        system->IsBonusQuestProgressCompleted(quest->QuestID) && !system->IsBonusQuestRewardsAccepted(quest->QuestID);
  differences.Compare("the quests that can be claimed", std::to_string(waiting), std::to_string(due));
}

void CompareSettings(Differences& differences) {
  const SettingsMenu* menu = Find<SettingsMenu>();
  const AudioManager* audio = AudioManager::instance.Get();
  if (!menu || !audio) return;
  differences.Compare("whether there is music", menu->music->On(), !audio->MuteMusic());
  differences.Compare("whether there are effects", menu->effects->On(), !audio->MuteSFX());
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

// The first steps show and hide things of their own.
const PlayWatch garageWatch([](float seconds) {
  constexpr float often = 0.1f;  // seconds between two looks
  static Differences differences(1.5f), onMap(0.15f);
  static float passed = 0;
  passed += std::min(seconds, Time::longestFrame);
  PlayerInfo* player = PlayerInfo::IfAvailable();
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const bool plays = player && player->userData && canvas && GameplayManager::Available();
  if (!plays || !GameplayManager::IsTutorialShown()) passed = 0;
  if (passed < often) return;

  const bool garage = GameplayManager::IsIn(GameState::IN_GARAGE) && IsShown(canvas->garageUI);
  const bool map = GameplayManager::IsIn(GameState::IN_MISSION_SCREEN);
  if (garage) {
    CompareRoom(differences, *player);
    ComparePanel(differences, *player);
    CompareSigns(differences, *player);
  }
  if (garage || map) CompareBar(differences, *player);
  if (map) CompareMap(onMap, *player);
  CompareQuests(differences);
  CompareSettings(differences);
  ComparePause(differences);
  differences.Judge(passed);
  onMap.Judge(std::exchange(passed, 0.f));
});

}  // namespace
