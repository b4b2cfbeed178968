#pragma once
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "tests/game/cards/CardFixture.h"

// The complete menu of the card game.
struct MenuFixture : CardFixture {
  StandardUIController* menus = nullptr;
  StandardMenuPageManager* tabs = nullptr;

  void SetUp() override {
    CardFixture::SetUp();
    UserData::Instance->object->name = "Card player";  // otherwise the menu creates another one
    UserData::Instance->object->KeepAcrossScenes();
    PlayerPrefsHandler::Instance()->SetTutorialOneComplete(1);  // otherwise the first match starts immediately
    PlayerPrefsHandler::Instance()->SetTutorialTwoComplete(1);
  }
  void OpenMenu() {
    if (Scene* last = Scene::Named("StandardMenu")) Scene::Unload(last);
    app.Run(0.1f);
    Scene::SetActive(Scene::LoadNow("StandardMenu", true));
    menus = StandardUIController::Instance();
    tabs = menus->mainNavPagination.Get();
    app.Run(0.3f);
  }
};
