#pragma once
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

class KxScrollSnapBehaviour;

// A list inside a page. Drags across its direction turn the page, and so does the wheel, unless `wantsWheel` is set.
class KxScrollRect : public ScrollView {
 public:
  enum class ScrollPage { Undefined, Shop, Upgrade, Main, Events, Social };
  static inline bool ShopDisabled = false;  // lists of the shop don't scroll

  // Both are set by the pages around this list.
  Ref<ScrollView> outerScrollRect;
  Ref<KxScrollSnapBehaviour> outerScrollSnapBehaviour;
  float minimumDragDistance = 0;  // units along this list; shorter drags move nothing, not even the pages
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

  bool draggingSide = false;  // the current drag turns the pages instead of moving this list
  float dragDistance = 0;     // along this list
};
