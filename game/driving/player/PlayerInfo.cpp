#include "game/driving/player/PlayerInfo.h"

#include "game/driving/player/PlayerData.h"
#include "game/shared/startup/QvGameManager.h"

REGISTER(PlayerInfo)

namespace {

constexpr const char* guestPrefix = "Guest_";  // followed by a number
constexpr bool silently = true;                // saved, but without raising PlayerDataChanged

}  // namespace

PlayerInfo::PlayerInfo() = default;
PlayerInfo::~PlayerInfo() = default;

PlayerData* PlayerInfo::DataIfLoaded() {
  const PlayerInfo* player = IfAvailable();
  return player ? player->userData.get() : nullptr;
}

int PlayerInfo::Coin() const { return userData ? userData->coin.Get() : 0; }
int PlayerInfo::Diamond() const { return userData ? userData->diamond.Get() : 0; }
int PlayerInfo::Energy() const { return userData ? userData->energy.Get() : 0; }
int PlayerInfo::BronzeKey() const { return userData ? userData->bronzeKey.Get() : 0; }
int PlayerInfo::SilverKey() const { return userData ? userData->silverKey.Get() : 0; }
int PlayerInfo::GoldKey() const { return userData ? userData->goldKey.Get() : 0; }
int PlayerInfo::RacePassExperience() const { return userData ? userData->RacePassExperience() : 0; }
int PlayerInfo::EventAttempts() const { return userData ? userData->eventAttempts.Get() : 0; }
int PlayerInfo::CurrentCarId() const { return userData ? userData->currentCarId.Get() : 0; }
int PlayerInfo::LastPlayedZoneIdClip() const { return userData ? userData->lastPlayedZoneIdClip.Get() : 0; }
int PlayerInfo::PlayerLevel() const { return userData ? userData->playerLevel.Get() : 1; }
int PlayerInfo::PlayerTutorialLevel() const { return userData ? userData->playerTutorialLevel.Get() : 0; }
int PlayerInfo::PlayerTutorialBossLevel() const { return userData ? userData->playerTutorialBossLevel.Get() : 0; }
bool PlayerInfo::PlayerTutorialCoinGranted() const { return userData && userData->playerTutorialCoinGranted; }
int PlayerInfo::PlayerZoneCompleteLevel() const { return userData ? userData->playerZoneCompleteLevel.Get() : 0; }
int PlayerInfo::CurrentEventMissionNumber() const { return userData ? userData->currentEventMissionNumber.Get() : 0; }
bool PlayerInfo::CurrentEventAttempted() const { return userData && userData->attemptedCurrentEventMission; }
bool PlayerInfo::CurrentEventCompleted() const { return userData && userData->completedCurrentEventMission; }
bool PlayerInfo::FreeGasGiven() const { return userData && userData->freeGasGiven; }
bool PlayerInfo::IsZone2UnlockOfferShown() const { return userData && userData->isZone2UnlockOfferShown; }
bool PlayerInfo::OwnsAnyCar() const { return userData && !userData->ownedCars->empty(); }
const std::string& PlayerInfo::Nickname() const {
  static const std::string none;
  return userData ? userData->nickname.Get() : none;
}

void PlayerInfo::OnCreate() {
  StrictSingleton::OnCreate();
  QvGameManager::onOldSaves.Add(this, &PlayerInfo::MigrateAllSaves);
}

void PlayerInfo::OnStart() {
  StrictSingleton::OnStart();
  Run(InitializeUserDataWhenReady());
}

bool PlayerInfo::HasChosenName() const {
  // Older versions called everybody "Guest" at first.
  return !Nickname().empty() && Nickname() != "Guest" && !Nickname().starts_with(guestPrefix);
}

Routine PlayerInfo::InitializeUserDataWhenReady() {
  // Save data of an older version must be migrated first. Otherwise it would overwrite the nickname that is set here.
  while (SaveFileManager::LoadedStatus() != LoadStatus::Loaded || SaveFileManager::IsMigrationRequired())
    co_await NextFrame();
  if (!userData) userData = std::make_unique<PlayerData>();
  // Only write actual changes. Otherwise the file would look newer than the account's cloud save.
  userData->gameProgress.Change([](GameProgressData& progress) { return progress.CheckAndAppendZoneProogress(); });
  userData->ownedCars.Change(
      [](std::vector<CarSaveData>& cars) {
        bool changed = false;
        for (CarSaveData& car : cars) changed |= car.InitalizeCarParts();
        return changed;
      },
      silently);
  if (Nickname().empty()) userData->nickname = fmt::format("{}{}", guestPrefix, Random::Range(0, 1000));
  _initialized = true;
  for (const Action<>& callback : std::exchange(onInitializedCallback, {})) Guard("[PlayerInfo]", [&] { callback(); });
}

