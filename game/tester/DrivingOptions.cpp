// Options for the camera, the grip of the tyres, and positions in the city. None of them are saved.
#include "game/driving/city/quality/CityQualityController.h"
#include "game/driving/city/quality/RiziRodTeleport.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/screens/hud/FastEffect.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/tester/SROptions.h"

using Qv::City::CityAppearanceVariant;
using Qv::City::CityQualityController;
using Qv::City::RiziRodTeleport;

namespace {

using CameraMember = float VKX_Camera::*;
using CurveMember = float FrictionCurve::*;

// ResetCameraToDefaults() uses these values. Players get the ones in VKX_Camera.h instead, some of them changed by
// FastEffect.
constexpr std::pair<CameraMember, float> cameraDefaults[] = {
    {&VKX_Camera::TPSDistance, 8.5f},      {&VKX_Camera::TPSHeight, 1.8f},      {&VKX_Camera::TPSPitchAngle, 10},
    {&VKX_Camera::TPSMinimumFOV, 60},      {&VKX_Camera::TPSMaximumFOV, 65},    {&VKX_Camera::TPSRotationDamping, 2},
    {&VKX_Camera::TPSHeightDamping, 1.5f}, {&VKX_Camera::TPSTiltMaximum, 0.3f}, {&VKX_Camera::TPSTiltMultiplier, 0.03f},
    {&VKX_Camera::TPSYawAngle, 0}};

VKX_Camera* DrivingCamera() {
  const VKX_SceneManager* scene = Find<VKX_SceneManager>();
  return scene ? scene->activePlayerCamera.Get() : nullptr;
}
// Returns the camera's value, or the default if there is no driving camera, as in the garage. Only compiles for values
// in the list above.
template <CameraMember member>
float ReadCamera() {
  constexpr float defaultValue =
      std::ranges::find(cameraDefaults, member, &std::pair<CameraMember, float>::first)->second;
  const VKX_Camera* camera = DrivingCamera();
  return camera ? camera->*member : defaultValue;
}
// FastEffect would undo this change at once, so it has to capture the camera's defaults again. It stops moving the
// camera when the distance or height is set.
void SetCamera(CameraMember member, float newValue) {
  VKX_Camera* camera = DrivingCamera();
  if (!camera) return;
  FastEffect* effect = Find<FastEffect>();
  if (effect) effect->RestoreCameraDefaults();
  camera->*member = newValue;
  if (!effect) return;
  if (member == &VKX_Camera::TPSDistance || member == &VKX_Camera::TPSHeight) effect->adjustCamera = false;
  effect->capturedCameraDefaults = false;
  effect->BindActiveCarAndCamera();
}

// The friction curves of a tyre. The initial values are shown while there is no drivable car.
struct Grip {
  FrictionCurve forward{1, 1, 2, 0.7f, 1}, sideways{1, 1, 2, 1, 1};
};

// The wheels of the player's car, but not those of a car on display, which don't work.
std::vector<VKX_WheelCollider*> Wheels() {
  std::vector<VKX_WheelCollider*> wheels;
  const auto* car = CarManager::IsAvailable() ? CarManager::Instance()->currentCar.Get() : nullptr;
  if (!car) return wheels;
  for (const auto& wheel : {car->FrontLeftWheelCollider, car->FrontRightWheelCollider, car->RearLeftWheelCollider,
                            car->RearRightWheelCollider})
    if (wheel && wheel->carController && wheel->Get<WheelCollider>()) wheels.push_back(wheel.Get());
  return wheels;
}
// Leaves out the factors of the ground and the driving aids, which the tyre contains while the car drives.
Grip GripNow() {
  const std::vector<VKX_WheelCollider*> wheels = Wheels();
  if (wheels.empty()) return {};
  const VKX_WheelCollider& wheel = *wheels.front();
  if (wheel.useOriginalBehavior) return {wheel.originalForwardFrictionCurve, wheel.originalSidewaysFrictionCurve};
  return {wheel.forwardFrictionCurve, wheel.sidewaysFrictionCurve};
}
void SetGrip(FrictionCurve Grip::* direction, CurveMember member, float newValue) {
  Grip grip = GripNow();
  grip.*direction.*member = newValue;
  for (VKX_WheelCollider* wheel : Wheels()) wheel->UpdateFrictionCurves(grip.forward, grip.sideways);
}

std::string CurveText(const char* name, const FrictionCurve& c) {
  return fmt::format("{} - Stiffness: {}, ExtremumSlip: {}, ExtremumValue: {}, AsymptoteSlip: {}, AsymptoteValue: {}",
                     name, c.stiffness, c.extremumSlip, c.extremumValue, c.asymptoteSlip, c.asymptoteValue);
}

}  // namespace

