#pragma once
#include "game/shared/core/Singleton.h"

// The back key answers the dialog on top. Dialogs lie on one stack for the whole program.
class AndroidBackButtonHandler : public StrictSingleton<AndroidBackButtonHandler> {
 public:
  void RegisterDialog(Action<> callback);
  void UnregisterDialog(const Action<>& callback);
  void ClearAll();
  bool HasActiveDialogs() const;
  bool HandledThisFrame() const;
  void MinimizeGame();  // on a phone; on a desktop the window stays

  void OnCreate() override;
  MEMBERS(AndroidBackButtonHandler, Component)

 protected:
  virtual void OnBack();

 private:
  void Press();
  static void ForgetDestroyed();
  static inline std::vector<Action<>> activeDialogs;  // the top one last
  int64_t lastHandledFrame = -1;
};
