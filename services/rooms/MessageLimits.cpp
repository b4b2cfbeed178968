#include "services/rooms/MessageLimits.h"

#include <algorithm>

namespace services::rooms {

bool MessageLimits::HasShareLeft(Usage& player, double now) const {
  const auto update = [now](Count& count, int limit) {
    if (now - count.second < 1) return;
    count.messages = int(std::max(0.0, count.messages - (now - count.second) * limit));
    count.second = now;
  };
  update(player.count, RoomLimits::maxMessages);
  if (player.count.messages >= RoomLimits::maxMessages) return false;
  if (!player.address) return true;
  const int limit = limits.maxMessagesPerAddress;
  update(player.address->count, limit);
  return player.address->count.messages < limit || player.count.messages * player.address->connected < limit;
}

void MessageLimits::Continue(Usage& player, const Count& previous) {
  player.count.messages += previous.messages;
  player.count.second = previous.second;
  if (player.address) player.address->count.messages -= previous.messages;  // counted there already
}

void MessageLimits::BeginMessage(Usage& from) {
  messagesBefore = from.count.messages++;
  began = limits.processorTime();
}

void MessageLimits::EndMessage() {
  sender->count.messages += TimeCost();
  if (sender->address) sender->address->count.messages += sender->count.messages - messagesBefore;
  sender = nullptr;
}

void MessageLimits::CountSent(Usage& receiver, size_t bytes, bool mustArrive, double now) {
  if (!sender) return;
  AddBytes(std::max(bytes, RoomLimits::minBytesSent));
  if (mustArrive && &receiver != sender) CountFromSender(receiver, bytes, now);
}

// Messages wait for players with slow connections, who are disconnected if too much waits. So that a few strangers
// can't cause that, whoever sends more than the limit has to wait for several seconds for each player who receives it.
// What others have sent doesn't count: they could use up the limit.
void MessageLimits::CountFromSender(Usage& receiver, size_t bytes, double now) {
  constexpr size_t maxFromSender = 16 * 1024;  // bytes per second
  if (now - receiver.fromOthersSince >= 1) {
    receiver.fromOthers.clear();
    receiver.fromOthersSince = now;
  }
  size_t& fromSender = receiver.fromOthers[sender];
  fromSender += bytes;
  if (fromSender > maxFromSender) AddBytes(bytes * size_t(RoomLimits::maxMessages));
}

void MessageLimits::AddBytes(size_t bytes) {
  sender->sent += bytes;
  sender->count.messages += int(sender->sent / RoomLimits::bytesPerMessage);
  sender->sent %= RoomLimits::bytesPerMessage;
}

bool MessageLimits::IsShareUsedUp() const { return sender->count.messages + TimeCost() >= RoomLimits::maxMessages; }

int MessageLimits::TimeCost() const {
  return int(double(limits.processorTime() - began) / CLOCKS_PER_SEC / RoomLimits::timePerMessage);
}

}  // namespace services::rooms
