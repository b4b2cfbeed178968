#include "game/cards/collection/exchange/ShopCardExchange.h"

#include "game/cards/collection/exchange/ExchangeSettings.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardNoun.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/shop/ShopController.h"
#include "game/cards/windows/Tooltip.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/text/Say.h"

REGISTER(ShopCardExchange)

void ShopCardExchange::OnEnable() {
  if (!ExchangeSettings::IsExchangeEnabled()) return DisableExchange();
  Subscribe(UserData::OnExchangeCountChange, &ShopCardExchange::SetExchangeCountText);
  Run(CheckExchangeState());
}

void ShopCardExchange::DisableExchange() {
  if (ShopSection* section = object->GetInParents<ShopSection>())
    section->DisableSection();
  else
    object->SetActive(false);
}

void ShopCardExchange::SetExchangeCountText() {
  SetText(exchangesLeftText,
          SayTagged("txtExchangesLeft", "Exchange attempts left: {0}", ExchangeSettings::RemainingExchanges()));
}

Routine ShopCardExchange::CheckExchangeState() {
  for (;;) {
    UpdateDisplay();
    const TimeSpan left = ExchangeSettings::IsExchangeOpen().left;
    if (left.ticks >= TimeSpan::perHour)
      co_await RealSeconds(60);
    else if (left.ticks > 0)
      co_await RealSeconds(1);
    else
      co_await NextFrame();
  }
}

void ShopCardExchange::UpdateDisplay() {
  const auto [open, left] = ExchangeSettings::IsExchangeOpen();
  SetText(openCloseText, open ? Say("Finishes In") : Say("Starts In"));
  SetText(timerText, StandardModule::ExtensionMethods::ToCustomString(left));
  ShowPart(activeContainer, open);
  ShowPart(inactiveContainer, !open);
  SetExchangeCountText();  // the count is reset every day
}

void ShopCardExchange::OpenExchangePopup() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && ExchangeSettings::IsExchangeOpen().open) return menus->OpenExchangePopup();
  if (!tooltip) return;
  tooltip->localizationTag = "";
  tooltip->tooltipText =
      Say("Exchange extra copies of {0} for a different {1} of the same Rarity!", CardNoun(true), CardNoun());
  tooltip->InstantiateTooltip();
}
