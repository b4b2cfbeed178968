#include "game/shared/shop/ads/house/GameLinking.h"

#include "engine/platform/OpenAddress.h"
#include "engine/platform/Screen.h"
#include "game/shared/analytics/PlayerStat.h"

REGISTER(GameLinking)

void GameLinking::ToGame(Games game, const std::string& adType) {
  Log("Opening game {}", int(game));
  const auto found = AppDict.find(game);
  if (found == AppDict.end()) return;
  const GameLink& link = found->second;
  if (!OpenAddress(link.GPlayStoreLink)) {
    Log("[GameLinking] the page of {} cannot be opened, trying the store", link.AppName);
    OpenAddress(link.AndroidStore);
  }
  Track(link.AppName, false, adType);
}

void GameLinking::Track(const std::string& app, bool installed, const std::string& adType) {
  StandardModule::PlayerStat::Report("Ad Click",
                                     {.counter = adType, .type_2 = installed ? "open" : "get", .game_mode = app});
}

void GameLinking::HandleTouch(float, float y) {
  constexpr float popupHeight = 0.2f;  // fraction of the screen height
  if (!iOSPopupOpen) return;
  const bool isOutside = y > popupHeight * float(Screen::Size().y);
  Log("{}", isOutside ? "Closing popup" : "Click was close to popup, not closing popup");
}
