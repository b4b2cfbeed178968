#pragma once
#include "game/Game.h"

// Opens the player's mail program with a prepared message.
class QvMail {
 public:
  // If the system has no tool for composing mails, opens a plain mailto link instead, without the attachment.
  static Routine ShowComposerWithAttachment(std::string sendTo, std::string subject, std::string body,
                                            std::string filePath);
  static void OpenLink(const std::string& sendTo, const std::string& subject, const std::string& body);
};
