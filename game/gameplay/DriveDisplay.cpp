#include "game/gameplay/DriveDisplay.h"

#include "engine/base/Format.h"
#include "engine/motion/Animator.h"
#include "engine/sound/SoundSource.h"
#include "game/core/text/LocalizationManager.h"

REGISTER(DriveDisplay)

namespace {

// What follows the number: "1st"; nothing in some languages.
std::string Ending(int place) {
  constexpr const char* english[] = {"st", "nd", "rd", "th"};
  const int kind = std::min(place, 4);
  return LocalizationManager::Translate(fmt::format("txtPlaceEnding{}", kind), english[kind - 1]);
}

std::string Clock(double seconds) { return fmt::format("{:02}:{:02}", int(seconds) / 60, int(seconds) % 60); }

}  // namespace

void DriveDisplay::Say(const std::string& words, const char* sound) {
  if (SoundSource* source = Get<SoundSource>()) source->PlayOnce(SoundClip::Load(sound));
  message->SetWords(words);
  message->Get<Animator>()->Play(finished ? "Stay" : "Pop");
}

void DriveDisplay::Pause() {
  Time::scale = 0;
  if (pausePopup) pausePopup->SetActive(true);
}

void DriveDisplay::Resume() {
  Time::scale = 1;
  if (pausePopup) pausePopup->SetActive(false);
}

void DriveDisplay::ChangeCamera() {
  if (VKX_Camera* camera = Find<VKX_Camera>()) camera->ChangeCamera();
}

void DriveDisplay::Leave() {
  Time::scale = 1;
  Scene::Load("showroom");
}

void DriveDisplay::Next() { Scene::Load(drive->object->GetScene()->name); }

void DriveDisplay::ShowResult() {
  const FirstDrive::Racer& me = drive->racers.back();
  const int place = drive->Position(me);
  resultPlace->SetWords(std::to_string(place) + Ending(place));
  resultTime->SetWords(fmt::format("{}.{:02}", Clock(me.finished), int(me.finished * 100) % 100));
  result->SetActive(true);
}

void DriveDisplay::OnUpdate() {
  if (!drive || drive->racers.empty() || !drive->racers.back().car) return;
  const FirstDrive::Racer& me = drive->racers.back();
  const VKX_CarControllerV3& car = *me.car;
  const bool miles = VKX_Settings::Instance().units == Units::MPH;
  speed->SetWords(fmt::format("{:.0f}", std::abs(miles ? car.GetMPHSpeed() : car.speed)));
  unit->SetWords(miles ? "mph" : "km/h");
  revs->SetValue((car.engineRPM - car.minEngineRPM) / (car.maxEngineRPM - car.minEngineRPM));
  nitro->SetValue(car.NoS / 100);

  const TrackData& course = *drive->course;
  const int place = drive->Position(me), count = int(course.waypoints.size());
  position->SetWords(std::to_string(place));
  if (std::exchange(shownPlace, place) != place) position->Get<Animator>()->Play("Pop");
  ending->SetWords(Ending(place));
  if (std::exchange(shownReturns, me.returns) != me.returns)
    Say(LocalizationManager::Translate("txtOffRoute", "OFF ROUTE"), "denied");
  laps->SetWords(Format(LocalizationManager::Translate("txtLap", "LAP {0}/{1}"),
                        std::min(me.laps.Lap(course) + 1, course.laps), course.laps));
  checkpoints->SetWords(fmt::format("{} / {}", me.finished > 0 ? count : me.laps.passed % count, count));
  const double driven = me.finished > 0 ? me.finished : drive->started > 0 ? Time::now - drive->started : 0;
  clock->SetWords(Clock(driven));
  if (me.finished <= 0 || std::exchange(finished, true)) return;
  Later(2.5f, &DriveDisplay::ShowResult);
  Say(LocalizationManager::Translate("txtFinish", "FINISH"), place == 1 ? "reward" : "checkpoint");
}
