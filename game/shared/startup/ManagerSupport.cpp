#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "game/shared/core/SessionInfo.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/DeviceInfoSaver.h"
#include "game/shared/save/SaveGrabber.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/QvMail.h"
#include "game/shared/startup/QvWeb.h"
#include "game/shared/ui/NativeDialog.h"
#include "services/Settings.h"

// Contact and legal information: mail to support, privacy policy, terms of use.
namespace {

struct LegalPage {
  const char* setting;
  DialogText title, question;
  DialogText localText;  // shown if no address is set; what it says is only true while the game's services are local
};
constexpr LegalPage privacyPolicy{
    "support.privacyPolicy",
    {"txtPrivacyPolicyTitle", "Privacy Policy"},
    {"txtPrivacyPolicyQuestion",
     "Continue to view Privacy Policy?\n\nTap 'Privacy Policy' to launch the Browser app and view."},
    {"txtPrivacyPolicyOwn",
     "Your progress, settings and log stay on this computer:\n{0}\n\nNone of it goes to the internet unless you write "
     "to support. The game only asks there what time it is. Other players see your name."}};
constexpr LegalPage termsOfUse{
    "support.termsOfUse",
    {"txtTermsOfUseTitle", "Terms of Use"},
    {"txtTermsOfUseQuestion",
     "Continue to view Terms of Use?\n\nTap 'Terms of Use' to launch the Browser app and view."},
    {"txtTermsOfUseOwn",
     "Nothing in the shop costs real money here: payments are only pretended.\n\nCoins, diamonds, cars and cards exist "
     "only in the game and cannot be turned into money."}};

void AskToOpen(const std::string& url, const std::string& title, const std::string& message, const std::string& yes,
               const std::string& no) {
  SystemDialog::Show(title, message, {no, {}}, {yes, [url] { QvWeb::NavigateTo(url); }});
}

void ShowLegalPage(const LegalPage& page, const std::string& urlOverride, bool localise) {
  const std::string url = urlOverride.empty() ? Settings::Text(page.setting) : urlOverride;
  if (url.empty())
    return ShowNativeDialog(page.title, page.localText, {"txtOK", "OK"}, {},
                            Files::DataFolder().string() + "\n" + Files::SharedFolder().string());
  const auto translate = [localise](DialogText text) {
    return localise ? SayTagged(text.tag, text.english) : text.english;
  };
  const std::string title = translate(page.title);
  AskToOpen(url, title, translate(page.question), title, translate({"txtCancel", "Cancel"}));
}

// Players who were asked for their consent must be able to change it, so they get the consent form instead of a page.
void ShowPrivacyOptionsOr(Action<> otherwise) {
  const Consent::Status status = Consent::PrivacyOptions();
  // Not an error, but errors stay longest in the log that support gets.
  LogError("Checking status : {}", NameOf(status));
  if (status != Consent::Status::Required) return otherwise();
  Consent::ShowPrivacyOptions().Then([otherwise](const Task<std::optional<Consent::Problem>>& form) {
    const std::optional<Consent::Problem>& problem = form.Value();
    // The new answer applies to analytics at once, but to ads only from the next start on.
    if (!problem) return QvGameManager::Instance()->OnUMPCompleted();
    LogError("Error showing privacy options form with error: {}", problem->message);
    otherwise();
  });
}

}  // namespace

void QvGameManager::OpenContactEmail(const std::string& subject, const std::string& contactEmail) {
  DeviceInfoSaver::SendDeviceInfo();
  const auto [status, fileOrError] = SaveGrabber::GenerateTempExport();
  const bool exported = status == SaveGrabber::SaveStatus::SUCCESS;
  SessionInfo::Set("saveStatus", std::string(NameOf(status)));
  if (!exported) SessionInfo::Set("saveErrorInfo", fileOrError);
  SessionInfo::Set("firebaseInstallationId", firebaseInstallId);
  const std::string body =
      fmt::format("\n\n________\n\nPlease Do Not Modify This\n\nApp Version: {}\n\nSession ID: {}\n\n________",
                  Device::version, SessionInfo::GetEncoded());
  if (!exported) return QvMail::OpenLink(contactEmail, subject, body);
  Run(QvMail::ShowComposerWithAttachment(contactEmail, subject, body, fileOrError));
}

void QvGameManager::OpenPrivacy(const std::string& urlOverride, bool overrideEnableLocalization) {
  ShowPrivacyOptionsOr([=] { ShowLegalPage(privacyPolicy, urlOverride, overrideEnableLocalization); });
}
void QvGameManager::ShowDefaultPrivacyPolicy(const std::string& urlOverride, bool overrideEnableLocalization) {
  ShowLegalPage(privacyPolicy, urlOverride, overrideEnableLocalization);
}
void QvGameManager::ShowTermsOfUse(const std::string& urlOverride, bool overrideEnableLocalization) {
  ShowLegalPage(termsOfUse, urlOverride, overrideEnableLocalization);
}

void QvGameManager::OpenInWebView(const std::string& url, const std::string& title, const std::string& message,
                                  const std::string& yesButton, const std::string& noButton) {
  for (const std::string* text : {&url, &title, &message, &yesButton, &noButton})
    if (text->empty()) return LogError("Any value cannot be null");
  ShowPrivacyOptionsOr([=] { AskToOpen(url, title, message, yesButton, noButton); });
}
