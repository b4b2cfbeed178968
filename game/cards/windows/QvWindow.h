#pragma once
#include "engine/interface/Image.h"
#include "engine/motion/Tween.h"
#include "game/shared/ui/QvModal.h"

class PopupControl;

// A window that pops open over a darkened screen and closes with the back key. `windowRect` is the panel that grows,
// `backgroundImage` the shade behind it. It opens when its object is activated. Closing destroys the object, or only
// deactivates it if `destroyOnClose` is off, so that the window can be shown again.
class QvWindow : public QvModal {
 public:
  bool destroyOnClose = true;
  bool animateOnEnable = true;
  // If this is off, the window closes at once. Two side effects: guides aren't told that it was closed (PopupClosed),
  // and when it is shown again, it appears at full size instead of popping open.
  bool animateOnClose = true;
  Ref<Transform> windowRect;
  Ref<Image> backgroundImage;
  // Closes the window if the player taps outside of it. Enabled once the window is fully open.
  Ref<PopupControl> popupControl;
  float startScale = 0.8f, endScale = 1;
  float winSeqDelay = 0;           // seconds before the window starts to open
  float winSeqOpenLength = 0.2f;   // seconds
  float winSeqCloseLength = 0.1f;  // seconds
  Ease windowEaseOpen = Ease::OutBack, windowEaseClose = Ease::InBack;
  float endBGTransparency = 0.3f;     // alpha of the shade
  bool allowOnlyOneInstance = false;  // of this class and name
  bool allowedToClose = true;
  Action<> closeCallback;  // called once, after closing
  Event<> OnFinishOpen;
  static inline Event<> anyClosing;  // an animated window starts to close, or a dialog was answered
  static inline Event<> anyClosed;   // raised last: the next popup may open now

  bool FinishedOpen() const { return finishedOpen; }      // has been fully open at least once
  bool CanNativeClose() const { return canNativeClose; }  // with the back key
  void OverrideCanNativeClose(bool can) { canNativeClose = can; }

  void OpenAnimation();
  void FinishOpen();
  void CloseWindow();
  virtual void FinishClose();
  void SetTargetBackgroundSize();

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnUpdate() override;
  void OnResize() override { SetTargetBackgroundSize(); }
  MEMBERS(QvWindow, QvModal, destroyOnClose, animateOnEnable, animateOnClose, windowRect, backgroundImage, popupControl,
          startScale, endScale, winSeqDelay, winSeqOpenLength, winSeqCloseLength, windowEaseOpen, windowEaseClose,
          endBGTransparency, allowOnlyOneInstance, allowedToClose, CloseWindow)

 private:
  void Show(float scale, float opacity);
  void MoveTo(float scale, float opacity, float seconds, Ease ease);
  void TakePresses(bool takes);
  bool IsAlreadyOpen() const;

  Tween winSeq;
  vec2 targetBackgroundSize{0};  // for a shade that isn't stretched by its anchors; 0 if it is
  float shownOpacity = 0;        // of the panel and the shade, 0 to 1
  bool finishedOpen = false, canNativeClose = false;
};
