#pragma once
#include "tools/city/Objects.h"

inline constexpr std::string_view ballTag = "ballSpawnPoint";

// The ball that players in one room push about: what it looks like, and where it lies at first.
void PlaceBall(const Objects& objects, const engine::vec3& ground, engine::Json& scene);
