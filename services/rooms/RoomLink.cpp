#include "services/rooms/RoomLink.h"

#include <enet/enet.h>

#include <list>
#include <random>

#include "engine/base/Task.h"
#include "engine/base/Time.h"

namespace services::rooms {
namespace {

constexpr uint32_t tick = 4;                                    // milliseconds between checks for messages to send
constexpr uint32_t firstTimeout = 3000, longestTimeout = 6000;  // milliseconds without an answer
constexpr uint32_t disconnectTime = 100;                        // milliseconds for sending the last messages
constexpr double connectTimeout = 5;                            // seconds
// A minimised game fetches no messages. Once this many are waiting, after some minutes in a full city, only reliable
// ones are still added. Earlier ones are kept, because the state of another car may say that it has won the race.
constexpr size_t maxUnread = 20'000;
// Beyond this, the connection ends. Otherwise strangers could fill the memory while the game is minimised.
constexpr size_t maxUnreadBytes = 64 << 20;

std::mutex conditionsLock;
RoomLink::Conditions conditions;

RoomLink::Conditions CurrentConditions() {
  const std::lock_guard hold(conditionsLock);
  return conditions;
}

bool IsCut() { return engine::Time::RealNow() < CurrentConditions().cutUntil; }

// Returns a random number from 0 to 1. It comes from a generator of this thread, so that the game's random numbers only
// depend on their seed.
double Chance() {
  thread_local std::mt19937 generator(std::random_device{}());
  return std::uniform_real_distribution<double>()(generator);
}

// If the program stood still, turns back the clock that the timeouts use, as if that time hadn't passed.
void SkipPause() {
  constexpr uint32_t longestGap = 1000;  // milliseconds; the network is normally checked far more often
  static std::mutex clockLock;
  static uint32_t lastCheck = enet_time_get();
  const std::lock_guard hold(clockLock);
  if (enet_time_get() - lastCheck > longestGap) enet_time_set(lastCheck);
  lastCheck = enet_time_get();
}

// Delays and loses messages, as set by SimulateConditions().
class MessageDelay {
 public:
  void Take(std::string bytes, bool reliable) {
    const RoomLink::Conditions now = CurrentConditions();
    if (!reliable && (IsCut() || Chance() < now.loss)) return;
    double due = engine::Time::RealNow() + now.delay + now.jitter * (Chance() * 2 - 1);
    // Reliable messages keep their order, and are sent again after an interruption.
    if (reliable) due = lastReliableDue = std::max({due, lastReliableDue, now.cutUntil});
    inTransit.push_back({due, std::move(bytes), reliable});
  }
  template <class Arrive>
  void Deliver(const Arrive& arrive) {
    const double now = engine::Time::RealNow();
    for (auto message = inTransit.begin(); message != inTransit.end();)
      if (message->due <= now) {
        arrive(std::move(message->bytes), message->reliable);
        message = inTransit.erase(message);
      } else
        ++message;
  }

