#include "game/gameplay/DriveDisplay.h"

#include "engine/motion/Animator.h"
#include "engine/sound/SoundSource.h"

REGISTER(DriveDisplay)

namespace {

const char* Ending(int place) { return place == 1 ? "st" : place == 2 ? "nd" : place == 3 ? "rd" : "th"; }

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
  laps->SetWords(fmt::format("LAP {}/{}", std::min(me.laps.Lap(course) + 1, course.laps), course.laps));
  checkpoints->SetWords(fmt::format("{} / {}", me.laps.passed % count, count));
  const double driven = me.finished > 0 ? me.finished : drive->started > 0 ? Time::now - drive->started : 0;
  clock->SetWords(Clock(driven));
  if (me.finished > 0 && !std::exchange(finished, true)) Say("FINISH", place == 1 ? "reward" : "checkpoint");
}
