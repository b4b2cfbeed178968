// Cars at a distance of a few car lengths: the same looks as car.glsl, but with light and reflections per vertex.
// PARKED: without a driver.
#vertex
#ifndef ROOM
uniform sampler2DShadow tShadow;
#endif
out vec3 vLight, vMirror;
out vec2 vUv;
flat out vec3 vPaint;
flat out float vLamps, vMetal;
#ifdef PATTERN
flat out vec3 vSecond, vThird;
#endif
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), fromEye = p - uEye.xyz, view = normalize(fromEye);
  gl_Position = uView * vec4(p, 1);
#ifdef ROOM
  float sun = 1.0;
#else
  float sun = textureLod(tShadow, (uShadow * vec4(p + n * 0.1 + vec3(0, 0.3, 0), 1)).xyz, 0.0);
#endif
  float open = clamp(0.42 + (aPosition.y + aData.z / 100.0) * 0.62, 0.42, 1.12);
  vLight = aColour.rgb * factor((ambient(n.y) + uNightGlow.r * vec3(0.70, 0.62, 0.62)) * open + uSunColour.rgb * max(dot(n, uSun.xyz), 0.0) * sun);
  vec3 mirrored = reflect(view, n);
  float f = 1.0 - max(-dot(view, n), 0.0);
  f *= f;
  int finish = int(iValues1.y + 0.5);
  vec3 around = mix(uStreet.rgb, uSkyHigh.rgb, smoothstep(0.0, 0.45, mirrored.y));
  vMirror = finish == 3 ? around * sqrt(iValues0.rgb) * 0.5 : around * (0.07 + 0.50 * f * f) * (finish == 2 ? 0.1 : 1.0);
  vMetal = float(finish == 3);
  vPaint = vivid(sqrt(iValues0.rgb));
#ifdef PATTERN
  vSecond = vivid(sqrt(unpacked(iValues1.z))), vThird = vivid(sqrt(unpacked(iValues1.w)));
#endif
  vLamps = (aPosition.z > 0.0 ? iValues0.a : iValues1.x);
  vUv = plated(aUv);
}
#fragment
in vec3 vLight, vMirror;
in vec2 vUv;
flat in vec3 vPaint;
flat in float vLamps, vMetal;
out vec4 oColour;
uniform sampler2D tMain, tDetail;
#ifdef PATTERN
flat in vec3 vSecond, vThird;
#endif
void main() {
  vec4 skin = texture(tMain, vUv), detail = texture(tDetail, vUv);
  vec3 paint = vPaint;
#ifdef PATTERN
  paint += (vSecond - vPaint) * detail.b + (vThird - vPaint) * detail.a;
#endif
#if defined(ROOM) || defined(PARKED)
  skin.rgb = driverless(skin.rgb, detail.b);
#endif
  float lamps = detail.g * vLamps * 0.5;
  vec3 lit = (skin.rgb + paint * skin.a) * vLight;
  vec3 shown = hued(show(lit), show(lit / max(most(lit), 1.0)));
  oColour = vec4(min(shown + vMirror * mix(1.0, skin.a, vMetal) + (skin.rgb + 0.05) * lamps, 1.0), min(lamps * 0.3, 1.0));
}
