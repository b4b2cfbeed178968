#include "game/driving/missions/track/SpeedCamera.h"

#include "engine/interface/Widget.h"
#include "engine/motion/Tween.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(SpeedCamera)

namespace {

// Segments of each digit, from the lowest bit: top, upper right, lower right, bottom, lower left, upper left, middle.
// tools/city/stunts/SpeedTrap.cpp builds them in the same order.
constexpr uint8_t segments[] = {0b0111111, 0b0000110, 0b1011011, 0b1001111, 0b1100110,
                                0b1101101, 0b1111101, 0b0000111, 0b1111111, 0b1101111};

}  // namespace

void SpeedCamera::OnEnable() {
  pictureTaken = false;
  Show(-1);
}

// Shows the speed until it is judged, one frame after the picture. That speed stays on the display.
void SpeedCamera::OnUpdate() {
  GameplayManager* game = GameplayManager::IfAvailable();
  if (!game || !game->currentCar) return;
  const bool running = game->gameState == GameState::IN_PLAYING;
  if (pictureTaken && !running) return;
  Show(running ? std::clamp(int(std::abs(game->currentCar->GetMPHSpeed())), 0, 999) : -1);
}

void SpeedCamera::Show(int number) {
  if (number == shown) return;
  shown = number;
  int remaining = std::max(number, 0);
  for (size_t i = digits.size(); i-- > 0; remaining /= 10) {
    const bool lit = number >= 0 && (remaining > 0 || i + 1 == digits.size());  // no leading zeros
    const auto& children = digits[i]->Children();
    for (size_t k = 0; k < children.size(); ++k) children[k]->SetActive(lit && segments[remaining % 10] >> k & 1);
  }
  const auto& mission = GameplayManager::Instance()->currentMissionData;
  // The same rule as in SpeedCameraMode::Judge(). `number` is rounded down, so `>` there is `>=` here.
  const bool enough = mission && float(number) >= mission->Condition(ConditionType::Speed);
  if (smile) smile->SetActive(number >= 0 && enough);
  if (frown) frown->SetActive(number >= 0 && !enough);
}

void SpeedCamera::OnTriggerEnter(Collider& other) {
  if (!GameplayManager::IsIn(GameState::IN_PLAYING)) return;  // the time is over, and the car rolls on
  if (!IsPlayersCar(other) || pictureTaken) return;
  pictureTaken = true;
  constexpr int sparks = 3;
  if (flash) flash->Burst(sparks);
  if (shutter) shutter->Play();
  DazzleDriver();
}

void SpeedCamera::DazzleDriver() {
  const SceneObject* model = Template::Load("ui/camera_flash");
  if (!model) return;
  SceneObject* white = CopyObject(model);
  Group* cover = white->GetInChildren<Group>();
  constexpr float fadeTime = 0.7f;  // seconds
  Tween::Of(white)
      .Append(fadeTime, Ease::OutCubic, [=](float t) { cover->alpha = 1 - t; })
      .Call([=] { Destroy(white); })
      .Unscaled();
}
