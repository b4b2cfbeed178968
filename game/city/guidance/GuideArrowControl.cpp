#include "game/city/guidance/GuideArrowControl.h"

REGISTER(GuideArrowControl)
void GuideArrowControl::SetActive(bool) { NotBuilt("GuideArrowControl::SetActive"); }
void GuideArrowControl::OnUpdate() { NotBuilt("GuideArrowControl::OnUpdate"); }
