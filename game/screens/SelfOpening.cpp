// Steps for scripts that play the game:
//   offers          windows may open by themselves from now on
//   undisturbed     fails when something stands above the garage
#include "game/screens/SelfOpening.h"

#include "engine/platform/SystemDialog.h"
#include "engine/play/PlayScript.h"
#include "engine/scene/App.h"
#include "game/gameplay/GameplayManager.h"
#include "game/garage/shop/CarShopController.h"
#include "game/screens/CanvasManager.h"
#include "game/tutorial/CratesFTUE.h"
#include "game/tutorial/ModsFTUE.h"
#include "game/ui/AndroidBackButtonHandler.h"

REGISTER(SelfOpening)

namespace {
const PlayVerb offersVerb("offers", [](PlayStep&) { return SelfOpening::welcome = true; });
const PlayVerb undisturbedVerb("undisturbed", [](PlayStep&) {
  if (!SelfOpening::Free()) throw std::runtime_error("something stands above the garage");
  return true;
});
}  // namespace

void SelfOpening::WhenFree(Kind kind, Action<> open) {
  if (SelfOpening* queue = Instance()) queue->waiting[kind] = std::move(open);
}

bool SelfOpening::Free() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  if (!canvas || canvas->currentUIState != UIState::GARAGE || !GameplayManager::IsIn(GameState::IN_GARAGE))
    return false;
  if (!GameplayManager::IsTutorialShown()) return false;  // the first steps lead him through the garage
  if (canvas->popupMessage && canvas->popupMessage->object->Active()) return false;
  if (SystemDialog::Current()) return false;
  const CarShopController* cars = CarShopController::IfAvailable();
  if (cars && cars->carSelectArea && !cars->carSelectArea->Active()) return false;  // he upgrades or paints
  const CratesFTUE* crates = Find<CratesFTUE>();
  const ModsFTUE* mods = Find<ModsFTUE>();
  if ((crates && crates->IsAboutToRun()) || (mods && mods->IsRunning())) return false;
  return !AndroidBackButtonHandler::Available() || !AndroidBackButtonHandler::Instance()->HasActiveDialogs();
}

void SelfOpening::OnUpdate() {
  const bool onlyZones = (App::steady || PlayScript::playing) && !welcome;  // the rest would come in a script's way
  if (waiting.empty() || (onlyZones && !waiting.contains(NewZone))) return;
  if (GameplayManager::Available() && GameplayManager::Instance()->gameState != GameState::IN_GARAGE)
    offered = guided = false;
  constexpr float pause = 0.6f;  // for the eye, before the next one
  calm = Free() ? calm + Time::delta : 0;
  if (calm < pause) return;
  calm = 0;

  const auto next = std::ranges::find_if(waiting, [&](const auto& entry) {
    if (entry.first == NewZone || onlyZones) return entry.first == NewZone;
    return entry.first == CrateGuide || (!offered && (entry.first != OfferShop || !guided));
  });
  if (next == waiting.end()) return;
  const auto [kind, open] = *next;
  waiting.erase(next);
  open();
  if (!Free() && kind != NewZone) (kind == CrateGuide ? guided : offered) = true;
}
