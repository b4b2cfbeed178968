#include "game/cards/menus/account/KitCards.h"

#include "engine/interface/Canvas.h"
#include "game/cards/store/popups/PinchPopUp.h"
#include "game/cards/windows/texts/Ticker.h"

REGISTER(KitCards)

void KitCards::Open(int window) {
  if (const Ref<SceneObject> original = windows.at(size_t(window))) CopyObject(original.Get(), object);
}

void KitCards::OutOfGems() {
  if (PinchPopUp* panel = object->GetInChildren<PinchPopUp>(Inactive::Include))
    panel->SetActivePinchPopUp(true, [panel] { panel->object->SetActive(false); }, [] { Log("to the shop"); });
}

void KitCards::NewsFlash() {
  if (Ticker* ticker = object->GetInChildren<Ticker>(Inactive::Include))
    ticker->Show("Three trucks have left the garage.", 3, true);
}
