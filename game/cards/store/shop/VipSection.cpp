#include "game/cards/store/shop/VipSection.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/shop/PurchaseButton.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"

REGISTER(VipSection)

namespace {

using StandardUI::Utils::Constants::coopGames;

constexpr const char *idKey = "lastVipInfoID", *endKey = "lastVipInfoEndTime";
constexpr float hideDelay = 1;  // seconds

}  // namespace

VipSectionHelper& VipSectionHelper::Instance() {
  static VipSectionHelper helper;
  return helper;
}

std::optional<VipInfo> VipSectionHelper::LoadVipInfo() const {
  const std::string id = QvPrefs::GetString(idKey), endText = QvPrefs::GetString(endKey);
  const std::optional<DateTime> end = DateTime::Parse(endText);
  const int index = Purchaser::GetItemIndex(id);
  if (id.empty() || !end)
    Log("(VIP INFO) Last saved sale not found or invalid");
  else if (GameClock::UtcNow() > *end)
    Log("(VIP INFO) Last saved sale has expired");
  else if (index < 0)
    Log("(VIP INFO) Last saved sale product ID not found in catalog");
  else
    return VipInfo{Purchaser::instance->iapItems[index], index, /*purchased*/ false, *end};
  return {};
}

void VipSectionHelper::Reset() {
  QvPrefs::SetString(idKey, "");
  QvPrefs::SetString(endKey, "");
}

void VipSection::OnStart() {
  if (!vipEnabled) return void(Later(hideDelay, &VipSection::HideDailySale));
  currentVipInfo = VipSectionHelper::Instance().LoadVipInfo();
  SetVipSection();
}

// The old subscription also counts in the driving game, but the season pass doesn't. Players with neither get the usual
// number of co-op matches.
void VipSection::SetVipSection() {
  if (!vipEnabled) return;
  const bool active = currentVipInfo.has_value();
  ShowPart(inactiveVipSection, !active);
  ShowPart(activeVipSection, active);
  if (active) {
    if (RunFacts* run = RunningGame()) run->isVip = true;
    return SetText(remainingText, Say("{0} Remaining", TimeLeft()));
  }
  const bool hasPass = UserData::FinishedLoading() && UserData::Instance->IsBattlePassUnlocked();
  PlayerPrefsHandler& prefs = *PlayerPrefsHandler::Instance();
  if (!hasPass && prefs.MaxCoopMode() != coopGames) prefs.SetMaxCoopMode(coopGames);
}

std::string VipSection::TimeLeft() const {
  const TimeSpan left = currentVipInfo->endTime - GameClock::UtcNow();
  return fmt::format("{}d {}h", left.ticks / TimeSpan::perDay, left.Hours());
}

void VipSection::VIPInactiveInfo() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || !proxyPurchaseButton) return;
  std::vector<GenericPopupMessage> messages;
  for (const std::string& text : vipDescription) messages.emplace_back(text);
  menus->ShowGenericPopup({.title = "Vexel Pass Details",
                           .messages = messages,
                           .ok = proxyPurchaseButton->priceTMPText ? proxyPurchaseButton->priceTMPText->Words() : "",
                           .cancel = "Not Now",
                           .onOk = {proxyPurchaseButton.Get(), &PurchaseButton::ShopItemClickEvent},
                           .okCosts = true,
                           .titleColour = GenericPopup::Yellow});
}

void VipSection::VIPActiveInfo() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || !currentVipInfo) return;
  std::vector<GenericPopupMessage> messages{
      GenericPopupMessage(Say("{0} Remaining On Vexel Pass", TimeLeft()), {}, {}, /*alreadyLocalized*/ true)};
  // The remaining time replaces the first line.
  for (size_t i = 1; i < vipDescription.size(); ++i) messages.emplace_back(vipDescription[i]);
  menus->ShowGenericPopup(
      {.title = "Vexel Pass Active", .messages = messages, .ok = "Got it!", .titleColour = GenericPopup::Yellow});
}
