#pragma once
#include <random>
#include <string>
#include <vector>

#include "services/rooms/RoomHall.h"

// Shared by the tests of rooms with and without a network.

// Like the rules for live races, see LiveRaceService::Rules.
const std::vector<services::rooms::PropertyRule> roomRules{
    {"newUser-", services::rooms::PropertyRule::Right::OwnName},
    {"race_", services::rooms::PropertyRule::Right::ClaimOfView}};

static_assert(int(services::rooms::Kind::Count) == 28,
              "add the new kind of message to the Babble in SurviveAnyMessage or TheClientSurvivesAnyMessage");
// Generates valid messages, half of them with some bytes changed, and now and then deeply nested lists.
class Babble {
 public:
  explicit Babble(std::vector<std::string> validMessages) : validMessages(std::move(validMessages)) {}
  std::string Next() {
    if (++messageCount % 20 == 0) return std::string(1 + RandomBelow(2000), char(0x91 + RandomBelow(4)));
    std::string bytes = validMessages[RandomBelow(validMessages.size())];
    if (messageCount % 2)
      for (size_t changes = 1 + RandomBelow(4); changes > 0; --changes)
        bytes[RandomBelow(bytes.size())] = char(chance());
    return bytes;
  }

 private:
  size_t RandomBelow(size_t end) { return chance() % end; }
  std::vector<std::string> validMessages;
  std::mt19937 chance{7};
  int messageCount = 0;
};