class DrivingOptions : public OptionGroup {
 public:
  float CameraDistance() const { return ReadCamera<&VKX_Camera::TPSDistance>(); }
  void SetCameraDistance(float v) { SetCamera(&VKX_Camera::TPSDistance, v); }
  float CameraHeight() const { return ReadCamera<&VKX_Camera::TPSHeight>(); }
  void SetCameraHeight(float v) { SetCamera(&VKX_Camera::TPSHeight, v); }
  float CameraPitch() const { return ReadCamera<&VKX_Camera::TPSPitchAngle>(); }
  void SetCameraPitch(float v) { SetCamera(&VKX_Camera::TPSPitchAngle, v); }
  float CameraMinFOV() const { return ReadCamera<&VKX_Camera::TPSMinimumFOV>(); }
  void SetCameraMinFOV(float v) { SetCamera(&VKX_Camera::TPSMinimumFOV, v); }
  float CameraMaxFOV() const { return ReadCamera<&VKX_Camera::TPSMaximumFOV>(); }
  void SetCameraMaxFOV(float v) { SetCamera(&VKX_Camera::TPSMaximumFOV, v); }
  float CameraRotationDamping() const { return ReadCamera<&VKX_Camera::TPSRotationDamping>(); }
  void SetCameraRotationDamping(float v) { SetCamera(&VKX_Camera::TPSRotationDamping, v); }
  float CameraHeightDamping() const { return ReadCamera<&VKX_Camera::TPSHeightDamping>(); }
  void SetCameraHeightDamping(float v) { SetCamera(&VKX_Camera::TPSHeightDamping, v); }
  float CameraTiltMax() const { return ReadCamera<&VKX_Camera::TPSTiltMaximum>(); }
  void SetCameraTiltMax(float v) { SetCamera(&VKX_Camera::TPSTiltMaximum, v); }
  float CameraTiltMultiplier() const { return ReadCamera<&VKX_Camera::TPSTiltMultiplier>(); }
  void SetCameraTiltMultiplier(float v) { SetCamera(&VKX_Camera::TPSTiltMultiplier, v); }
  void ResetCameraToDefaults() {
    for (const auto& [member, defaultValue] : cameraDefaults) SetCamera(member, defaultValue);
    if (FastEffect* effect = Find<FastEffect>()) effect->adjustCamera = true;
  }

  float ForwardStiffness() const { return GripNow().forward.stiffness; }
  void SetForwardStiffness(float v) { SetGrip(&Grip::forward, &FrictionCurve::stiffness, v); }
  float ForwardExtremumSlip() const { return GripNow().forward.extremumSlip; }
  void SetForwardExtremumSlip(float v) { SetGrip(&Grip::forward, &FrictionCurve::extremumSlip, v); }
  float ForwardExtremumValue() const { return GripNow().forward.extremumValue; }
  void SetForwardExtremumValue(float v) { SetGrip(&Grip::forward, &FrictionCurve::extremumValue, v); }
  float ForwardAsymptoteSlip() const { return GripNow().forward.asymptoteSlip; }
  void SetForwardAsymptoteSlip(float v) { SetGrip(&Grip::forward, &FrictionCurve::asymptoteSlip, v); }
  float ForwardAsymptoteValue() const { return GripNow().forward.asymptoteValue; }
  void SetForwardAsymptoteValue(float v) { SetGrip(&Grip::forward, &FrictionCurve::asymptoteValue, v); }
  float SidewaysStiffness() const { return GripNow().sideways.stiffness; }
  void SetSidewaysStiffness(float v) { SetGrip(&Grip::sideways, &FrictionCurve::stiffness, v); }
  float SidewaysExtremumSlip() const { return GripNow().sideways.extremumSlip; }
  void SetSidewaysExtremumSlip(float v) { SetGrip(&Grip::sideways, &FrictionCurve::extremumSlip, v); }
  float SidewaysExtremumValue() const { return GripNow().sideways.extremumValue; }
  void SetSidewaysExtremumValue(float v) { SetGrip(&Grip::sideways, &FrictionCurve::extremumValue, v); }
  float SidewaysAsymptoteSlip() const { return GripNow().sideways.asymptoteSlip; }
  void SetSidewaysAsymptoteSlip(float v) { SetGrip(&Grip::sideways, &FrictionCurve::asymptoteSlip, v); }
  float SidewaysAsymptoteValue() const { return GripNow().sideways.asymptoteValue; }
  void SetSidewaysAsymptoteValue(float v) { SetGrip(&Grip::sideways, &FrictionCurve::asymptoteValue, v); }
  bool UseOriginalWheelBehavior() const {
    const std::vector<VKX_WheelCollider*> wheels = Wheels();
    return !wheels.empty() && wheels.front()->useOriginalBehavior;
  }
  void SetUseOriginalWheelBehavior(bool on) {
    for (VKX_WheelCollider* wheel : Wheels()) wheel->ResetFrictionCurves(on);
  }
  // Restores the friction that the wheels had when the car was created.
  void ResetWheelFrictionToDefaults() {
    if (Wheels().empty()) return;
    SetUseOriginalWheelBehavior(true);
    const Grip original = GripNow();
    for (VKX_WheelCollider* wheel : Wheels()) {
      wheel->forwardStiffness = original.forward.stiffness;
      wheel->sidewaysStiffness = original.sideways.stiffness;
    }
    SetUseOriginalWheelBehavior(false);  // back to the current handling preset, but with the original stiffness
    const Grip grip = GripNow();
    Log("Reset wheel friction to car's original values:\n{}\n{}", CurveText("Forward", grip.forward),
        CurveText("Sideways", grip.sideways));
  }

