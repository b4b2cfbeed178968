#pragma once
#include "game/shared/core/Singleton.h"

// Passes the back key to the topmost dialog. There is one stack of dialogs for the whole program.
class AndroidBackButtonHandler : public StrictSingleton<AndroidBackButtonHandler> {
 public:
  void RegisterDialog(Action<> callback);  // for one press; a dialog that stays open has to register again
  void UnregisterDialog(const Action<>& callback);
  void ClearAll();
  bool HasActiveDialogs() const;
  static int DialogsSoFar() { return dialogsSoFar; }  // how many have opened in this run; compare it to notice new ones
  bool HandledThisFrame() const;
  void MinimizeGame();  // only logs so far

  void OnCreate() override;
  MEMBERS(AndroidBackButtonHandler, Component)

 protected:
  virtual void OnBack();

 private:
  void Press();  // of the back key
  static void ForgetDestroyed();
  static inline std::vector<Action<>> activeDialogs;  // topmost last
  static inline int dialogsSoFar = 0;
  int64_t lastHandledFrame = -1;
};
