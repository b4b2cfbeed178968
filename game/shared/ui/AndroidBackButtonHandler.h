#pragma once
#include "game/shared/core/Singleton.h"

// The back key answers the dialog on top. Dialogs lie on one stack for the whole program.
class AndroidBackButtonHandler : public StrictSingleton<AndroidBackButtonHandler> {
 public:
  void RegisterDialog(Action<> callback);  // for one press: who stays open after it registers again
  void UnregisterDialog(const Action<>& callback);
  void ClearAll();
  bool HasActiveDialogs() const;
  static int DialogsSoFar() { return dialogsSoFar; }  // who remembers it knows later whether one has opened since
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
  static inline int dialogsSoFar = 0;                 // opened since the program began
  int64_t lastHandledFrame = -1;
};
