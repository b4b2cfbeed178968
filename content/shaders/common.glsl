// What every shader of the world shares. Light is computed in linear values and shown by tone(); colours are squared when
// read. Vertices: position, normal, colour (alpha: how open the spot is to the sky), data, uv.
layout(std140) uniform Frame {  // in the order of Block in FrameBlock.cpp, which fills it
  mat4 uView;          // world to picture
  vec4 uEye;           // w: metres ahead that slight things leave clear
  vec4 uSun;           // towards the sun
  vec4 uSunColour;     // w: strength of signs and lamps
  vec4 uAmbientUp, uAmbientSide, uAmbientDown;
  vec4 uHazeAway, uHazeSun;
  vec4 uHaze;          // start, 1 / length, most, exposure
  vec4 uSunFlat;       // towards the sun along the ground
  vec4 uNightGlow;     // warm light that falls off with height above the streets
  vec4 uSkyLow, uSkyHigh, uStreet, uGlint;  // as shown: what glass mirrors
  vec4 uStreetLight, uRoadLight;            // the same in light: what paint mirrors
  vec4 uLit;           // windows: colour, share that is lit
  vec4 uRight, uUp;    // of the camera
  vec4 uRoomLow, uRoomSize;
  vec4 uTime;          // seconds of the game's clock, each hour from 0 again; jumps that a cheering crowd has made
  vec4 uLeftOut;       // x and z of slight things that are not drawn, metres around it; how fast a street passes by
};
uniform mat4 uShadow;  // world to the sun's depth map
const float ground = 85.0;  // metres: just below the streets (CityPlan::ground)

#ifdef VERTEX
// engine/draw/Mesh.cpp sends these by their places.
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

// The paint of a car chooses one of six plates, which lie side by side in its picture (tools/cars/Atlas.cpp). data.y: 1
// on a plate.
vec2 plated(vec2 uv) { return uv + vec2(aData.y * (96.0 / 1024.0) * floor(fract(dot(iValues0.rgb, vec3(21, 6, 4))) * 6.0), 0); }

// Leaves and cloth sway in the wind, people jump: how far this vertex is from its place. data.y: how far it sways and
// data.w: how high it jumps, in centimetres; data.z: whose turn it is, so that each does it in its own time. Light is
// computed where things stand, or it would flicker with every move.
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
vec3 tone(vec3 x) {  // as Shown() in Environment.h, by which the sky is painted
  x *= uHaze.w;
  x = max(mix(vec3(grey(x)), x, 1.22), 0.0);
  x = (x * (2.40 * x + 0.05)) / (x * (2.34 * x + 0.62) + 0.145);
  return sqrt(min(x, 1.0));
}
// Light as a factor on picture colours; show() keeps bright ones from burning out.
vec3 factor(vec3 light) { return tone(light * 0.25) * 2.0; }
vec3 show(vec3 x) { x = min(x, 1.48); return x * (1.16 - 0.33 * x); }
// As bright and pale as the first colour, with the hue of the second: in the sun orange paint would be shown yellow.
float most(vec3 c) { return max(max(c.r, c.g), c.b); }
float least(vec3 c) { return min(min(c.r, c.g), c.b); }
vec3 hued(vec3 shown, vec3 hue) {
  float low = least(hue);
  return least(shown) + (hue - low) * ((most(shown) - least(shown)) / max(most(hue) - low, 0.0001));
}
vec3 unpacked(float rgb) { vec3 c = vec3(floor(rgb / 65536.0), mod(floor(rgb / 256.0), 256.0), mod(rgb, 256.0)) / 255.0; return c * c; }  // a colour in one number, as light
vec3 vivid(vec3 c) { return max(mix(vec3(grey(c)), c, 1.28), 0.0); }
vec3 ambient(float up) { return up > 0.0 ? mix(uAmbientSide.rgb, uAmbientUp.rgb, up) : mix(uAmbientSide.rgb, uAmbientDown.rgb, -up); }
vec3 nightGlow(float height) { float h = max(height - ground, 0.0); return uNightGlow.rgb * (uNightGlow.a / (uNightGlow.a + h * h)); }
vec3 hazeColour(vec3 direction) { float s = max(dot(direction, uSunFlat.xyz), 0.0); s *= s; return mix(uHazeAway.rgb, uHazeSun.rgb, s * s); }
float hazeShare(float distance) { float f = clamp((distance - uHaze.x) * uHaze.y, 0.0, 1.0); return f * (2.0 - f) * uHaze.z; }
// Haze for picture colours, once per vertex: colour * a + rgb.
vec4 hazeShown(vec3 fromEye) { float l = length(fromEye), f = hazeShare(l); return vec4(tone(hazeColour(fromEye / l)) * f, 1.0 - f); }
vec3 hazed(vec3 light, vec3 fromEye) { float l = length(fromEye); return mix(light, hazeColour(fromEye / l), hazeShare(l)); }

#ifdef ROOM
// Indoors: what a ray meets. The picture holds the walls as a strip, starting with the north one; above it the ceiling,
// and the floor to its right, as tools/garage/Room.cpp paints them.
uniform sampler2D tSky;
vec3 roomLight(vec3 from, vec3 ray, float blur) {
  vec3 size = uRoomSize.xyz, p = from - uRoomLow.xyz, t = (step(0.0, ray) * size - p) / (ray + 1e-5);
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
