#include "game/cards/store/popups/CommunityPopup.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Device.h"
#include "engine/platform/OpenAddress.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/Attribution.h"
#include "services/Settings.h"

REGISTER(CommunityPopup)

namespace {

bool HasChannels() { return Arena::instance && Arena::instance->showCommunity; }

// The keys of `community` in content/settings/settings.json that hold the channels' addresses.
constexpr const char *discord = "chat", *reddit = "forum", *tiktok = "videos", *whatsapp = "codes";

std::string Link(const char* channel) { return services::Settings::Text(std::string("community.") + channel); }
void Visit(const char* channel) {
  if (const std::string link = Link(channel); !link.empty()) OpenAddress(link);
}

bool HasGift(const char* channel, bool claimed) { return !claimed && !Link(channel).empty(); }

// A channel without a link has no buttons. The first visit has its own button, because it earns gems.
void ShowButtons(const Ref<Button>& visit, const Ref<Button>& claim, const char* channel, bool claimed) {
  ShowPart(visit, claimed && !Link(channel).empty());
  ShowPart(claim, HasGift(channel, claimed));
}

}  // namespace

bool CommunityPopup::DiscordCurrencyClaimed() {
  return !HasChannels() || PlayerPrefsHandler::Instance()->DiscordGrantClaimed();
}
bool CommunityPopup::RedditCurrencyClaimed() {
  return !HasChannels() || PlayerPrefsHandler::Instance()->RedditGrantClaimed();
}
bool CommunityPopup::WhatsappCurrencyClaimed() {
  return !HasChannels() || PlayerPrefsHandler::Instance()->WhatsappGrantClaimed();
}
bool CommunityPopup::TiktokCurrencyClaimed() {
  return !HasChannels() || PlayerPrefsHandler::Instance()->TiktokGrantClaimed();
}
void CommunityPopup::SetDiscordCurrencyClaimed(bool claimed) {
  PlayerPrefsHandler::Instance()->SetDiscordGrantClaimed(claimed);
}
void CommunityPopup::SetRedditCurrencyClaimed(bool claimed) {
  PlayerPrefsHandler::Instance()->SetRedditGrantClaimed(claimed);
}
void CommunityPopup::SetWhatsappCurrencyClaimed(bool claimed) {
  PlayerPrefsHandler::Instance()->SetWhatsappGrantClaimed(claimed);
}
void CommunityPopup::SetTiktokCurrencyClaimed(bool claimed) {
  PlayerPrefsHandler::Instance()->SetTiktokGrantClaimed(claimed);
}
// For the badge on the menu's entry for this window. Gifts for the videos and the codes don't count.
bool CommunityPopup::ShouldEnableNotification() {
  const bool hasGift = HasGift(discord, DiscordCurrencyClaimed()) || HasGift(reddit, RedditCurrencyClaimed());
  return hasGift && Arena::instance && Arena::instance->showPromoCodes;
}

void CommunityPopup::OnStart() {
  ShowParts(communityContainers, HasChannels());
  if (!HasChannels()) return;
  SetAvailableButtons();
  for (const Ref<Text>& text : grantTexts) SetText(text, fmt::format("+{} <sprite=0>", currencyGrantAmount));
}

void CommunityPopup::OnDisable() {
  QvWindow::OnDisable();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && ShouldEnableNotification()) menus->SetNotification(NotifyOption::PromoCodes, true);
}

void CommunityPopup::SetAvailableButtons() {
  ShowButtons(discordButton, claimDiscordButton, discord, DiscordCurrencyClaimed());
  ShowButtons(redditButton, claimRedditButton, reddit, RedditCurrencyClaimed());
  ShowButtons(tiktokButton, claimTiktokButton, tiktok, TiktokCurrencyClaimed());
  // Codes by chat aren't offered at the moment.
  ShowPart(whatsappButton, false);
  ShowPart(claimWhatsappButton, false);
}

void CommunityPopup::Claim(bool claimed, void (*setClaimed)(bool), const char* claimType,
                           void (CommunityPopup::*openChannel)()) {
  if (claimed || !UserData::FinishedLoading() || !ConnectionCheck()) return;
  setClaimed(true);
  GrantCurrency(claimType);
  SetAvailableButtons();
  (this->*openChannel)();
}
void CommunityPopup::ClaimDiscordGems() {
  Claim(DiscordCurrencyClaimed(), SetDiscordCurrencyClaimed, "discord_claim", &CommunityPopup::GoToDiscord);
}
void CommunityPopup::ClaimRedditGems() {
  Claim(RedditCurrencyClaimed(), SetRedditCurrencyClaimed, "reddit_claim", &CommunityPopup::GoToReddit);
}
void CommunityPopup::ClaimWhatsappGems() {
  Claim(WhatsappCurrencyClaimed(), SetWhatsappCurrencyClaimed, "whatsapp_claim", &CommunityPopup::GoToWhatsapp);
}
void CommunityPopup::ClaimTiktokGems() {
  Claim(TiktokCurrencyClaimed(), SetTiktokCurrencyClaimed, "tiktok_claim", &CommunityPopup::GoToTiktok);
}

void CommunityPopup::GrantCurrency(const std::string& claimType) {
  UserData::Instance->Give(UserData::Currency::Gems, currencyGrantAmount);
  if (auto* menus = StandardUIController::IfAvailable())
    menus->ShowRewardPopup(StandardUIController::CardCounts{}, /*coins*/ 0, currencyGrantAmount, /*eventTickets*/ 0,
                           Say("REWARD"), /*okButtonCallback*/ {},
                           SayTagged("thanksForSubscribing", "Thank you for subscribing!"));
  CardReport::Send(
      "Search",
      {.counter = "currency_grant", .type = claimType, .game_mode = fmt::format("0_{}_0_0_0", currencyGrantAmount)});
}

void CommunityPopup::GoToDiscord() { Visit(discord); }
void CommunityPopup::GoToReddit() { Visit(reddit); }
void CommunityPopup::GoToTiktok() { Visit(tiktok); }

// Opens a chat with a prepared message that asks for a code and names the player's device.
void CommunityPopup::GoToWhatsapp() {
  const std::string link = Link(whatsapp);
  const QvGameManager* game = QvGameManager::IfAvailable();
  if (link.empty() || !game) return;
  const std::string textBeforeId = fmt::format(
      "________\n\nPlease Do Not Modify This\n\nApp: {}\n\nApp Version: {}\n\ndid: {}\n\nadid: ", Device::applicationId,
      game->CurrentVersion, game->adid);
  const DeviceProfile& device = Device::Profile();
  const std::string textAfterId =
      fmt::format("\n\nlanguage: {}\n\nModel: {}\n\nOS: {}\n\nFCM Token: {}\n\n________\n\nSend me a promo code!",
                  device.language, device.model, device.systemText, game->fcmToken);
  services::Attribution::DeviceId().Then([=](const Task<std::string>& id) {
    if (id.Succeeded()) OpenAddress(link + EscapeUrl(textBeforeId + id.Value() + textAfterId));
  });
}
