#pragma once
#include <gtest/gtest.h>

#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/save/files/FileLoad.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "tests/StepUntil.h"

constexpr int lemonDrop = 0, fizzWagon = 1, grillBill = 8, tacoTom = 9, chipShip = 10;  // some cards

// A new player of the card game, with the content that comes with the program.
struct CardFixture : testing::Test {
  // Waits for files that are still being written when a test ends. Declared before `app`, so that it is destroyed after
  // it.
  struct LastWrites {
    ~LastWrites() { FileSave::SaveAll(); }
  } lastWrites;
  TestApp app;
  Inventory* cards = nullptr;

  void SetUp() override {
    Device::EditProfile().connectivity = Connectivity::None;
    SceneObject* program = new SceneObject("__app");
    QvGameManager* manager = program->Add<QvGameManager>();
    program->Add<AssetManager>();
    app.Step();
    manager->allowOfflineMode = manager->IsOfflineMode = true;
    manager->SetStage(LoadingStage::AssetBundleInit);
    ASSERT_TRUE(StepUntil(app, [] { return AssetManager::AssetBundlesReady(); }));
    Load();
  }
  void Load() {
    Files::FinishWriting();                        // as main() does
    (new SceneObject("Player"))->Add<UserData>();  // also loads the cards
    cards = Inventory::Instance();
    app.Step();
  }
  // Drops everything in memory and loads it again, as the next run does.
  void Restart() {
    Store();
    Forget();
    Load();
  }
  void Store() {
    app.Step();
    app.Step();
    EXPECT_TRUE(FileSave::SaveAll());
  }
  // Reads a file of the save data from the disk.
  static Json Stored(Constants::FileType file) {
    return ParseJson(FileLoad::LoadStringWithLegacyChecks(file).value_or("{}"));
  }
  void Forget() {
    Destroy(cards->object);
    Destroy(UserData::Instance->object);
    app.Step();
  }
  const PlayerInfoStatic& Card(int id) const { return *cards->GetPlayerInfoStatic(id); }
};
