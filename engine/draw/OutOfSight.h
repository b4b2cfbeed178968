#pragma once

namespace engine {

class Material;

// Draws a surface once where nobody sees it, for what moves or for what stands still. Graphics drivers finish a shader
// when it first draws, and a player would see his picture stop.
void DrawOutOfSight(const Material& material, bool moves);

}  // namespace engine
