#include "game/gameplay/FadeCamera.h"

REGISTER(FadeCamera)
void FadeCamera::Reset() { NotBuilt("FadeCamera::Reset"); }
void FadeCamera::OnUpdate() { NotBuilt("FadeCamera::OnUpdate"); }
