// Measures how fair the races are: ten runs of each race for players who use 100, 90 and 80 % of their tyres' grip.
//
//   bench/run fairness [runs] [part of a race's name, such as 3_Boss] [car id]
//
// By default each race uses the first car of its tier. A good player (90) should win six to eight of ten races, the
// best all of them, and a slow one at most two. Everybody should have a rival within 60 m for two thirds of the race.
// If not, change the mission's AISpeedMod: 0.1 more makes the rivals about 1.5 s faster per minute. If their cars can't
// keep up with that, raise AIAccelMod. The races of one line are driven in sequence, like a player who tries again.
// Rivals have good days at regular intervals (RacePace::NewDay), so a single race with the same seed may end
// differently. Three races are uneven on purpose. Even a slow player narrowly wins the very first one, Second Gear
// (1_Tutorial_3). Third Gear (1_Tutorial_4) is the second chance for those who lost it, and everybody wins Coffee Run
// (1_Story_1).
#include <deque>
#include <thread>

#include "tests/game/driving/gameplay/RaceMeter.h"

namespace {

std::string NameOfRace(const MissionData& race) {
  return fmt::format("{}_{}_{}_{}", race.zoneId + 1, NameOf(race.markerType), race.MissionNumber,
                     race.Condition(ConditionType::TrackId));
}

// Drives a race of a zone again and again, and prints a line about it. `percent`: how much of the grip the player uses.
void Measure(int zone, int number, int percent, int runs, std::optional<int> car) {
  RaceMeter player;
  player.StartUp();
  const SharedMission race = RaceMeter::Races(zone).at(size_t(number));
  player.app.Run(2);  // the game starts in the garage
  player.TakeCar(*race, car);
  int wins = 0;
  float least = INFINITY, most = -INFINITY, spread = 0;
  RaceMeter::Outcome sum;
  for (int run = 1; run <= runs; ++run) {
    const RaceMeter::Outcome one = player.Measure(race, uint32_t(run), float(percent) / 100);
    wins += one.seconds > 0 && one.place == 1;
    least = std::min(least, one.ahead);
    most = std::max(most, one.ahead);
    spread = std::max(spread, one.spread);
    sum.ahead += one.ahead;
    sum.seconds += one.seconds;
    sum.company += one.company;
    sum.mistakes += one.mistakes;
    sum.fastest += one.fastest;
  }
  const float n = float(runs);
  fmt::print("{:24} {:4} {:3}/{:<3}  {:5.1f} {:5.1f} {:5.1f}        {:6.1f} {:6.0f} % {:6.1f} {:8.1f} {:4.0f} km/h\n",
             NameOfRace(*race), percent, wins, runs, least, sum.ahead / n, most, sum.seconds / n, 100 * sum.company / n,
             spread, sum.mistakes / n, sum.fastest / n);
}

}  // namespace

int main(int count, char** arguments) {
  const auto number = [&](int i) { return std::stoi(arguments[i]); };
  if (count > 4) {  // started below
    Measure(number(1), number(2), number(3), number(4), count > 5 ? std::optional(number(5)) : std::nullopt);
    return 0;
  }
  const int runs = count > 1 ? number(1) : 10;
  const std::string nameFilter = count > 2 ? arguments[2] : "", car = count > 3 ? arguments[3] : "";
  fmt::print("{:24} {:>4} {:>7}  {:17} {:>6} {:>8} {:>6} {:>8} {:>9}\n", "race", "pace", "wins",
             "ahead: least, mean, most", "time", "company", "apart", "mistakes", "at line");
  // Earlier races influence later ones, so each line comes from a process of its own. They are printed in their order.
  std::deque<FILE*> running;
  bool failed = false;
  const auto finishFirst = [&] {
    for (char text[200]; std::fgets(text, sizeof text, running.front());) fmt::print("{}", text);
    failed |= ::pclose(running.front()) != 0;
    running.pop_front();
  };
  TestApp app;
  for (int zone = -1; zone < MissionDataManager::MaxZoneCount; ++zone)  // -1: the daily events
    for (int i = 0; const SharedMission& race : RaceMeter::Races(zone)) {
      for (const int percent : {100, 90, 80}) {
        if (NameOfRace(*race).find(nameFilter) == std::string::npos) continue;
        if (running.size() == std::thread::hardware_concurrency()) finishFirst();
        const std::string command = fmt::format("{} {} {} {} {} {}", arguments[0], zone, i, percent, runs, car);
        running.push_back(::popen(command.c_str(), "r"));
      }
      ++i;
    }
  while (!running.empty()) finishFirst();
  return failed ? 1 : 0;
}
