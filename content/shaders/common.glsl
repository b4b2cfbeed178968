// Shared by all shaders of the world. Light is calculated in linear values and displayed with tone(). Colours are
// squared when read. Vertices: position, normal, colour (alpha: how open the spot is to the sky), data, uv.
layout(std140) uniform Frame {  // in the order of Block in FrameBlock.cpp, which fills it
  mat4 uView;          // world to screen
  vec4 uEye;           // w: metres ahead of the camera in which thin obstacles are hidden
  vec4 uSun;           // towards the sun
  vec4 uSunColour;     // w: strength of signs and lamps
  vec4 uAmbientUp, uAmbientSide, uAmbientDown;
  vec4 uHazeAway, uHazeSun;
  vec4 uHaze;          // start, 1 / length, maximum, exposure
  vec4 uSunFlat;       // towards the sun along the ground; w: a height in metres, just below the streets
  vec4 uNightGlow;     // warm light that falls off with height above the streets
  vec4 uSkyLow, uSkyHigh, uStreet, uGlint;  // displayed colours, reflected by glass
  vec4 uStreetLight, uRoadLight;            // the same as light, reflected by paint
  vec4 uLit;           // windows: colour, fraction that is lit
  vec4 uRight, uUp;    // of the camera
  vec4 uRoomLow, uRoomSize;
  vec4 uTime;          // seconds of game time, restarting at 0 every hour; jumps of a cheering crowd so far
  // X and z around which thin obstacles are hidden, and the radius in metres; motion blur of the street
  vec4 uLeftOut;
};
uniform mat4 uShadow;  // world to the sun's depth map
#define ground uSunFlat.w

#ifdef VERTEX
// engine/draw/Mesh.cpp uses these locations.
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec4 aNormal;
layout(location = 2) in vec4 aColour;
layout(location = 3) in vec4 aData;
layout(location = 4) in vec2 aUv;
#ifdef INSTANCED
layout(location = 5) in vec4 iRow0;
layout(location = 6) in vec4 iRow1;
layout(location = 7) in vec4 iRow2;
layout(location = 8) in vec4 iValues0;
layout(location = 9) in vec4 iValues1;
vec3 toWorld(vec3 p) { vec4 q = vec4(p, 1); return vec3(dot(iRow0, q), dot(iRow1, q), dot(iRow2, q)); }
vec3 turn(vec3 n) { return normalize(vec3(dot(iRow0.xyz, n), dot(iRow1.xyz, n), dot(iRow2.xyz, n))); }
#else
const vec4 iValues0 = vec4(1, 1, 1, 0), iValues1 = vec4(0);  // as in MeshRenderer.h
vec3 toWorld(vec3 p) { return p; }
vec3 turn(vec3 n) { return n; }
#endif

// Car paint selects one of six number plates, which are next to each other in the car's texture (tools/cars/Atlas.cpp).
// With these factors, rivals with different paints have different plates in all races so far. data.y: 1 on a plate.
vec2 plated(vec2 uv) { return uv + vec2(aData.y * (96.0 / 1024.0) * floor(fract(dot(iValues0.rgb, vec3(12, 2, 13))) * 6.0), 0); }

// The offset of a vertex that moves: leaves and cloth sway in the wind, people jump. data.y: sway and data.w: jump
// height, in centimetres; data.z: phase, so that they don't all move at once. Lighting uses the position without the
// offset, otherwise it would flicker.
float wave(float turns) { float x = abs(fract(turns) * 2.0 - 1.0); return x * x * (6.0 - 4.0 * x) - 1.0; }  // -1 to 1
vec3 moved(vec3 p) {
  float own = aData.z / 256.0, gusts = 0.65 + 0.35 * wave(uTime.x * 0.13 - dot(p.xz, vec2(0.006, 0.004)));
  float sway = wave(uTime.x * 0.37 + own), flutter = wave(uTime.x * 0.83 + own * 3.0);
  vec3 wind = vec3(0.8 * sway, 0.55 * flutter, 0.6 * sway + 0.3 * flutter) * gusts;
  float jump = fract(uTime.y + own) * 2.0 - 1.0;
  return (wind * aData.y + vec3(0, aData.w * (1.0 - jump * jump), 0)) * 0.01;
}
#endif

