// Drives taxi rides in every zone, and prints those that fail: the destination can't be reached, or the passenger
// doesn't get in, get out, cheer and leave.
//
//   bench/run rides [rides per zone, 200 by default]
#include "game/driving/gameplay/passengers/Passenger.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/Pickup.h"
#include "tests/InAnotherRun.h"
#include "tests/game/driving/gameplay/TaxiDriver.h"

namespace {

bool DriveRides(int zone, int count) {
  TaxiDriver taxi;
  taxi.StartUp();
  taxi.OpenUntil(zone);
  int done = 0;
  for (int i = 0; i < count; ++i) {
    Random::Seed(uint64_t(zone * 1000 + i));
    taxi.completed = 0;
    taxi.BeginRide(MissionType::PickUp, 1);
    const auto ride = std::dynamic_pointer_cast<PassengerMission>(taxi.game->CurrentRide());
    const vec3 from = ride->start->transform->WorldPosition(), to = ride->goal->transform->WorldPosition();
    const Ref<Passenger> person = ride->start->person;
    MissionDriver driver(0.85f);
    bool cheers = false;
    for (const double began = Time::now; driver.FindRoute() && Time::now - began < 400;) taxi.DriveOn(driver);
    const vec3 end = taxi.Player()->transform->WorldPosition();
    const bool aboard = ride->missionState != PassengerMission::MissionState::READY;
    for (int step = 0; step < 50 * 14 && person; ++step) {
      cheers |= person->State() == PassengerState::TakingOff;
      taxi.app.Step();
    }
    if (taxi.completed && cheers && !person)
      ++done;
    else
      fmt::print(
          "ride {} {} from {:.0f} {:.0f} to {:.0f} {:.0f}: aboard {:d}, arrived {}, cheers {:d}, still there {:d}, car "
          "at {:.0f} {:.0f}\n",
          zone, i, from.x, from.z, to.x, to.z, aboard, taxi.completed, cheers, bool(person), end.x, end.z);
    taxi.game->ChangeState(GameState::GAME_END);
    taxi.app.Step();
  }
  fmt::print("rides of zone {}: {} of {}\n", zone + 1, done, count);
  return done == count;
}

}  // namespace

int main(int count, char** arguments) {
  const int rides = count > 1 ? std::stoi(arguments[1]) : 200;
  bool done = true;
  for (int zone = 0; zone < MissionDataManager::MaxZoneCount; ++zone)
    done &= InAnotherRun([&] {
      if (!DriveRides(zone, rides)) std::exit(1);
    });
  return done ? 0 : 1;
}
