#pragma once
#include "engine/assets/MeshData.h"
#include "engine/assets/Picture.h"
#include "tools/Table.h"

// content/garage/props.json, which explains the fields.
struct GaragePoster {
  std::string subtitle;
  Rgb background, stripes, ink;
};
FIELDS(GaragePoster, subtitle, background, stripes, ink)
struct GarageProps {
  std::string neon;
  engine::OrderedMap<std::string, GaragePoster> posters;
  Palette boxes;
};
FIELDS(GarageProps, neon, posters, boxes)

// Everything in the garage except its walls, ceiling and floor.
engine::MeshData BuildProps(const GarageProps& plan);
// The texture of its signs. Alpha is the strength of their glow.
engine::Picture PaintSigns(const GarageProps& plan);
