#pragma once
#include <random>
#include <string>
#include <vector>

#include "services/rooms/RoomHall.h"

// What tests of rooms over a network and without one share.

// Like those of live races, which LiveRaceService::Rules gives to the real service.
const std::vector<services::rooms::PropertyRule> roomRules{
    {"newUser-", services::rooms::PropertyRule::Right::OwnName},
    {"race_", services::rooms::PropertyRule::Right::ClaimOfView}};

static_assert(
    int(services::rooms::Kind::Count) == 28,
    "a new kind of message belongs into the Babble of the tests BearAnyMessage or APlayerBearsWhateverAServiceSays");
// Real messages, half of them with some bytes changed; now and then lists within lists.
class Babble {
 public:
  explicit Babble(std::vector<std::string> honest) : honest(std::move(honest)) {}
  std::string Next() {
    if (++said % 20 == 0) return std::string(1 + Below(2000), char(0x91 + Below(4)));
    std::string bytes = honest[Below(honest.size())];
    if (said % 2)
      for (size_t changes = 1 + Below(4); changes > 0; --changes) bytes[Below(bytes.size())] = char(chance());
    return bytes;
  }

 private:
  size_t Below(size_t end) { return chance() % end; }
  std::vector<std::string> honest;
  std::mt19937 chance{7};
  int said = 0;
};
