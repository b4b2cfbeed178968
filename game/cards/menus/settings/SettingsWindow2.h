#pragma once
#include "game/Game.h"
#include "game/shared/save/SaveGrabber.h"

// Actions for the card game's settings: mail to support, privacy policy, rating, region and language.
class SettingsWindow2 : public Component {
 public:
  // Skips the question before the mail opens, for callers that have already asked. They also have to reset this.
  static inline bool bypassConfirm = false;

  // Opens a mail to support, with the player's save data attached.
  static void ContactUs();
  static void OpenEmailForm(SaveGrabber::SaveStatus status, const std::string& path, const std::string& email,
                            const std::string& subject, const std::string& body);
  static std::string MyEscapeURL(const std::string& url);

  void WriteToSupport() { ContactUs(); }
  void Privacy();
  void RateMe();
  void OpenRegionSelect();
  void OpenLanguageSelect();
  MEMBERS(SettingsWindow2, Component, WriteToSupport, Privacy, RateMe, OpenRegionSelect, OpenLanguageSelect)
};
