#pragma once
#include "game/Game.h"

// Loads a scene while a cover hides the screen: from the menu into a match, back, or into the other game. If there is
// still a cover on the screen, it is reused. `damp`: speed at which the cover fades in and out, per second.
void FadeToNewScene(const std::string& scene, Colour colour, float damp, Action<> whenCovered = {});
void SetLoadingPrefab(SceneObject* loadingScreen, bool defaultPrefab);  // has a Fader; used for the next change only
