#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/cards/windows/QvWindow.h"

// Links to the game's community channels. The first visit to each one earns some gems.
class CommunityPopup : public QvWindow {
 public:
  std::vector<Ref<SceneObject>> communityContainers;
  Ref<Button> discordButton, claimDiscordButton, redditButton, claimRedditButton, whatsappButton, claimWhatsappButton,
      tiktokButton, claimTiktokButton;
  std::vector<Ref<Text>> grantTexts;
  int currencyGrantAmount = 10;

  // If there are no channels, all gifts count as claimed.
  static bool DiscordCurrencyClaimed();
  static void SetDiscordCurrencyClaimed(bool claimed);
  static bool RedditCurrencyClaimed();
  static void SetRedditCurrencyClaimed(bool claimed);
  static bool WhatsappCurrencyClaimed();
  static void SetWhatsappCurrencyClaimed(bool claimed);
  static bool TiktokCurrencyClaimed();
  static void SetTiktokCurrencyClaimed(bool claimed);
  static bool ShouldEnableNotification();

  void ClaimDiscordGems();
  void ClaimRedditGems();
  void ClaimWhatsappGems();
  void ClaimTiktokGems();
  void GoToDiscord();
  void GoToReddit();
  void GoToWhatsapp();  // asks for a promo code; its buttons are always hidden
  void GoToTiktok();

  void OnStart() override;
  void OnDisable() override;
  MEMBERS(CommunityPopup, QvWindow, communityContainers, discordButton, claimDiscordButton, redditButton,
          claimRedditButton, whatsappButton, claimWhatsappButton, tiktokButton, claimTiktokButton, grantTexts,
          currencyGrantAmount, ClaimDiscordGems, ClaimRedditGems, ClaimWhatsappGems, ClaimTiktokGems, GoToDiscord,
          GoToReddit, GoToWhatsapp, GoToTiktok)

 private:
  void SetAvailableButtons();
  void Claim(bool claimed, void (*setClaimed)(bool), const char* claimType, void (CommunityPopup::*openChannel)());
  void GrantCurrency(const std::string& claimType);
};
