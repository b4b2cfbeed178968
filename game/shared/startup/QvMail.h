#pragma once
#include "game/Game.h"

// Opens the player's mail program with a message that he sends himself.
class QvMail {
 public:
  // Without a mail program that takes attachments, this opens the plain link.
  static Routine ShowComposerWithAttachment(std::string sendTo, std::string subject, std::string body,
                                            std::string filePath);
  static void OpenLink(const std::string& sendTo, const std::string& subject, const std::string& body);
};
