#pragma once
#include "game/Game.h"

// Loads a scene behind a cover: from the menu into a match, back, or into the other game. A cover that is still on the
// screen is used for this scene too. `damp`: how much of the cover comes or goes in a second.
void FadeToNewScene(const std::string& scene, Colour colour, float damp, Action<> whenCovered = {});
void SetLoadingPrefab(SceneObject* loadingScreen, bool defaultPrefab);  // a Fader; for the next change only
