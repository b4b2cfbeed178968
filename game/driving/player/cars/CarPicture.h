#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

struct CarDataInfo;

// The small picture of a car, as lists and the map show it.
void ShowCarPicture(const CarDataInfo& car, const Ref<Image>& image);
