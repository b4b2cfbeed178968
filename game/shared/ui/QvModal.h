#pragma once
#include "game/Game.h"

// A panel that covers the screen and handles the back key. If several are open, only the last one opened does.
class QvModal : public Component {
 public:
  static bool ModalOpen();
  static QvModal* Top();                                    // the last one opened, or null
  static float LastClosedTime() { return lastClosedTime; }  // game time when one was last closed; 0: never
  static inline bool covered = false;                       // an ad covers all modals, and handles the back key

  void AddToOpenModals();
  void RemoveFromOpenModals();
  bool IsTopModal() const;
  static bool BackSeen();   // the back key was pressed in this frame, and no ad or Fader covers the modals
  bool ClosePress() const;  // the same, and this is the topmost modal, so it should close

  void OnEnable() override { AddToOpenModals(); }
  void OnDisable() override { RemoveFromOpenModals(); }
  MEMBERS(QvModal, Component)

 protected:
  static inline std::vector<Ref<QvModal>> OpenModals;  // topmost last

 private:
  static inline float lastClosedTime = 0;
};

// Covers the menus while the store processes a purchase.
class ProcessingTransactionPopup : public QvModal {
 public:
  MEMBERS(ProcessingTransactionPopup, QvModal)
};
