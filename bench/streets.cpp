// Watches places of the city for five minutes each, by day and by night. Prints who is in view, whether anybody appears
// or disappears there, and whether cars get stuck.
//
//   bench/run streets [kerb|lane] [x z …]
#include "engine/draw/View.h"
#include "tests/InAnotherRun.h"
#include "tests/game/driving/city/StreetWatch.h"

namespace {

void Watch(const std::vector<vec2>& positions, const std::string& light, const std::string& from) {
  constexpr float seconds = 300;
  StreetWatch street;
  View::SetEnvironment(light);
  Random::Seed(light == "night" ? 7 : 1);  // another seed, so that other cars come at night
  for (const vec2 near : positions) {
    const auto [position, heading] = street.PoseOnStreet(near, from == "lane");
    street.StandAt(position, heading, seconds);
    fmt::print("street {:5.0f} {:5.0f} {:5} {}", near.x, near.y, light, from);
    for (const auto& [name, counted] : {std::pair("cars", &street.cars), {"people", &street.people}})
      fmt::print(" | {} {:4.1f}, none for {:2.0f} s, {} came or went", name, counted->Mean(), counted->longest,
                 counted->popIns);
    fmt::print(" | longest stop {:3.0f} s, {:4.1f} in jams\n", street.jams.longest, street.jams.carSeconds / seconds);
    std::fflush(stdout);
  }
}

}  // namespace

int main(int count, char** arguments) {
  const std::string from = count > 1 ? arguments[1] : "kerb";
  std::vector<vec2> positions;
  for (int i = 3; i < count; i += 2) positions.emplace_back(std::stof(arguments[i - 1]), std::stof(arguments[i]));
  if (positions.empty())
    positions = {{96, 520}, {405, 200}, {128, 955}, {-123, 965}, {-554, 35}, {-235, 760}, {610, 1230}, {130, -300}};
  bool done = true;
  for (const char* light : {"day", "night"}) done &= InAnotherRun([&] { Watch(positions, light, from); });
  return done ? 0 : 1;
}
