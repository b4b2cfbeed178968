#pragma once
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

class KxScrollSnapBehaviour;

// A list inside a page: drags across it turn the page, and the wheel belongs to the pages unless it asks for it.
class KxScrollRect : public ScrollView {
 public:
  enum class ScrollPage { Undefined, Shop, Upgrade, Main, Events, Social };
  static inline bool ShopDisabled = false;  // lists of the shop don't scroll

  Ref<ScrollView> outerScrollRect;
  Ref<KxScrollSnapBehaviour> outerScrollSnapBehaviour;
  float minimumDragDistance = 0;  // units along this list; a drag that went less moves nothing, not even the pages
  ScrollPage PageType = ScrollPage::Undefined;
  bool allowScrolling = true;
  bool wantsWheel = false;

  void SetScrollState(bool allow) { allowScrolling = allow; }
  bool IsDisabled() const { return !allowScrolling || (ShopDisabled && PageType == ScrollPage::Shop); }

  bool TakesWheel() const override { return wantsWheel && !IsDisabled(); }
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  MEMBERS(KxScrollRect, ScrollView, outerScrollRect, outerScrollSnapBehaviour, minimumDragDistance, PageType,
          allowScrolling, wantsWheel)

 private:
  bool HasOuter() const;
  PointerEvent AlongOuter(const PointerEvent& event) const;

  bool draggingSide = false;  // this drag belongs to the pages
  float dragDistance = 0;     // along this list
};
