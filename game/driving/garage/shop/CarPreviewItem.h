#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/shared/core/EventManager.h"

class UpdateSelectedCar;

// A card in the garage's car list. Shows a car's picture, tier and price, and whether it is owned, locked or new.
class CarPreviewItem : public Component, public Tandrel::IEventNotifiable {
 public:
  int carId = -1;

  // Set by content; all are optional
  Ref<Image> carImage, face;
  Ref<Text> carTierText, priceText, lockedText, quantityText;
  Ref<SceneObject> nosIcon, newPanel, ownedPanel, lockedPanel, pricePanel, vipPanel, quantityObject;

  void UpdateCar(int carId);
  void CarOwned(bool owned);  // shows whether the car is owned, locked or for sale
  void ShowNewEffect(bool show);
  void SelectedEffect(bool selected);
  void OnButtonClick();  // scrolls the carousel to this car

  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  void OnEnable() override;
  MEMBERS(CarPreviewItem, Component, carId, carImage, face, carTierText, priceText, lockedText, quantityText, nosIcon,
          newPanel, ownedPanel, lockedPanel, pricePanel, vipPanel, quantityObject, OnButtonClick)

 private:
  void Refresh();
  Ref<UpdateSelectedCar> updateSelectedCar;  // the carousel that contains this card
};
