// Steps for play scripts that simulate other players, to test and to measure a full room:
//   crowd record        records from now on how this player drives
//   crowd 15 [2s]       15 others join and repeat that drive in a loop, each 2 s ahead of the one before
//   crowd followed      logs how closely the copies of their cars have followed them since the last such step
#include "engine/base/Crypto.h"
#include "engine/play/PlayScript.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/online/LiveRaceService.h"

using namespace services::rooms;

namespace {

// One frame of the recorded drive.
struct Moment {
  double time;  // real time
  CarUpdate car;
};
std::vector<Moment> drive;
bool recording = false;

// How the copies of other cars have moved, frame by frame.
struct Following {
  std::vector<float> distances;  // metres between a copy and the car itself
  int leaps = 0;                 // frames in which a copy moved much farther than its car
  int backwards = 0;             // frames in which it moved backwards
  float fastest = 0;             // m/s
};
Following following;

// A simulated player: a client that repeats the recorded drive, but doesn't run a game.
class Rider : public RoomClient {
 public:
  Rider(int number, double ahead) : ahead(ahead) {
    Connection service = VKX_PhotonManager::Rooms().Service();
    service.user = service.nickname = fmt::format("Rider {}", number);
    service.key = NewSigningKey();
    connected.Add([this] { JoinRoom(VKX_PhotonManager::Rooms().Room()->name); });
    joined.Add([this] { CreateCar(); });
    Connect(service);
  }

  void Update() {
    if (!carView) return;
    current = CurrentMoment();
    const double now = Time::RealNow();
    if (now >= nextStream) {
      nextStream = now + 1 / double(VKX_PhotonManager::Rooms().streamRate);
      Send(Stream{carView, ++streamNumber, Time(), Json::array({current.car.Write()})}, false);
    }
  }

  // Call this after the physics, which moves the copy to where the car was when the frame began.
  void MeasureCopy() {
    if (const NetView* copy = carView ? VKX_PhotonManager::Rooms().View(carView) : nullptr)
      Compare(current.car, copy->transform->WorldPosition());
  }

 private:
  void CreateCar() {
    const CarDataInfo* info = CarDataManager::Instance()->GetCarData(drive[0].car.carId);
    if (!info) return LogError("[Crowd] there is no car {}", drive[0].car.carId);
    carView = Number() * viewNumbers + 1;
    began = Time::RealNow();
    const CarUpdate start = CurrentMoment().car;
    Send(MakeView{{carView, Number(), "Playable Cars/" + info->PrefabName, start.position, start.rotation}});
    SetProperties({{LiveRaceService::requestPrefix + Service().user, carView}});  // asks to be listed with this car
  }

  Moment CurrentMoment() const {
    const double length = drive.back().time - drive[0].time;
    const double recordedTime = drive[0].time + std::fmod(Time::RealNow() - began + ahead, std::max(length, 0.1));
    const auto next = std::upper_bound(drive.begin(), drive.end(), recordedTime,
                                       [](double time, const Moment& moment) { return time < moment.time; });
    Moment found = next == drive.begin() ? *next : *std::prev(next);
    found.car.position += found.car.velocity * float(recordedTime - found.time);  // between two frames of the recording
    return found;
  }

  void Compare(const CarUpdate& truth, vec3 seen) {
    constexpr float settleTime = 2;  // seconds after a car has appeared, or after the game was held up
    constexpr float leap = 1;        // metres that a copy moves farther in a frame than its car
    constexpr float back = .02f;     // metres per frame against the direction of travel
    const vec3 carMovement = truth.position - lastTruth, copyMovement = seen - lastSeen;
    const bool restarted = glm::length(carMovement) > 10;  // metres
    const bool heldUp = Time::unscaledDelta > Time::maxFrameTime;
    steadyFor = restarted || heldUp ? 0 : steadyFor + Time::unscaledDelta;
    lastTruth = truth.position;
    lastSeen = seen;
    if (steadyFor < settleTime) return;
    following.distances.push_back(glm::distance(truth.position, seen));
    following.fastest = std::max(following.fastest, glm::length(truth.velocity));
    following.leaps += glm::length(copyMovement) > glm::length(carMovement) + leap;
    if (glm::length(truth.velocity) > 1)
      following.backwards += glm::dot(copyMovement, glm::normalize(truth.velocity)) < -back;
  }

  const double ahead;  // seconds
  Moment current{};    // of the recorded drive, at the start of this frame
  int carView = 0;     // its number in the room; 0 until the player has joined
  uint32_t streamNumber = 0;
  double began = 0, nextStream = 0;  // real time
  vec3 lastTruth{0}, lastSeen{0};
  float steadyFor = 0;
};

std::vector<std::unique_ptr<Rider>>& Riders() {
  // Created after RoomClient's list of all clients, so that the riders are destroyed before that list.
  static std::vector<std::unique_ptr<Rider>> all;
  return all;
}

void Record() {
  const VKX_CarControllerV3* own = CurrentCar();
  auto* network = own ? own->Get<VKX_PhotonNetwork>() : nullptr;
  if (!network) return;
  const Json values = network->WriteStream();
  static const size_t valuesWithoutWheels = CarUpdate().Write().size();
  const size_t wheels = values.size() - valuesWithoutWheels;  // one value each
  std::optional<CarUpdate> car = CarUpdate::Read(values, wheels);
  if (!car) return;
  car->raceStatus = LiveRaceStatus::None;
  drive.push_back({Time::RealNow(), std::move(*car)});
}

const AtFrame measureCopies(FramePhase::Input, [] {
  if (drive.empty()) return;
  for (const auto& rider : Riders()) rider->MeasureCopy();
});

const AtFrame updateRiders(FramePhase::Begin, [] {
  if (recording) Record();
  if (drive.empty()) return;
  for (const auto& rider : Riders()) rider->Update();
});

void Report() {
  std::vector<float>& all = following.distances;
  if (all.empty()) throw std::runtime_error("nobody was followed");
  std::sort(all.begin(), all.end());
  const auto percentile = [&](double fraction) { return all[fraction * double(all.size() - 1)]; };
  Log("[Crowd] {} frames, up to {:.0f} m/s: half within {:.2f} m, 99 % within {:.2f} m, all within {:.2f} m; {} leaps, "
      "{} steps back",
      all.size(), following.fastest, percentile(0.5), percentile(0.99), percentile(1), following.leaps,
      following.backwards);
  following = {};
}

const PlayVerb crowdVerb("crowd", [](PlayStep& step) {
  const std::string& what = step.Argument(1);
  if (what == "record") {
    drive.clear();
    recording = true;
    return true;
  }
  if (what == "followed") {
    Report();
    return true;
  }
  if (!step.WaitFor(!drive.empty())) return false;
  recording = false;
  const int count = std::stoi(what);
  for (int i = 0; i < count; ++i)
    Riders().push_back(std::make_unique<Rider>(int(Riders().size()) + 1, i * double(step.Seconds().value_or(2))));
  return true;
});

}  // namespace
