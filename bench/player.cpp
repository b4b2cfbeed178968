// The cost of save data: reading a property, and saving everything that a long-time player has.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "engine/platform/WriteQueue.h"
#include "game/cards/record/player/UserData.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/shared/save/files/FileSave.h"
#include "tests/game/driving/player/NewPlayer.h"

namespace {
std::atomic<int64_t> allocations;
}
void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

// Has all cars, with mods and a paint for each. Ids are padded to 36 characters, the length of real ones.
struct LongTimePlayer : NewPlayer {
  LongTimePlayer() {
    StartUp();
    for (int tier = 0; tier < MissionDataManager::MaxZoneCount; ++tier)  // there is one tier of cars for each zone
      for (const CarDataInfo* car : CarDataManager::Instance()->GetPlayableCarsOfTier(tier)) {
        player->AddReward(ResourceType::Car, car->Id);
        for (int i = 0; i < 5; ++i) player->AddReward(ResourceType::CarBonusPart, tier);
        player->UnlockSkin(fmt::format("{:036}", car->Id));
      }
    for (int i = 0; i < 200; ++i) SaveFileManager::Set(fmt::format("setting {}", i), i, "PrefData");
    SaveFileManager::SaveNow();
    app.Step();
    SaveFileManager::FinishSaving();
  }
};

void ReadAProperty(benchmark::State& state) {
  LongTimePlayer veteran;
  const int64_t before = allocations;
  for (auto _ : state) benchmark::DoNotOptimize(veteran.player->RacePassExperience());
  state.counters["allocations"] = double(allocations - before);
}
BENCHMARK(ReadAProperty);

// The part of a save that blocks the frame. The rest runs on another thread.
void SaveInAFrame(benchmark::State& state) {
  LongTimePlayer veteran;
  int coins = 0;
  for (auto _ : state) {
    veteran.player->SetCoin(++coins);
    veteran.app.Step();
    state.PauseTiming();
    SaveFileManager::FinishSaving();
    state.ResumeTiming();
  }
}
BENCHMARK(SaveInAFrame)->Unit(benchmark::kMicrosecond);

// The same for a player of the card game who has played 2,000 matches and made many friends.
void SaveTheCardPlayerInAFrame(benchmark::State& state) {
  TestApp app;
  UserData* player = (new SceneObject)->Add<UserData>();
  for (int i = 0; i < 2000; ++i) player->userDataInfo.userRecords.GameEnded(i % 3 != 0);
  for (int i = 0; i < 200; ++i) {
    player->LogRecording(fmt::format("{:036}", i));
    player->userDataInfo.friendPhotonIDs.push_back(fmt::format("{:036}", i));
  }
  int coins = 0;
  for (auto _ : state) {
    player->SetFreemiumCurrency(++coins);
    FileSave::FlushSaveQueue();
    state.PauseTiming();
    WriteQueue::Finish();
    state.ResumeTiming();
  }
}
BENCHMARK(SaveTheCardPlayerInAFrame)->Unit(benchmark::kMicrosecond);

// Both games save together: a reward is stored in the save data of one, and the claim to it in that of the other.
void SaveBothGamesInAFrame(benchmark::State& state) {
  LongTimePlayer veteran;
  UserData* player = (new SceneObject)->Add<UserData>();
  int coins = 0;
  for (auto _ : state) {
    player->SetFreemiumCurrency(++coins);
    SaveFileManager::Set("taken", coins, "PrefData");
    FileSave::FlushSaveQueue();
    state.PauseTiming();
    SaveFileManager::FinishSaving();
    state.ResumeTiming();
  }
}
BENCHMARK(SaveBothGamesInAFrame)->Unit(benchmark::kMicrosecond)->Iterations(200);

void AFrameWithoutASave(benchmark::State& state) {
  LongTimePlayer veteran;
  for (auto _ : state) veteran.app.Step();
}
BENCHMARK(AFrameWithoutASave)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
