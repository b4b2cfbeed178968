#pragma once
#include "game/shared/ui/scrolling/HorizontalScrollSnap.h"

// The garage's car carousel, with one card per page. It lays out the cards itself, can be rebuilt without jumping to
// the first page, and keeps the garage camera still while it is dragged. The selected card is the second one in the
// visible row, except near the ends of the list, where the row stays full.
class HorizontalScrollSnapRovanta : public HorizontalScrollSnap {
 public:
  static inline bool BeingDragged = false;
  bool SuppressScrollResetDuringRebuild = false;

  void Initialize(int currentPage);
  void UpdateLayout();
  void DistributePages();
  void AddChild(SceneObject* page, bool keepWorldPosition = false);
  SceneObject* RemoveChild(int index, bool keepWorldPosition = false);
  std::vector<SceneObject*> RemoveAllChildren(bool keepWorldPosition = false);  // in page order

  void OnEnable() override;
  void OnDisable() override;
  void OnResize() override;
  void OnUpdate() override;
  MEMBERS(HorizontalScrollSnapRovanta, HorizontalScrollSnap)

 protected:
  void OnDragged(bool held) override;

 private:
  void FillRow(float fraction);
  bool initialized = false, dragged = false;
  float cardOffset = 0;  // current offset of the cards from their positions in the scrolled content, in UI units
};

// A button that scrolls to one page.
class CarPreviewPagination : public Component {
 public:
  Ref<HorizontalScrollSnap> hss;
  int Page = 0;
  void Turn() {
    if (hss) hss->GoToPage(Page);
  }
  MEMBERS(CarPreviewPagination, Component, hss, Page, Turn)
};
