#include "game/driving/player/ThisDrive.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "game/driving/vehicles/EngineDB.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/driving/vehicles/sound/CarSounds.h"

void VKX_CarControllerV3::SetCanControl(bool can) {
  canControl = can;
  if (!can) return;
  controlSince = Time::now;
  SetEnabled(true);
  clutchInput = handbrakeInput = brakeInput = 0;
  direction = 1;
  launched = launchedAtStart;
  if (carId >= 0) drifts.BeginLaunch();  // not when SpawnVKX() calls this, before it sets `carId`
  currentGear = 0;
  changingGear = false;
  rigid->Halt();
}

void VKX_CarControllerV3::StopCar() {
  SetEnabled(false);
  speed = gasInput = 0;  // with an open throttle, burning nitro would still show flames
  rigid->SetVelocity(vec3(0));
  if (allWheelColliders.empty()) return LogWarning("All wheel colliders are null.");
  for (const auto& wheel : allWheelColliders) {
    if (!wheel) continue;
    wheel->StopSkidSound();
    wheel->wheelCollider().Roll(0);          // wheels that still turned would push the car off again
    wheel->wheelCollider().motorTorque = 0;  // nothing else resets it, and the throttle may have been open until now
    wheel->wheelCollider().brakeTorque = brakeTorque;  // holds the car on a hill until it drives again
  }
}

// Only lowers `speed`, until the next fixed step measures it again. What stops the car is the handbrake, which
// OnUpdate() applies while `canControl` is false.
void VKX_CarControllerV3::StopCarSlowly() {
  Run([this]() -> Routine {
    for (; int(speed) > 0; speed *= 1 - 0.67f * Time::fixedStep) co_await EndOfFrame();
  });
}

void VKX_CarControllerV3::ResetCar(vec3 position, quat rotation) {
  teleportedThisUpdate = true;
  transform->SetWorldPose(position, rotation);
  rigid->SetAngularVelocity(vec3(0));
  resetTime = 0;
  glances.Stop();
  StopCar();
  SetEnabled(true);
  canControl = liveRaceStatus == LiveRaceStatus::InRace;
}

bool VKX_CarControllerV3::IsPlayer() const {
  const DriveFacts& drive = ThisDrive();
  if (drive.gameState == GameState::IN_GARAGE) return true;
  if (drive.currentMissionData && drive.currentMissionData->IsMultiplayer)
    return isMine.value_or(!externalController && canControl);
  return CurrentCar() == this;
}

void VKX_CarControllerV3::OnRaceFinish() {
  distanceTravelled = timePlayed = nosUsed = lastUpdateDistance = timeSinceDistanceUpdate = 0;
  previousLocation.reset();
}

void VKX_CarControllerV3::EnableNosOnVehicle() { useNOS = true; }

void VKX_CarControllerV3::UpdateCarAppearance(bool isPlayer) {
  EngineDB::AddEngineToCar(isPlayer, *this);
  const Skins::SkinDb* skins = Skins::SkinDb::Instance();
  if (!skins) return;
  const Skins::SkinInfo* skin = isPlayer ? skins->GetSelectedSkinByCarID(carId) : skins->GetSkinByGuid(ownersSkin);
  if (skin && skin->material) SetSkin(*skin);
}

void VKX_CarControllerV3::SetSkin(const Skins::SkinInfo& skin) {
  if (auto* swapper = object->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include))
    swapper->SwitchSkin(skin.material);
}

void VKX_CarControllerV3::UseNOS(bool oneTimeCharge) {
  if (useBoost && boostInput <= 1 && !burnRunning && NoS > emptyNoS) Run(Burn(oneTimeCharge));
}

// Once started, nitro burns until the tank is empty, which then refills. Besides raising the engine's torque, it pushes
// the car directly, and hardest at the start of a burn.
Routine VKX_CarControllerV3::Burn(bool oneTimeCharge) {
  burnRunning = true;
  for (; NoS > emptyNoS; co_await FixedStep()) {
    useBoost = false;
    boostInput = nitroTorque;
    if (IsNitroPushing() && speed < maxspeed && !_isCarAirborne)
      rigid->AddForce(transform->Forward() * (nitroPush * NoS / 100), ForceMode::Acceleration);
    NoS -= NoSConsumption * Time::fixedStep;
    NoSRegenerateTime = 0;
  }
  constexpr float refillDelay = 3;      // seconds before the tank starts to refill
  constexpr float refillFactor = 1.5f;  // refilling takes this many times as long as a burn
  if (oneTimeCharge) useNOS = false;
  useBoost = false;
  boostInput = 1;
  burnRunning = false;
  if (CarSounds* sounds = Get<CarSounds>()) sounds->BlowOff();
  for (; NoS < 100 && !burnRunning; co_await FixedStep()) {
    if (NoSRegenerateTime > refillDelay) NoS = std::min(100.f, NoS + NoSConsumption / refillFactor * Time::fixedStep);
    NoSRegenerateTime += Time::fixedStep;
  }
}
