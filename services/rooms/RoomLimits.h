#pragma once
#include <cstddef>
#include <ctime>

namespace services::rooms {

// What players may make a room service do and keep. RoomServer and tests adjust the values that aren't constant.
struct RoomLimits {
  static constexpr int maxMessages = 100;               // per second from one player; others wait
  static constexpr size_t maxWaitingSize = 256 * 1024;  // bytes of one player's waiting messages
  // Processor time in seconds that counts as another message. Nearly all messages take far less, but whatever players
  // send, each of them can only take a twentieth of the service's time.
  static constexpr double timePerMessage = 0.0005;
  std::clock_t (*processorTime)() = std::clock;  // tests that don't measure it replace it
  // When a player causes this many bytes to be sent, that counts as another message.
  static constexpr size_t bytesPerMessage = 8192;
  static constexpr size_t questionsPerMessage = 20;  // this many questions for data count as another message
  // Smallest number of bytes to count for a sent message, since each has a cost.
  static constexpr size_t minBytesSent = 500;
  // Limits for all players of one address together. RoomServer calculates them from its setting `mostOfAddress`, so
  // these values are only used where there is no network, as in tests.
  int maxMessagesPerAddress = 2000;  // per second; beyond it, those of players who send more than their share wait
  size_t maxRoomsPerAddress = 400;
  int newIdsPerAddress = 100;                   // per ten minutes
  static constexpr double greetingTimeout = 5;  // seconds within which a player has to send Hello
  static constexpr int guessCost = 10;          // messages; see RoomHall::CountGuess()
  static constexpr int maxViews = 8;            // of one player, or of the room itself
  static constexpr size_t maxNameLength = 128;
  static constexpr size_t maxSubscriptions = 1000;            // nodes that one player listens to
  static constexpr size_t maxRoomsPerPlayer = 3;              // empty rooms that one player has created
  static constexpr size_t maxReservedSlots = 3;               // per player, in rooms that they have left
  size_t maxRooms = 5000;                                     // fewer than `maxListed` in RoomClient.cpp
  static constexpr size_t maxPropertiesPerAddress = 4 << 20;  // bytes for the properties of all its rooms
  static constexpr size_t maxNewRoomSize = 32 * 1024;         // bytes for the properties of a new room
  static constexpr size_t maxLobbyProperties = 16;            // of one room
  static constexpr size_t maxShownPerAddress = 48 * 1024;  // bytes that its rooms show in a list; others are left out
  static constexpr size_t maxFilterLength = 128;           // of a search, which applies it to all rooms of a lobby
  static constexpr size_t maxMemberValueSize = 256;  // bytes of the value of a property to which a PropertyRule applies
  static constexpr size_t maxPlayerSize = 2048;      // bytes of a player's properties
  static constexpr size_t maxPlayerMemory = 8192;    // the same, in memory
  size_t maxIds = 100'000;                           // ids that are remembered, with their keys
  static constexpr int maxKeepTime = 600'000;        // milliseconds that a slot or an empty room is kept
};

}  // namespace services::rooms
