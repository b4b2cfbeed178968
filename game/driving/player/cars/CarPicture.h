#pragma once
#include "engine/interface/Image.h"
#include "game/driving/player/cars/SkinDb.h"

// Shows a thumbnail of a car in this skin, or in its default one.
void ShowCarPicture(const CarDataInfo& car, const Ref<Image>& image, const Skins::SkinInfo* skin = nullptr);
