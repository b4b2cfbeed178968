#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Slider.h"
#include "engine/motion/VirtualCamera.h"
#include "game/core/text/LocalizedText.h"
#include "game/garage/shop/CarShopModel.h"
#include "game/garage/skins/SkinDb.h"

class PlayerInfo;

// The garage as long as there is no shop: all cars to look at, to paint and to buy, his own ones to
// drive and to make better.
//   ShowRoom.cpp the room   ShowRoomTrade.cpp prices and parts
class ShowRoom : public Component {
 public:
  static int ChosenCar();

  Ref<SceneObject> cars, skins, parts;  // hold the cards
  Ref<Button> drive;                    // or buys the car
  Ref<Text> tier, carName;
  Ref<LocalizedText> description, skinName;
  std::vector<Ref<Text>> values;  // speed, acceleration, braking, grip
  std::vector<Ref<Slider>> bars;

  void Drive();
  void Next() { Step(1); }
  void Previous() { Step(-1); }
  void OpenSettings();

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(ShowRoom, Component, cars, skins, parts, drive, tier, carName, description, skinName, values, bars, Drive,
          Next, Previous, OpenSettings)

 private:
  Routine Open();
  void FillCars();
  void FillSkins();
  void Reveal(const SceneObject& card);  // in the list
  void Show(int id);
  void ShowNumbers();
  void ShowTrade();
  void ShowParts(const PlayerInfo& player);
  void Upgrade(const std::string& part);
  void Buy();
  bool IsLocked(const Skins::SkinInfo& skin) const;
  void Wear(const Skins::SkinInfo& skin);
  void Puff();  // of smoke
  void Step(int way);
  void TurnView();
  void FitView();  // the car into the room beside the panels

  Ref<SceneObject> shown;
  Ref<VirtualCamera> view;
  vec3 lookOffset{0};
  float narrowest = 0, reach = 0;  // degrees; metres from the car's middle to its corners
  std::map<int, Ref<SceneObject>> cards;
  std::map<std::string, Ref<Button>> partButtons;
  int carId = 0;
  bool turning = false;
  float pointerX = 0, idle = 0;
};
