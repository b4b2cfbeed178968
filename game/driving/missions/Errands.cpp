#include "game/driving/missions/Errands.h"

#include "game/driving/missions/Pickup.h"

namespace GameObjectives {

std::string GameObjective::ToString() const { return fmt::format("{},{},{}", desc, bounty, extra_bounty); }

TimeErrand::TimeErrand(float timeLimit, TimingHandler timingHandler)
    : timelimit(timeLimit), timingHandler(std::move(timingHandler)) {
  start();
}

void TimeErrand::start() {
  stop();
  currentTime = 0;
  ticking = App::Run([this]() -> Routine {
    bool isOver = false;
    while (!isOver) {
      co_await RealSeconds(1);
      ++currentTime;
      isOver = timeOut();
      // This must come last, because it may end the errand and destroy this timer.
      timingHandler(mission, timelimit - currentTime);
    }
  });
}

std::string TimeErrand::ToString() const { return fmt::format("{},{}", timelimit, currentTime); }

PickupDropoff::PickupDropoff(Pickup* client, Dropoff* dropOff, GameObjective objective,
                             std::unique_ptr<TimeErrand> timer, CompleteHandler completeHandler)
    : completeHandler(std::move(completeHandler)),
      client(client),
      dropOff(dropOff),
      missionNavigate(client->transform->WorldPosition()),
      gameObjective(std::move(objective)),
      timer(std::move(timer)) {
  client->setSenseRadius(pickupRadius);
  client->setSpeedTolerence(pickSpeed);
  dropOff->setSenseRadius(dropoffRadius);
  dropOff->setSpeedTolerence(dropSpeed);
  dropOff->object->SetActive(false);
  this->timer->setMission(this);
  startTimer();
}

void PickupDropoff::cleanup() {
  if (client) Destroy(client->object);
  if (dropOff) Destroy(dropOff->object);
  stopTimer();
}

}  // namespace GameObjectives
