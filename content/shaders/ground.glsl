// The vertex shader for roads and paving. They are lit by the ground lightmap, which contains the sun, the sky and the
// lamps.
#vertex
uniform vec4 uPage;
out vec3 vColour;
out vec4 vHaze;
out vec2 vUv, vPage, vPlace;
flat out vec4 vRoad;  // lanes, half the width, length, width of a lane; on junctions the width of a slab
void main() {
  vec3 p = toWorld(aPosition);
  gl_Position = uView * vec4(p, 1);
  vHaze = hazeShown(p - uEye.xyz);
  vColour = vivid(aColour.rgb);
  vUv = aUv, vPage = (p.xz - uPage.xy) * uPage.zw, vPlace = p.xz;
  gl_ClipDistance[0] = vPage.x, gl_ClipDistance[1] = vPage.y;
  gl_ClipDistance[2] = 1.0 - vPage.x, gl_ClipDistance[3] = 1.0 - vPage.y;
  vRoad = vec4(aData.x, aData.y * 0.125, (aData.z * 256.0 + aData.w) * 0.1, max(aData.y * 0.25, 9.0) / max(aData.x, 1.0));
}
#fragment
in vec3 vColour;
in vec4 vHaze;
in vec2 vUv, vPage, vPlace;
flat in vec4 vRoad;
out vec4 oColour;
uniform sampler2D tPage;  // light; alpha: stains
