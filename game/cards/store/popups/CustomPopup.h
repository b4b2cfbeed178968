#pragma once
#include "game/cards/windows/QvWindow.h"

// A popup that content can add after a release. It can have two links of its own, and links to the communities.
class CustomPopup : public QvWindow {
 public:
  bool manualCloseOnly = true;     // taps outside of the window do nothing
  bool closeOnButtonPress = true;  // after opening a link; GoToEvents() always closes it
  std::string customLink, customLink2;

  void GoToDiscord();
  void GoToReddit();
  void GoToEvents();
  void GoToCustomLink() { Follow(customLink); }
  void GoToCustomLink2() { Follow(customLink2); }

  void OnEnable() override;
  MEMBERS(CustomPopup, QvWindow, manualCloseOnly, closeOnButtonPress, customLink, customLink2, GoToDiscord, GoToReddit,
          GoToEvents, GoToCustomLink, GoToCustomLink2)

 private:
  void Follow(const std::string& link);
};
