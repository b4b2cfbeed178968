#pragma once
#include "engine/interface/Image.h"
#include "game/driving/player/cars/SkinDb.h"

// The small picture of a car, as lists and the map show it: in that skin, or as it is sold.
void ShowCarPicture(const CarDataInfo& car, const Ref<Image>& image, const Skins::SkinInfo* skin = nullptr);
