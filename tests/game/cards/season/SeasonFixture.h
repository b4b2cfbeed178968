#pragma once
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/season/BattlePassController.h"
#include "tests/game/cards/CardFixture.h"

// A player of the card game on a day of the first season.
struct SeasonFixture : CardFixture {
  UserData* player = nullptr;

  void SetUp() override {
    SetDay(2027, 1, 10);
    CardFixture::SetUp();
    (new SceneObject("Arenas"))->Add<Arena>();
    Chests::Instance()->LoadChestsData();
    QvGameManager::Instance()->ForceConnCheckSuccess = true;
    player = UserData::Instance.Get();
    player->userDataInfo.currentBattlePassSeason = 1;
    player->userDataInfo.lastRolloverFinished = 1;
  }
  static void SetDay(int year, int month, int day, int hour = 12) {
    Time::SetFakeUtc(DateTime(year, month, day, hour).Ticks());
  }
  // The season pass, without its window.
  BattlePassController& Pass() {
    if (!pass) {
      SceneObject* window = new SceneObject("Pass");
      window->SetActive(false);
      pass = window->Add<BattlePassController>();
      pass->LoadTiers();
    }
    return *pass;
  }
  Ref<BattlePassController> pass;
};
