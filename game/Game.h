#pragma once
// Included by nearly every file of the game.
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/scene/App.h"

namespace engine {}
namespace services {}
using namespace engine;
using namespace services;
