#include "game/tutorial/menu/TutorialCompleteBundlePopupListener.h"

#include "game/garage/shop/CarSelection.h"
#include "game/garage/shop/UpdateSelectedCar.h"

REGISTER(TutorialCompleteBundlePopupListener)
