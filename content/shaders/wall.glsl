// The vertex shader for houses and shops. data: window width and height as fractions of a cell (of 255), seed,
// brightness of the band that each floor's windows form (128: like the wall; 0: a wall without bands, and with faint
// ledges). uv: cells. Walls are vertical, so directions are passed on in the wall's coordinates: along it, up, and
// through it.
#vertex
out vec3 vRay, vShade, vLit, vShadow;
out vec4 vHaze;
out vec2 vCell;
out float vHeight;
flat out vec3 vMirroredSun;
flat out vec4 vWindow;  // size and lower corner of the glass in its cell
flat out vec3 vLook;    // seed, extra brightness of the bands, visibility of the ledges
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), colour = aColour.rgb * aColour.rgb;
  gl_Position = uView * vec4(p, 1);
  vec3 fromEye = p - uEye.xyz, along = abs(n.x) > 0.5 ? vec3(0, 0, 1) : vec3(1, 0, 0);
  vRay = vec3(dot(fromEye, along), fromEye.y, -dot(fromEye, n));
  vMirroredSun = vec3(dot(uSun.xyz, along), uSun.y, dot(uSun.xyz, n));
  // At night each house is lit in its own colour, from coral to pink to blue.
  vec3 own = mix(vec3(1.45, 0.50, 0.42), vec3(0.42, 0.50, 1.75), fract(aData.z * 0.618));
  vec3 shade = colour * ambient(n.y) * aColour.a + mix(colour, vec3(grey(colour)), 0.5) * own * nightGlow(p.y).r;
  vShade = tone(shade);
  vLit = tone(shade + colour * uSunColour.rgb * max(dot(n, uSun.xyz), 0.0));
  vHaze = hazeShown(fromEye);
  vShadow = (uShadow * vec4(p + n * 0.15, 1)).xyz;
  vCell = aUv;
  vec2 size = aData.xy / 255.0;
  vWindow = vec4(size, 0.5 - 0.5 * size.x, 0.56 * (1.0 - size.y));
  vLook = aData.w > 0.0 ? vec3(aData.z, (aData.w / 128.0 - 1.0) * 0.25, 1.0) : vec3(aData.z, 0.0, 0.2);
  vHeight = (max(p.y - ground, 0.0) - 8.0) * 0.030;
}
#fragment
in vec3 vRay, vShade, vLit, vShadow;
in vec4 vHaze;
in vec2 vCell;
in float vHeight;
flat in vec3 vMirroredSun;
flat in vec4 vWindow;
flat in vec3 vLook;
out vec4 oColour;
uniform sampler2DShadow tShadow;
float chance(vec2 p) { p = fract(p * vec2(0.1031, 0.1373)); p += dot(p, p.yx + 33.33); return fract((p.x + p.y) * p.x); }
