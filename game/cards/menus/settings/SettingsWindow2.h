#pragma once
#include "game/Game.h"
#include "game/shared/save/SaveGrabber.h"

// What the settings of the card game lead to: a mail to support, the privacy policy, a rating, region and language.
class SettingsWindow2 : public Component {
 public:
  // The mail opens without a question: the caller has asked already. He also sets it back to false.
  static inline bool bypassConfirm = false;

  // Support gets the player's stored data with the mail.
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
