#pragma once
#include "game/shared/ui/scrolling/HorizontalScrollSnap.h"

// The garage's row of cars, a card a page. It lays out the cards itself, can be rebuilt without jumping to its first
// page, and tells the garage's camera to hold still while it is dragged. The chosen card is the second one in the row,
// but at either end of the list the row stays full.
class HorizontalScrollSnapRovanta : public HorizontalScrollSnap {
 public:
  static inline bool BeingDragged = false;
  bool SuppressScrollResetDuringRebuild = false;

  void Initialize(int currentPage);
  void UpdateLayout();
  void DistributePages();
  void AddChild(SceneObject* page, bool keepWorldPosition = false);
  SceneObject* RemoveChild(int index, bool keepWorldPosition = false);
  std::vector<SceneObject*> RemoveAllChildren(bool keepWorldPosition = false);  // in the order of their pages

  void OnEnable() override;
  void OnDisable() override;
  void OnResize() override;
  void OnUpdate() override;
  MEMBERS(HorizontalScrollSnapRovanta, HorizontalScrollSnap)

 protected:
  void OnDragged(bool held) override;

 private:
  void FillRow(float share);
  bool initialized = false, dragged = false;
  float shifted = 0;  // units by which the cards stand beside their places in the content that scrolls
};

// A button that turns to one page.
class CarPreviewPagination : public Component {
 public:
  Ref<HorizontalScrollSnap> hss;
  int Page = 0;
  void Turn() {
    if (hss) hss->GoToPage(Page);
  }
  MEMBERS(CarPreviewPagination, Component, hss, Page, Turn)
};
