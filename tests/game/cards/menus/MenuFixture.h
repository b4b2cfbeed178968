#pragma once
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "tests/game/cards/CardFixture.h"

// The card game's menu as players see it.
struct MenuFixture : CardFixture {
  StandardUIController* menus = nullptr;
  StandardMenuPageManager* tabs = nullptr;

  void SetUp() override {
    CardFixture::SetUp();
    UserData::Instance->object->name = "Card player";  // the one that the menu would make
    UserData::Instance->object->KeepAcrossScenes();
    PlayerPrefsHandler::Instance()->SetTutorialOneComplete(1);  // else the first match begins at once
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
