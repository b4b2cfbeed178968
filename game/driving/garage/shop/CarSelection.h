#pragma once
#include "engine/interface/ScrollView.h"
#include "game/driving/garage/shop/CarPreviewItem.h"

class ButtonAudio;
struct CarDataInfo;

// Holds the garage's car list, sorted by tier: one card for each car that can be owned and whose model is loaded. The
// shop shows and hides the cards, and the carousel moves them. The list only scrolls by itself if there is no carousel.
class CarSelection : public Component {
 public:
  // Set by content
  std::vector<Ref<SceneObject>> carPreviewPrefabsPerTier;  // the cards to copy, by tier
  Ref<ScrollView> scrollArea;                              // null if there is a carousel
  float left = 0, top = 0, right = 0, bottom = 0;          // insets that raise the selected card
  float frequency = 1;  // the selected card bobs up and down frequency / 4 times per second

  std::vector<Ref<CarPreviewItem>> carPreviewItems;  // by tier, then in the order of the catalogue
  Ref<CarPreviewItem> selectedCar;

  void PopulatePreviewItems(bool forceRefresh = false);
  void SelectItem(int carId);
  static bool TryMarkClickThisFrame();       // true once per frame, so that one touch only counts once
  void isClicked(SceneObject* selectedCar);  // plays the sound of a selection; never called so far
  void Reset();
  bool HasMatchingPreviewItems() const;
  CarPreviewItem* ItemOf(int carId) const;  // null if it isn't listed

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(CarSelection, Component, carPreviewPrefabsPerTier, scrollArea, left, top, right, bottom, frequency)

 private:
  static std::vector<const CarDataInfo*> ListableCars();
  void MoveUp(const SceneObject& carItem);
  void SelectedEffect(CarPreviewItem* carItem);  // also resets the previously selected card
  static inline int64_t LastHandledClickFrame = -1;
  int64_t _lastSelectFrame = -1;
  int _lastSelectCarId = -1;
  float hoverOffset = 0;
  Ref<Rect> carSelectTransform;  // the raised part of the selected card
  Ref<ButtonAudio> buttonAudio;
};

// Shows how many of the cars in the list the player owns.
class CarCollectionProgress : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<Text> carsOwnedTotal, carsTotal;
  void UpdateTotals();
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(CarCollectionProgress, Component, carsOwnedTotal, carsTotal)
};