void PlayerInfo::AddUserDataInitializedCallback(Action<> callback) {
  if (_initialized) return callback();
  onInitializedCallback.push_back(std::move(callback));
}

void PlayerInfo::ProcessCarData() {
  AddUserDataInitializedCallback([this] {
    carUpgradeTotal = 0;
    for (const CarSaveData& car : userData->ownedCars) carUpgradeTotal += car.TotalCarLevel();
  });
}

// Coins and diamonds are saved even without a change, but only a change raises the event. Purchases of cars and
// upgrades write the balance without calling these functions, so quests about spending money don't count them.
void PlayerInfo::SetCoin(int value) {
  if (!userData) return;
  const int old = Coin();
  userData->coin = value;
  if (value != old) OnCoinValueChanged.Raise(value - old, value);
  if (value > old) OnMoneyGained.Raise("Coin");
}

void PlayerInfo::SetDiamond(int value) {
  if (!userData) return;
  const int old = Diamond();
  userData->diamond = value;
  if (value != old) OnDiamondValueChanged.Raise(value - old, value);
  if (value > old) OnMoneyGained.Raise("Diamond");
}

void PlayerInfo::SetEventAttempts(int value) {
  if (userData) userData->eventAttempts = value;
}

void PlayerInfo::SetBalance(Saved<int>& stored, int old, int value, CurrencyEvent& changed) {
  if (value == old) return;
  stored = value;
  changed.Raise(value - old, value);
}

void PlayerInfo::SetBronzeKey(int value) {
  if (userData) SetBalance(userData->bronzeKey, BronzeKey(), value, OnBronzeKeyValueChanged);
}
void PlayerInfo::SetSilverKey(int value) {
  if (userData) SetBalance(userData->silverKey, SilverKey(), value, OnSilverKeyValueChanged);
}
void PlayerInfo::SetGoldKey(int value) {
  if (userData) SetBalance(userData->goldKey, GoldKey(), value, OnGoldKeyValueChanged);
}
void PlayerInfo::SetRacePassExperience(int value) {
  if (userData) SetBalance(userData->racePassExperience, RacePassExperience(), value, OnRacePassExperienceValueChanged);
}

void PlayerInfo::SetCurrentCarId(int carId) {
  if (userData && carId != CurrentCarId()) userData->currentCarId = carId;
}

int PlayerInfo::CurrentZoneId() const {
  if (!userData) return 0;
  return std::clamp(userData->currentZoneId.Get(), 0,
                    std::max(MissionDataManager::Instance()->GetTotalZoneCount() - 1, 0));
}

void PlayerInfo::SetCurrentEventMissionNumber(int number) {
  if (!userData || number == CurrentEventMissionNumber()) return;
  userData->completedCurrentEventMission = false;
  userData->attemptedCurrentEventMission = false;
  userData->currentEventMissionNumber = number;
}
void PlayerInfo::SetCurrentEventAttempted(bool value) {
  if (userData && value != CurrentEventAttempted()) userData->attemptedCurrentEventMission = value;
}
void PlayerInfo::SetCurrentEventCompleted(bool value) {
  if (userData && value != CurrentEventCompleted()) userData->completedCurrentEventMission = value;
}

std::vector<int> PlayerInfo::CurrentDisplayCarIds() {
  if (!userData) return {};
  const auto& shown = userData->currentDisplayCarIds.Get();
  if (int(shown.size()) >= NUM_DISPLAY_CAR_SLOTS) return shown;
  userData->currentDisplayCarIds.Change([this](std::vector<int>& ids) {
    while (int(ids.size()) < NUM_DISPLAY_CAR_SLOTS) {
      int next = -1;  // the first owned car that isn't displayed yet
      for (const CarSaveData& car : userData->ownedCars)
        if (next == -1 && car.carId != CurrentCarId() && !Contains(ids, car.carId)) next = car.carId;
      ids.push_back(next);
    }
  });
  return userData->currentDisplayCarIds;
}

void PlayerInfo::ChangeCar(int carId, const std::function<void(CarSaveData&)>& change) {
  if (!OwnsCar(carId)) return;
  userData->ownedCars.Change(
      [&](std::vector<CarSaveData>& cars) { change(*std::ranges::find(cars, carId, &CarSaveData::carId)); }, silently);
}
