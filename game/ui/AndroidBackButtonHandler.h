#pragma once
#include "game/core/Singleton.h"

// The back key answers the dialog on top. Dialogs lie on one stack for the whole program.
class AndroidBackButtonHandler : public StrictSingleton<AndroidBackButtonHandler> {
 public:
  void RegisterDialog(Action<> callback);
  void UnregisterDialog(const Action<>& callback);
  void ClearAll();
  bool HasActiveDialogs() const;
  bool HandledThisFrame() const;
  void MinimizeGame();

  void OnUpdate() override;
  MEMBERS(AndroidBackButtonHandler, Component)

 protected:
  static inline std::vector<Action<>> activeDialogs;  // the top one last
  uint64_t lastHandledFrame = uint64_t(-1);
};
