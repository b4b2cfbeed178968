#pragma once
#include "game/Game.h"

// A panel that covers the screen and answers the back key. Of those that are open, only the last one opened does.
class QvModal : public Component {
 public:
  static bool ModalOpen();
  static QvModal* Top();                                    // the last one opened; none when all are closed
  static float LastClosedTime() { return lastClosedTime; }  // game time of the last closing; 0: none yet
  static inline bool covered = false;  // an advertisement lies above all modals and has the back key for itself

  void AddToOpenModals();
  void RemoveFromOpenModals();
  bool IsTopModal() const;
  static bool BackSeen();   // the back key was pressed in this frame, and the player sees what it would close
  bool ClosePress() const;  // the same, and it is meant for this modal

  void OnEnable() override { AddToOpenModals(); }
  void OnDisable() override { RemoveFromOpenModals(); }
  MEMBERS(QvModal, Component)

 protected:
  static inline std::vector<Ref<QvModal>> OpenModals;  // the top one last

 private:
  static inline float lastClosedTime = 0;
};

// Covers the menus while the store works on a purchase.
class ProcessingTransactionPopup : public QvModal {
 public:
  MEMBERS(ProcessingTransactionPopup, QvModal)
};
