// Cars from a few lengths away: the same looks, light and mirror per vertex.
#vertex
uniform sampler2DShadow tShadow;
out vec3 vLight, vMirror;
out vec2 vUv;
flat out vec3 vPaint;
flat out float vLamps;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), fromEye = p - uEye.xyz, view = normalize(fromEye);
  gl_Position = uView * vec4(p, 1);
  float sun = textureLod(tShadow, (uShadow * vec4(p + n * 0.1 + vec3(0, 0.3, 0), 1)).xyz, 0.0);
  float open = clamp(0.42 + (aPosition.y + aData.z / 100.0) * 0.62, 0.42, 1.12);
  vLight = aColour.rgb * factor((ambient(n.y) + uNightGlow.rgb * 0.6) * open + uSunColour.rgb * max(dot(n, uSun.xyz), 0.0) * sun);
  vec3 mirrored = reflect(view, n);
  float f = 1.0 - max(-dot(view, n), 0.0);
  f *= f;
  vMirror = mix(uStreet.rgb, uSkyHigh.rgb, smoothstep(0.0, 0.45, mirrored.y)) * (0.07 + 0.50 * f * f);
  vPaint = vivid(sqrt(iValues0.rgb));
  vLamps = (aPosition.z > 0.0 ? iValues0.a : iValues1.x) * step(0.9, aColour.g);
  vUv = aUv;
}
#fragment
in vec3 vLight, vMirror;
in vec2 vUv;
flat in vec3 vPaint;
flat in float vLamps;
out vec4 oColour;
uniform sampler2D tMain;
void main() {
  vec4 skin = texture(tMain, vUv);
  float lamps = clamp(max(skin.r, skin.g) * 3.0 - 2.0, 0.0, 1.0) * vLamps * 0.5;
  oColour = vec4(min(show((skin.rgb + vPaint * skin.a) * vLight) + vMirror + skin.rgb * lamps, 1.0), lamps * 0.2);
}
