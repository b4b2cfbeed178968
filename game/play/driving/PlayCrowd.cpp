// Steps that bring further players into the room, for looking at a full one and for measuring:
//   crowd record        notes from now on how this player drives
//   crowd 15 [2s]       15 others join and repeat that drive, over and over, each 2 s ahead of the one before
//   crowd followed      logs how closely their cars here have followed them since the last such step
#include "engine/base/Crypto.h"
#include "engine/play/PlayScript.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/online/LiveRaceService.h"

using namespace services::rooms;

namespace {

struct Moment {
  double time;  // real time
  CarUpdate car;
};
std::vector<Moment> drive;
bool recording = false;

// How the copies of other cars have moved, frame by frame.
struct Following {
  std::vector<float> distances;  // metres from where the car itself was
  int leaps = 0, backwards = 0;
  float fastest = 0;  // m/s
};
Following following;

// A player without a game.
class Rider : public RoomClient {
 public:
  Rider(int place, double ahead) : ahead(ahead) {
    Connection service = VKX_PhotonManager::Rooms().Service();
    service.user = service.nickname = fmt::format("Rider {}", place);
    service.key = NewSigningKey();
    connected.Add([this] { JoinRoom(VKX_PhotonManager::Rooms().Room()->name); });
    joined.Add([this] { Begin(); });
    Connect(service);
  }

  void Ride() {
    if (!car) return;
    now = Now();
    const double real = Time::RealNow();
    if (real >= nextStream) {
      nextStream = real + 1 / double(VKX_PhotonManager::Rooms().streamRate);
      Send(Stream{car, ++streamNumber, Time(), Json::array({now.car.Write()})}, false);
    }
  }

  // Called after the physics, which has moved the copy to the time when the frame began: `now` is the car at that time.
  void LookAtCopy() {
    if (const NetView* copy = car ? VKX_PhotonManager::Rooms().View(car) : nullptr)
      Compare(now.car, copy->transform->WorldPosition());
  }

 private:
  void Begin() {
    const CarDataInfo* info = CarDataManager::Instance()->GetCarData(drive[0].car.carId);
    if (!info) return LogError("[Crowd] there is no car {}", drive[0].car.carId);
    car = Number() * viewNumbers + 1;
    began = engine::Time::RealNow();
    Send(MakeView{{car, Number(), "Playable Cars/" + info->PrefabName, Now().car.position, Now().car.rotation}});
    SetProperties({{LiveRaceService::requestPrefix + Service().user, car}});
  }

  Moment Now() const {
    const double length = drive.back().time - drive[0].time;
    const double at = drive[0].time + std::fmod(engine::Time::RealNow() - began + ahead, std::max(length, 0.1));
    const auto next = std::upper_bound(drive.begin(), drive.end(), at,
                                       [](double time, const Moment& moment) { return time < moment.time; });
    Moment found = next == drive.begin() ? *next : *std::prev(next);
    found.car.position += found.car.velocity * float(at - found.time);  // between two frames of the recording
    return found;
  }

  void Compare(const CarUpdate& truth, vec3 seen) {
    constexpr float settled = 2;            // seconds for a car that has appeared, or after the game was held up
    constexpr float leap = 1, back = .02f;  // metres in a frame, beyond its own way
    const vec3 went = truth.position - lastTruth, followed = seen - lastSeen;
    const bool again = glm::length(went) > 10;  // the drive has restarted
    const bool heldUp = engine::Time::unscaledDelta > engine::Time::longestFrame;
    quietFor = again || heldUp ? 0 : quietFor + engine::Time::unscaledDelta;
    lastTruth = truth.position;
    lastSeen = seen;
    if (quietFor < settled) return;
    following.distances.push_back(glm::distance(truth.position, seen));
    following.fastest = std::max(following.fastest, glm::length(truth.velocity));
    following.leaps += glm::length(followed) > glm::length(went) + leap;
    if (glm::length(truth.velocity) > 1)
      following.backwards += glm::dot(followed, glm::normalize(truth.velocity)) < -back;
  }

  const double ahead;  // seconds
  Moment now{};        // of the drive, when this frame began
  int car = 0;
  uint32_t streamNumber = 0;
  double began = 0, nextStream = 0;  // real time
  vec3 lastTruth{0}, lastSeen{0};
  float quietFor = 0;
};

std::vector<std::unique_ptr<Rider>>& Riders() {
  static std::vector<std::unique_ptr<Rider>> all;  // made after the list of all clients, so destroyed before it
  return all;
}

void Record() {
  const VKX_CarControllerV3* own = CarAtHand();
  auto* network = own ? own->Get<VKX_PhotonNetwork>() : nullptr;
  if (!network) return;
  const Json values = network->WriteStream();
  static const size_t withoutWheels = CarUpdate().Write().size();
  std::optional<CarUpdate> car = CarUpdate::Read(values, values.size() - withoutWheels);
  if (!car) return;
  car->raceStatus = LiveRaceStatus::None;
  drive.push_back({Time::RealNow(), std::move(*car)});
}

const AtFrame looks(FramePhase::Input, [] {
  if (drive.empty()) return;
  for (const auto& rider : Riders()) rider->LookAtCopy();
});

const AtFrame rides(FramePhase::Begin, [] {
  if (recording) Record();
  if (drive.empty()) return;
  for (const auto& rider : Riders()) rider->Ride();
});

void Report() {
  std::vector<float>& all = following.distances;
  if (all.empty()) throw std::runtime_error("nobody was followed");
  std::sort(all.begin(), all.end());
  const auto share = [&](double part) { return all[size_t(part * double(all.size() - 1))]; };
  Log("[Crowd] {} frames, up to {:.0f} m/s: half within {:.2f} m, 99 % within {:.2f} m, all within {:.2f} m; {} leaps, "
      "{} steps back",
      all.size(), following.fastest, share(0.5), share(0.99), share(1), following.leaps, following.backwards);
  following = {};
}

const PlayVerb crowdVerb("crowd", [](PlayStep& step) {
  const std::string& what = step.Need(1);
  if (what == "record") {
    drive.clear();
    recording = true;
    return true;
  }
  if (what == "followed") {
    Report();
    return true;
  }
  if (!step.OrGiveUp(!drive.empty())) return false;
  recording = false;
  const int count = std::stoi(what);
  for (int i = 0; i < count; ++i)
    Riders().push_back(std::make_unique<Rider>(int(Riders().size()) + 1, i * double(step.Seconds().value_or(2))));
  return true;
});

}  // namespace
