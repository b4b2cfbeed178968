#pragma once
#include "game/Game.h"

// Loads a scene while a cover hides the screen: from the menu into a match, back, or into the other game. If another
// scene change is still covered, its cover is reused. `damp` is the change of the cover's opacity per second.
void FadeToNewScene(const std::string& scene, Colour colour, float damp, Action<> whenCovered = {});
// Sets the cover for the next scene change only; it must have a Fader. `defaultPrefab` brings back the usual cover.
void SetLoadingPrefab(SceneObject* loadingScreen, bool defaultPrefab);