 private:
  struct Delayed {
    double due;
    std::string bytes;
    bool reliable;
  };
  std::list<Delayed> inTransit;
  double lastReliableDue = 0;
};

}  // namespace

void StartTransport() {
  // Only uses zeroed memory: a message may claim more bytes than it brings, and the rest would be other players' data.
  static const ENetCallbacks memory{.malloc = [](size_t size) { return std::calloc(1, size); }, .free = std::free};
  static const bool started = enet_initialize_with_callbacks(ENET_VERSION, &memory) == 0;
  if (!started) throw std::runtime_error("the network cannot be used");
}

void SetTimeouts(_ENetPeer* peer) { enet_peer_timeout(peer, 0, firstTimeout, longestTimeout); }

int WaitForEvent(_ENetHost* host, _ENetEvent* event, uint32_t timeout) {
  SkipPause();  // before anything is sent, because a packet is only repeated some time after its own time
  enet_host_flush(host);
  enet_uint32 condition = ENET_SOCKET_WAIT_RECEIVE;
  enet_socket_wait(host->socket, &condition, timeout);
  SkipPause();
  return enet_host_service(host, event, 0);
}

// Reliable messages use channel 0, which tells the receiver that they are reliable.
void SendPacket(_ENetPeer* peer, std::string_view bytes, bool reliable) {
  const uint32_t flags = reliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNSEQUENCED;
  ENetPacket* packet = enet_packet_create(bytes.data(), bytes.size(), flags);
  if (!packet || enet_peer_send(peer, reliable ? 0 : 1, packet) == 0) return;
  if (reliable && peer->state == ENET_PEER_STATE_CONNECTED)
    engine::LogWarning("[Rooms] a message of {} bytes cannot be sent", bytes.size());
  enet_packet_destroy(packet);
}

void RoomLink::SimulateConditions(Conditions now) {
  const std::lock_guard hold(conditionsLock);
  conditions = now;
}

RoomLink::RoomLink(std::string host, uint16_t port)
    : thread([this, host = std::move(host), port] { Work(host, port); }) {}

RoomLink::~RoomLink() {
  ending = true;
  thread.join();
}

void RoomLink::Send(std::string bytes, bool reliable) {
  const std::lock_guard hold(lock);
  sending[reliable].push_back(std::move(bytes));
}

std::deque<RoomLink::Message> RoomLink::Fetch() {
  const std::lock_guard hold(lock);
  unreadBytes = 0;
  return std::exchange(received, {});
}

void RoomLink::Work(std::string name, uint16_t port) {
  StartTransport();
  ENetHost* host = enet_host_create(nullptr, 1, linkChannels, 0, 0);
  // Without a name server, the lookup takes many seconds. The destructor waits for this thread, so another one does it.
  const auto lookup = engine::Task<ENetAddress>::Run([name, port] {
    ENetAddress address{0, port};
    if (enet_address_set_host(&address, name.c_str()) != 0) throw std::runtime_error("no address of " + name);
    return address;
  });
  while (!lookup.Done() && !ending) std::this_thread::sleep_for(std::chrono::milliseconds(tick));
  ENetPeer* peer = nullptr;
  if (host && lookup.Succeeded()) peer = enet_host_connect(host, &lookup.Value(), linkChannels, 0);
  if (!peer) {
    if (host) enet_host_destroy(host);
    state = State::Closed;
    return;
  }
  host->maximumPacketSize = maxAnswerSize;
  host->intercept = [](ENetHost*, ENetEvent*) { return int(IsCut()); };
  SetTimeouts(peer);

  const double began = engine::Time::RealNow();
  MessageDelay out, in;
  ENetEvent event;
  while (!ending && state != State::Closed) {
    for (int found = WaitForEvent(host, &event, tick); found > 0; found = enet_host_check_events(host, &event)) {
      if (event.type == ENET_EVENT_TYPE_CONNECT) state = State::Open;
      if (event.type == ENET_EVENT_TYPE_DISCONNECT) state = State::Closed;
      if (event.type != ENET_EVENT_TYPE_RECEIVE) continue;
      in.Take({reinterpret_cast<const char*>(event.packet->data), event.packet->dataLength}, event.channelID == 0);
      enet_packet_destroy(event.packet);
    }
    if (state == State::Connecting && engine::Time::RealNow() - began > connectTimeout) state = State::Closed;

    const std::lock_guard hold(lock);
    in.Deliver([this](std::string bytes, bool reliable) {
      if (!reliable && received.size() >= maxUnread) return;
      unreadBytes += bytes.size();
      received.push_back({std::move(bytes), engine::Time::RealNow()});
    });
    if (unreadBytes > maxUnreadBytes) ending = true;
    for (const bool reliable : {true, false})
      for (std::string& bytes : std::exchange(sending[reliable], {})) out.Take(std::move(bytes), reliable);
    out.Deliver([peer](const std::string& bytes, bool reliable) { SendPacket(peer, bytes, reliable); });
  }
  if (state != State::Closed) {
    enet_peer_disconnect_later(peer, 0);
    while (enet_host_service(host, &event, disconnectTime) > 0 && event.type != ENET_EVENT_TYPE_DISCONNECT)
      if (event.type == ENET_EVENT_TYPE_RECEIVE) enet_packet_destroy(event.packet);
    enet_peer_disconnect_now(peer, 0);  // if the last messages aren't confirmed yet
    state = State::Closed;
  }
  enet_host_destroy(host);
}

}  // namespace services::rooms
