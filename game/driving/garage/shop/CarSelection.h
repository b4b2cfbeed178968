#pragma once
#include "engine/interface/ScrollView.h"
#include "game/driving/garage/shop/CarPreviewItem.h"

class ButtonAudio;
struct CarDataInfo;

// The garage's car list: one card for each car that can be owned, by tier. The shop shows and hides the cards, the
// carousel moves them; only where there is no carousel does the list scroll by itself.
class CarSelection : public Component {
 public:
  // What content sets
  std::vector<Ref<SceneObject>> carPreviewPrefabsPerTier;  // originals of the cards
  Ref<ScrollView> scrollArea;                              // none below a carousel
  float left = 0, top = 0, right = 0, bottom = 0;          // how far the chosen card stands out
  float frequency = 1;                                     // it bobs; a quarter of that many times a second

  std::vector<Ref<CarPreviewItem>> carPreviewItems;  // by tier, then as in the catalogue
  Ref<CarPreviewItem> selectedCar;

  void PopulatePreviewItems(bool forceRefresh = false);
  void SelectItem(int carId);
  static bool TryMarkClickThisFrame();  // true once a frame, so that one touch counts once
  void isClicked(SceneObject* selectedCar);
  void Reset();
  bool HasMatchingPreviewItems() const;
  CarPreviewItem* ItemOf(int carId) const;  // none when it is not listed

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(CarSelection, Component, carPreviewPrefabsPerTier, scrollArea, left, top, right, bottom, frequency)

 private:
  static std::vector<const CarDataInfo*> ListableCars();
  void MoveUp(const SceneObject& carItem);
  void SelectedEffect(CarPreviewItem* carItem);  // the card chosen before loses it
  static inline int64_t LastHandledClickFrame = -1;
  int64_t _lastSelectFrame = -1;
  int _lastSelectCarId = -1;
  float hoverOffset = 0;
  Ref<Rect> carSelectTransform;  // the raised part of the chosen card
  Ref<ButtonAudio> buttonAudio;
};

// How many cars the player has of those that the list can show.
class CarCollectionProgress : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<Text> carsOwnedTotal, carsTotal;
  void UpdateTotals();
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(CarCollectionProgress, Component, carsOwnedTotal, carsTotal)
};
