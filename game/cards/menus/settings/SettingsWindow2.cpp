#include "game/cards/menus/settings/SettingsWindow2.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Device.h"
#include "engine/platform/OpenAddress.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/shared/core/SessionInfo.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/QvMail.h"
#include "services/Settings.h"

REGISTER(SettingsWindow2)

namespace {

void AskInMenu(const std::string& title, const std::string& message, const std::string& ok, const Action<>& onOk) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return onOk();
  menus->ShowGenericPopup({.title = title,
                           .message = message,
                           .ok = ok,
                           .cancel = SayTagged("txtCancel", "Cancel"),
                           .onOk = onOk,
                           .alreadyLocalized = true});
}

}  // namespace

void SettingsWindow2::ContactUs() {
  const auto [status, fileOrError] = SaveGrabber::GenerateTempExport();
  SessionInfo::Set("saveStatus", std::string(NameOf(status)));
  if (status != SaveGrabber::SaveStatus::SUCCESS) SessionInfo::Set("saveErrorInfo", fileOrError);

  const std::string email = services::Settings::Text("support.address");
  const std::string subject = Device::productName + " Feedback/Suggestion";
  const std::string body = SayTagged("txtEnterYourMessage", "Please Enter your message here") + "\n\n\n\n________\n\n" +
                           SayTagged("txtPleaseDoNotModify", "Please Do Not Modify This") +
                           "\n\nApp: " + Device::applicationId + "\n\nApp Version: " + ThisRun().CurrentVersion +
                           "\n\nSession ID: " + SessionInfo::GetEncoded() + "________";
  const auto openMail = [=, status = status, path = fileOrError] { OpenEmailForm(status, path, email, subject, body); };
  if (bypassConfirm) return openMail();
  AskInMenu(SayTagged("ContactUsTitle", "We appreciate your feedback"),
            SayTagged("ContactUsMsg", "Your feedback is very important to us!\n\nSend us a message"),
            SayTagged("txtEmail", "Email"), openMail);
}

void SettingsWindow2::OpenEmailForm(SaveGrabber::SaveStatus status, const std::string& path, const std::string& email,
                                    const std::string& subject, const std::string& body) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (status == SaveGrabber::SaveStatus::SUCCESS && menus)
    menus->Run(QvMail::ShowComposerWithAttachment(email, subject, body, path));
  else
    QvMail::OpenLink(email, subject, body);
}

std::string SettingsWindow2::MyEscapeURL(const std::string& url) { return EscapeUrl(url); }

void SettingsWindow2::Privacy() {
  const std::string page = services::Settings::Text("support.privacyPolicy");
  if (page.empty()) return QvGameManager::Instance()->ShowDefaultPrivacyPolicy();
  AskInMenu(SayTagged("PrivacyPolicyTitle", "Privacy Policy"),
            SayTagged("PrivacyPolicyMsg",
                      "Continue to view Privacy Policy?\n\nTap 'Privacy Policy' to launch the Browser app and view."),
            SayTagged("txtPrivacyPolicy", "Privacy Policy"), [page] { OpenAddress(page); });
}

void SettingsWindow2::RateMe() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  // The rating dialog only opens once the settings are closed.
  if (menus && menus->openSettingsWindow) Destroy(menus->openSettingsWindow.Get());
  if (GameController::Instance) GameController::Instance->ShowRateDialog(true);
}

void SettingsWindow2::OpenRegionSelect() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->OpenRegionSelect();
}
void SettingsWindow2::OpenLanguageSelect() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->OpenLanguageSelect();
}
