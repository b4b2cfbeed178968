#pragma once
#include "engine/physics/WheelCollider.h"
#include "game/Game.h"

// Handling presets. `tunings` in CarBehavior.cpp and `tyrePresets` in VKX_WheelCollider.cpp say what each of them
// changes. Custom changes nothing.
enum class BehaviorType { Simulator, Racing, SemiArcade, Drift, Fun, Custom };
enum class ControllerType { Keyboard, Mobile, Custom };
enum class MobileController { TouchScreen, Gyro, SteeringWheel, Joystick };
enum class Units { KMH, MPH };

// Handling and controls of all cars: content/vehicles/settings.json.
class VKX_Settings {
 public:
  float maxAngularVelocity = 6;  // radians per second
  BehaviorType behaviorType = BehaviorType::SemiArcade;
  bool useFixedWheelColliders = true;
  ControllerType controllerType = ControllerType::Mobile;
  std::string verticalInput = "Vertical", horizontalInput = "Horizontal";
  bool useAutomaticGear = true, runEngineAtAwake = true, autoReverse = true;
  // Resets cars that are stuck or lie on their roof. Without it the player's reset button has no effect either.
  bool autoReset = true;
  // Only read with ControllerType::Keyboard. Players drive with the "keys" of the buttons in ui/race_controls.json.
  std::string handbrakeKey = "Space", engineKey = "I", lowBeamKey = "L", highBeamKey = "K", rightIndicatorKey = "E",
              leftIndicatorKey = "Q", hazardKey = "Z", shiftUpKey = "Left Shift", shiftDownKey = "Left Ctrl",
              neutralKey = "N", boostKey = "F", slowMotionKey = "G", changeCameraKey = "C", lookBackKey = "B";
  Units units = Units::MPH;  // not read: the game always shows miles per hour
  bool useTelemetry = false;
  MobileController mobileController = MobileController::TouchScreen;  // the player's choice
  float UIButtonSensitivity = 3, UIButtonGravity = 5;                 // rise and fall of a pedal per second
  float gyroSensitivity = 2;
  // Sounds; one of several is chosen at random
  std::vector<std::string> gearShiftingClips{"gear_1", "gear_2"}, blowoutClip{"blow_off_1", "blow_off_2"};
  std::vector<std::string> crashClips{"crash_1", "crash_2", "crash_3"}, knockClips{"knock_1", "knock_2", "knock_3"};
  std::vector<std::string> exhaustFlameClips{"backfire_1", "backfire_2"};
  std::string wallClip = "scrape_wall", carClip = "scrape_car";  // for scraping along walls and cars
  std::string NOSClip = "nitro", NOSLitClip = "nitro_lit", turboClip = "turbo";
  std::string reversingClip = "reverse", windClip = "wind", brakeClip = "brake";
  float maxGearShiftingSoundVolume = 0.25f, maxCrashSoundVolume = 1, maxWindSoundVolume = 0.1f,
        maxBrakeSoundVolume = 0.1f;
  bool dontUseAnyParticleEffects = false, dontUseChassisJoint = false, dontUseSkidmarks = false;

  static VKX_Settings& Instance();
  bool ByKeyboard() const { return controllerType == ControllerType::Keyboard; }
};
FIELDS(VKX_Settings, maxAngularVelocity, behaviorType, useFixedWheelColliders, controllerType, verticalInput,
       horizontalInput, useAutomaticGear, runEngineAtAwake, autoReverse, autoReset, handbrakeKey, engineKey, lowBeamKey,
       highBeamKey, rightIndicatorKey, leftIndicatorKey, hazardKey, shiftUpKey, shiftDownKey, neutralKey, boostKey,
       slowMotionKey, changeCameraKey, lookBackKey, units, useTelemetry, mobileController, UIButtonSensitivity,
       UIButtonGravity, gyroSensitivity, gearShiftingClips, crashClips, knockClips, exhaustFlameClips, wallClip,
       carClip, NOSLitClip, blowoutClip, reversingClip, windClip, brakeClip, NOSClip, turboClip,
       maxGearShiftingSoundVolume, maxCrashSoundVolume, maxWindSoundVolume, maxBrakeSoundVolume,
       dontUseAnyParticleEffects, dontUseChassisJoint, dontUseSkidmarks)

// How tyres grip, smoke and sound on one kind of ground.
struct GroundMaterialFrictions {
  std::string groundMaterial;
  float forwardStiffness = 1, sidewaysStiffness = 1;
  float slip = 0.4f;   // from which the tyres smoke
  float damp = 0.25f;  // slows turning wheels down: WheelCollider::dampingRate
  Colour smoke{1, 1, 1, 0.35f};
  std::string groundSound;
};
FIELDS(GroundMaterialFrictions, groundMaterial, forwardStiffness, sidewaysStiffness, slip, damp, smoke, groundSound)

// content/vehicles/grounds.json. Materials that aren't listed count as the first one.
class VKX_GroundMaterials {
 public:
  std::vector<GroundMaterialFrictions> frictions;
  const GroundMaterialFrictions& Of(const std::string& material) const;
  static VKX_GroundMaterials& Instance();
};
FIELDS(VKX_GroundMaterials, frictions)
