#include "game/cards/store/shop/AdCinema.h"

#include "game/cards/menus/StandardUIController.h"

REGISTER(ShopCardAdCinema)
REGISTER(CinemaToastButton)

void ShopCardAdCinema::OnStart() {
  UpdateDisplay(AdCinemaCatalog::CinemaTheme::None);
  disabled = true;
}
void ShopCardAdCinema::OnUpdate() {
  if (!disabled) UpdateDisplay(AdCinemaCatalog::CinemaTheme::None);
}

void ShopCardAdCinema::UpdateDisplay(AdCinemaCatalog::CinemaTheme theme) {
  using Theme = AdCinemaCatalog::CinemaTheme;
  for (const auto& [card, cardTheme] : {std::pair(genericCinema, Theme::Generic),
                                        {attackCinema, Theme::Attack},
                                        {economyCinema, Theme::Economy},
                                        {supportCinema, Theme::Support}})
    if (card) card->SetActive(theme == cardTheme);
}

void ShopCardAdCinema::OpenAdCinema() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->ShowCinemaPopup();
}
void CinemaToastButton::ShowCinemaPopup() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->ShowCinemaPopup();
}