float grey(vec3 c) { return dot(c, vec3(0.30, 0.59, 0.11)); }
vec3 tone(vec3 x) {  // same as ToneMapped() in Environment.h, which is used to paint the sky
  x *= uHaze.w;
  x = max(mix(vec3(grey(x)), x, 1.22), 0.0);
  x = (x * (2.40 * x + 0.05)) / (x * (2.34 * x + 0.62) + 0.145);
  return sqrt(min(x, 1.0));
}
// Light as a factor for displayed colours. show() keeps bright ones from burning out.
vec3 factor(vec3 light) { return tone(light * 0.25) * 2.0; }
vec3 show(vec3 x) { x = min(x, 1.48); return x * (1.16 - 0.33 * x); }
// The brightness and saturation of the first colour with the hue of the second. Otherwise orange paint would look
// yellow in the sun.
float most(vec3 c) { return max(max(c.r, c.g), c.b); }
float least(vec3 c) { return min(min(c.r, c.g), c.b); }
vec3 hued(vec3 shown, vec3 hue) {
  float low = least(hue);
  return least(shown) + (hue - low) * ((most(shown) - least(shown)) / max(most(hue) - low, 0.0001));
}
// Unpacks a colour from a single number, as light
vec3 unpacked(float rgb) { vec3 c = vec3(floor(rgb / 65536.0), mod(floor(rgb / 256.0), 256.0), mod(rgb, 256.0)) / 255.0; return c * c; }
// The colour of a car on display, without its driver. On glass, `dark` is how dark it is there without one. Same as in
// Thumbnail.cpp
vec3 driverless(vec3 skin, float dark) {
  const vec3 sky = vec3(0.66, 0.83, 1.0);  // the hue of `sky` in Cabin.cpp
  return dark < 0.5 ? skin : min(most(skin / sky), 1.0 - dark) * sky;
}
vec3 vivid(vec3 c) { return max(mix(vec3(grey(c)), c, 1.28), 0.0); }
vec3 ambient(float up) { return up > 0.0 ? mix(uAmbientSide.rgb, uAmbientUp.rgb, up) : mix(uAmbientSide.rgb, uAmbientDown.rgb, -up); }
vec3 nightGlow(float height) { float h = max(height - ground, 0.0); return uNightGlow.rgb * (uNightGlow.a / (uNightGlow.a + h * h)); }
vec3 hazeColour(vec3 direction) { float s = max(dot(direction, uSunFlat.xyz), 0.0); s *= s; return mix(uHazeAway.rgb, uHazeSun.rgb, s * s); }
float hazeShare(float distance) { float f = clamp((distance - uHaze.x) * uHaze.y, 0.0, 1.0); return f * (2.0 - f) * uHaze.z; }
// Haze for displayed colours, once per vertex: colour * a + rgb.
vec4 hazeShown(vec3 fromEye) { float l = length(fromEye), f = hazeShare(l); return vec4(tone(hazeColour(fromEye / l)) * f, 1.0 - f); }
vec3 hazed(vec3 light, vec3 fromEye) { float l = length(fromEye); return mix(light, hazeColour(fromEye / l), hazeShare(l)); }

#ifdef ROOM
// Indoors: the light that a ray hits. The texture contains the walls as a strip, starting with the north wall, with the
// ceiling above them and the floor to the right of the ceiling. tools/garage/Room.cpp paints it.
uniform sampler2D tSky;
vec3 roomLight(vec3 from, vec3 ray, float blur) {
  vec3 size = uRoomSize.xyz, p = from - uRoomLow.xyz, ahead = step(0.0, ray);
  vec3 t = (ahead * size - p) / (ray + (2.0 * ahead - 1.0) * 1e-5);
  float nearest = min(t.x, min(t.y, t.z));
  p += ray * nearest;
  vec2 uv = p.xz / size.xz * vec2(0.248, 0.496) + vec2(0.001, 0.252);
  if (t.y > nearest) {
    float along = t.z == nearest ? (ray.z > 0.0 ? p.x : size.x * 2.0 + size.z - p.x) : (ray.x > 0.0 ? size.x + size.z - p.z : 2.0 * size.x + size.z + p.z);
    uv = vec2(along / (2.0 * (size.x + size.z)), 0.001 + clamp(p.y / size.y, 0.0, 1.0) * 0.247);
  } else if (ray.y < 0.0)
    uv.x += 0.25;
  vec3 c = textureLod(tSky, uv, blur).rgb;
  return c * c * 4.0;
}
#else
vec3 roomLight(vec3 from, vec3 ray, float blur) { return ambient(ray.y); }
#endif