  bool ProposedCityAppearance() const { return CityQualityController::Appearance() == CityAppearanceVariant::Proposed; }
  void SetProposedCityAppearance(bool on) {
    CityQualityController::SetAppearance(on ? CityAppearanceVariant::Proposed : CityAppearanceVariant::Production);
  }
  void TeleportRiziRodArtDeco() { Teleport(RiziRodTeleport::ArtDecoStripPosition, 90); }
  void TeleportRiziRodBoulevard() { Teleport(RiziRodTeleport::BayfrontBoulevardPosition, 95); }
  void TeleportRiziRodCauseway() { Teleport(RiziRodTeleport::CausewayCrestPosition, 90); }
  void TeleportRiziRodWestJoin() { Teleport(RiziRodTeleport::WestJoinPosition, 0); }
  void TeleportRiziRodEastJoin() { Teleport(RiziRodTeleport::EastJoinPosition, 0); }

  MEMBERS(DrivingOptions, OptionGroup, CameraDistance, CameraHeight, CameraPitch, CameraMinFOV, CameraMaxFOV,
          CameraRotationDamping, CameraHeightDamping, CameraTiltMax, CameraTiltMultiplier, ResetCameraToDefaults,
          ForwardStiffness, ForwardExtremumSlip, ForwardExtremumValue, ForwardAsymptoteSlip, ForwardAsymptoteValue,
          SidewaysStiffness, SidewaysExtremumSlip, SidewaysExtremumValue, SidewaysAsymptoteSlip, SidewaysAsymptoteValue,
          UseOriginalWheelBehavior, ResetWheelFrictionToDefaults, ProposedCityAppearance, TeleportRiziRodArtDeco,
          TeleportRiziRodBoulevard, TeleportRiziRodCauseway, TeleportRiziRodWestJoin, TeleportRiziRodEastJoin)

 private:
  static void Teleport(vec3 position, float heading) { RiziRodTeleport::TeleportActiveVehicle(position, heading); }
};
REGISTER(DrivingOptions)

namespace {

constexpr const char *camera = "Camera Settings", *physics = "Vehicle Physics", *district = "Rizi Rod District";

const OptionsOf<DrivingOptions> driving({
    {"CameraDistance", camera},
    {"CameraHeight", camera},
    {"CameraPitch", camera, "", 0, 90},
    {"CameraMinFOV", camera, "", 30, 90},
    {"CameraMaxFOV", camera, "", 30, 90},
    {"CameraRotationDamping", camera, "", 0, 5},
    {"CameraHeightDamping", camera, "", 0, 5},
    {"CameraTiltMax", camera, "", 0, 1},
    {"CameraTiltMultiplier", camera, "", 0, 0.1f},
    {"ResetCameraToDefaults", camera},
    {"ForwardStiffness", physics, "", 0.1f, 2, 0.1f},
    {"ForwardExtremumSlip", physics, "", 0.1f, 2, 0.1f},
    {"ForwardExtremumValue", physics, "", 0.1f, 2, 0.1f},
    {"ForwardAsymptoteSlip", physics, "", 0.1f, 3, 0.1f},
    {"ForwardAsymptoteValue", physics, "", 0.1f, 2, 0.1f},
    {"SidewaysStiffness", physics, "", 0.1f, 2, 0.1f},
    {"SidewaysExtremumSlip", physics, "", 0.1f, 2, 0.1f},
    {"SidewaysExtremumValue", physics, "", 0.1f, 2, 0.1f},
    {"SidewaysAsymptoteSlip", physics, "", 0.1f, 3, 0.1f},
    {"SidewaysAsymptoteValue", physics, "", 0.1f, 2, 0.1f},
    {"UseOriginalWheelBehavior", physics},
    {"ResetWheelFrictionToDefaults", physics},
    {"ProposedCityAppearance", "City Quality"},
    {"TeleportRiziRodArtDeco", district, "Art Deco Strip"},
    {"TeleportRiziRodBoulevard", district, "Bayfront Blvd"},
    {"TeleportRiziRodCauseway", district, "Flamingo Causeway"},
    {"TeleportRiziRodWestJoin", district, "CP-West Join"},
    {"TeleportRiziRodEastJoin", district, "CP-East Join"},
});

}  // namespace
