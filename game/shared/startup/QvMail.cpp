#include "game/shared/startup/QvMail.h"

#include "engine/base/Crypto.h"
#include "engine/platform/OpenAddress.h"

Routine QvMail::ShowComposerWithAttachment(std::string sendTo, std::string subject, std::string body,
                                           std::string filePath) {
  if (!ComposeMail(sendTo, subject, body, filePath)) OpenLink(sendTo, subject, body);
  co_return;
}

void QvMail::OpenLink(const std::string& sendTo, const std::string& subject, const std::string& body) {
  OpenAddress(fmt::format("mailto:{}?subject={}&body={}", sendTo, EscapeUrl(subject), EscapeUrl(body)));
}
