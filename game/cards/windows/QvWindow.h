#pragma once
#include "engine/interface/Image.h"
#include "engine/motion/Tween.h"
#include "game/shared/ui/QvModal.h"

class PopupControl;

// A window that springs open over a darkened screen and closes with the back key. `windowRect` is the panel that grows,
// `backgroundImage` the shade behind it. It opens when its object is switched on; once closed it is switched off, or
// destroyed. Windows that are shown again have `destroyOnClose` off.
class QvWindow : public QvModal {
 public:
  bool destroyOnClose = true;
  bool animateOnEnable = true;
  // Guides only hear that a window was closed (PopupClosed) if it is animated. If not, a window that is shown again
  // doesn't spring open either.
  bool animateOnClose = true;
  Ref<Transform> windowRect;
  Ref<Image> backgroundImage;
  Ref<PopupControl> popupControl;  // closes it by a tap beside it, once it is fully open
  float startScale = 0.8f, endScale = 1;
  float winSeqDelay = 0, winSeqOpenLength = 0.2f, winSeqCloseLength = 0.1f;  // seconds
  Ease windowEaseOpen = Ease::OutBack, windowEaseClose = Ease::InBack;
  float endBGTransparency = 0.3f;     // alpha of the shade
  bool allowOnlyOneInstance = false;  // of this class and name at a time
  bool allowedToClose = true;
  Action<> closeCallback;  // once, when it has closed
  Event<> OnFinishOpen;
  static inline Event<> anyClosing;  // an animated one goes, or a question was answered
  static inline Event<> anyClosed;   // raised last: another popup may come now

  bool FinishedOpen() const { return finishedOpen; }      // it has been fully open once
  bool CanNativeClose() const { return canNativeClose; }  // by the back key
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
  void Show(float scale, float opened);
  void MoveTo(float scale, float opened, float seconds, Ease ease);
  void TakePresses(bool takes);
  bool SameIsOpen() const;

  Tween winSeq;
  vec2 targetBackgroundSize{0};  // of a shade that does not fill the screen by itself; 0: it does
  float shown = 0;               // of the shade, 0 to 1
  bool finishedOpen = false, canNativeClose = false;
};
