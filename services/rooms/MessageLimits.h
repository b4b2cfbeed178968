#pragma once
#include <map>

#include "services/rooms/RoomLimits.h"

namespace services::rooms {

// Counts what players make the service do, and decides who has to wait. Everything is counted in messages: those that a
// player sends, and more for the bytes that the service sends in response and for the processor time that this takes.
class MessageLimits {
 public:
  struct Count {
    int messages = 0;   // in this second, with everything else that counts as messages
    double second = 0;  // beginning of the second in which they are counted
  };
  struct AddressUsage {  // by all players of one address
    Count count;
    int connected = 0;  // players
  };
  struct Usage {  // by one player
    Count count;
    AddressUsage* address = nullptr;            // null: an unknown address, which has no limits
    size_t sent = 0;                            // bytes sent because of the player, not yet counted as messages
    std::map<const Usage*, size_t> fromOthers;  // bytes that each has sent to the player since `fromOthersSince`
    double fromOthersSince = 0;
  };

  explicit MessageLimits(const RoomLimits& limits) : limits(limits) {}
  MessageLimits(const MessageLimits&) = delete;  // `limits` belongs to the same hall
  // Whether the player may send another message now. What they have used up beyond their share counts in the following
  // seconds, too. If all players of an address use up its share, only those who send more than the average have to
  // wait.
  bool HasShareLeft(Usage& player, double now) const;
  // Also counts what the player has sent over the previous connection, so that reconnecting doesn't reset the limit.
  static void Continue(Usage& player, const Count& previous);

  // Counts a message, and measures the time from here on. A message that is rejected needs none of the next functions.
  void BeginMessage(Usage& from);
  // From here to EndMessage(), the sender pays for everything that the service sends.
  void BeginCharging(Usage& from) { sender = &from; }
  void EndMessage();
  // Call this for all that is sent, except what AddMessages() counts.
  void CountSent(Usage& receiver, size_t bytes, bool mustArrive, double now);

  // Only between BeginCharging() and EndMessage(): these also count towards the sender's limit.
  void AddMessages(int messages) { sender->count.messages += messages; }
  void AddBytes(size_t bytes);
  bool IsShareUsedUp() const;  // by this message and earlier ones

 private:
  void CountFromSender(Usage& receiver, size_t bytes, double now);
  int TimeCost() const;  // messages that the processor time since `began` counts as

  const RoomLimits& limits;
  Usage* sender = nullptr;  // of the message being read; null: nobody pays
  int messagesBefore = 0;   // the sender's, without that message
  std::clock_t began = 0;   // processor time before it was read
};

}  // namespace services::rooms
