#pragma once
#include "engine/interface/Toggle.h"
#include "game/Game.h"
#include "game/cards/windows/GenericPopup.h"
#include "game/cards/windows/ToasterManager.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

// Part of the window that KitWindows opens: opens another one above it.
class KitWindow : public Component {
 public:
  void OpenAnother() { CopyObject(Template::Load("ui/kit_window"), object->Parent()); }
  MEMBERS(KitWindow, Component, OpenAnother)
};

// A demo of everything that menus are made of: ./play --show ui/kit_windows
class KitWindows : public Component {
 public:
  Ref<SceneObject> window, transaction;  // templates
  Ref<GenericPopup> popup;
  Ref<ToasterManager> toaster;
  Ref<KxScrollSnapBehaviour> pages;
  std::vector<Ref<Toggle>> tabs;  // one for each page
  Ref<ScrollView> list;
  Ref<SceneObject> row;  // a template, copied `rows` times into the list
  int rows = 300;
  Ref<Text> place;  // shows the current page and row

  void OpenWindow();
  void Buy();
  void AskToLeave();
  void ShowRewards();
  void AskName();
  void ThreeToasts();
  void ShowRow(int row);  // at the top of the list
  void OnStart() override;
  MEMBERS(KitWindows, Component, window, transaction, popup, toaster, pages, tabs, list, row, rows, place, OpenWindow,
          Buy, AskToLeave, ShowRewards, AskName, ThreeToasts, ShowRow)

 private:
  void ShowTab(int page);
  void ShowPageAndRow();
  void Greet();
  void EndPurchase();
  Ref<SceneObject> purchase;
};
