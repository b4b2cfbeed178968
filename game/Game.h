#pragma once
// What nearly every file of the game uses.
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/scene/App.h"

namespace engine {}
namespace services {}
using namespace engine;
using namespace services;
