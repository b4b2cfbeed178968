#include "engine/draw/SceneEnvironment.h"

#include "engine/draw/View.h"

namespace engine {

REGISTER(SceneEnvironment)

void SceneEnvironment::OnEnable() { View::SetEnvironment(environment); }

}  // namespace engine
