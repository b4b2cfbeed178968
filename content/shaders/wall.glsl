// The vertex half that houses and shops share. data: window width and height of a cell (of 255), seed, tone of the band
// that the windows of a floor form (128: like the wall; 0: a wall without bands and ledges); uv: cells.
#vertex
out vec3 vFromEye, vShade, vLit, vShadow;
out vec4 vHaze;
out vec2 vCell;
out float vHeight;
flat out vec3 vNormal;
flat out vec4 vData;
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz), colour = aColour.rgb * aColour.rgb;
  gl_Position = uView * vec4(p, 1);
  vFromEye = p - uEye.xyz;
  // By night each house has a light of its own, from coral over pink to blue.
  vec3 own = mix(vec3(1.45, 0.50, 0.42), vec3(0.42, 0.50, 1.75), fract(aData.z * 0.618));
  vec3 shade = colour * ambient(n.y) * aColour.a + mix(colour, vec3(grey(colour)), 0.5) * own * nightGlow(p.y).r;
  vShade = tone(shade);
  vLit = tone(shade + colour * uSunColour.rgb * max(dot(n, uSun.xyz), 0.0));
  vHaze = hazeShown(vFromEye);
  vShadow = (uShadow * vec4(p + n * 0.15, 1)).xyz;
  vCell = aUv, vNormal = n, vData = aData;
  vHeight = (max(p.y - ground, 0.0) - 8.0) * 0.030;
}
#fragment
in vec3 vFromEye, vShade, vLit, vShadow;
in vec4 vHaze;
in vec2 vCell;
in float vHeight;
flat in vec3 vNormal;
flat in vec4 vData;
out vec4 oColour;
uniform sampler2DShadow tShadow;
float chance(vec2 p) { p = fract(p * vec2(0.1031, 0.1373)); p += dot(p, p.yx + 33.33); return fract((p.x + p.y) * p.x); }
