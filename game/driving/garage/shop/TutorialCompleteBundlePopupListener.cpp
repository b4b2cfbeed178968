#include "game/driving/garage/shop/TutorialCompleteBundlePopupListener.h"

#include "game/driving/garage/shop/CarSelection.h"
#include "game/driving/garage/shop/UpdateSelectedCar.h"

REGISTER(TutorialCompleteBundlePopupListener)
