// The shadow of a car on the ground: tests the sun ray against two boxes, body and cabin, and adds a soft edge and a
// contact shadow. Multiplied onto the picture where the ground lightmap has sunlight. Instance values: half the width,
// height and half the length of the car, and how high it has jumped; of its cabin the height at which it begins, back,
// front and half the width.
#vertex
uniform vec4 uPage;
out vec3 vPlace;
out vec2 vPage;
flat out vec3 vSunHere, vBody;
flat out vec2 vSunny;  // lightmap value in the shade, and 1 / the difference to its value in the sun
flat out vec4 vCabin;
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
  vBody = iValues0.xyz, vCabin = iValues1;
  vec3 sun = vec3(dot(vec3(iRow0.x, iRow1.x, iRow2.x), uSun.xyz), uSun.y, dot(vec3(iRow0.z, iRow1.z, iRow2.z), uSun.xyz));
  vSunHere = sun;
  vec2 reach = -sun.xz / max(sun.y, 0.25) * (vBody.y + iValues0.w);
  vec2 low = min(vec2(0), reach) - vBody.xz - 0.45, high = max(vec2(0), reach) + vBody.xz + 0.45;
  vec2 flat_ = mix(low, high, corner * 0.5 + 0.5);
  vPlace = vec3(flat_.x, 0.03, flat_.y);
  vec3 p = toWorld(vPlace);
  vPlace.y -= iValues0.w;
  vPage = (p.xz - uPage.xy) * uPage.zw;
  float shade = tone(uAmbientUp.rgb * 0.25).r;
  vSunny = vec2(shade, 1.0 / max(tone((uAmbientUp.rgb + uSunColour.rgb * uSun.y) * 0.25).r - shade, 0.01));
  if (p.y > 300.0) vSunny = vec2(-1, 1);  // the stage of the versus screen is high above all shade
  gl_Position = uView * vec4(p, 1);
  gl_Position.z -= 0.0004 * gl_Position.w;
}
#fragment
in vec3 vPlace;
in vec2 vPage;
flat in vec3 vSunHere, vBody;
flat in vec2 vSunny;
flat in vec4 vCabin;
out vec4 oColour;
uniform sampler2D tPage;
float through(vec3 low, vec3 high) {
  vec3 inverse = 1.0 / vSunHere, a = (low - vPlace) * inverse, b = (high - vPlace) * inverse, n = min(a, b), f = max(a, b);
  float enter = max(max(n.x, n.y), n.z), leave = min(min(f.x, f.y), f.z);
  return clamp((leave - enter) * 3.0 / (0.35 + max(enter, 0.0) * 0.5), 0.0, 1.0) * step(0.0, leave);
}
void main() {
  float body = through(vec3(-vBody.x, 0.22, -vBody.z), vec3(vBody.x, vCabin.x, vBody.z));
  float cabin = through(vec3(-vCabin.w, 0.5, vCabin.y), vec3(vCabin.w, vBody.y, vCabin.z));
#ifdef ROOM
  float shadow = 0.0;
#else
  float shadow = max(body, cabin) * clamp((texture(tPage, vPage).r - vSunny.x) * vSunny.y, 0.0, 1.0);
#endif
  vec2 q = abs(vPlace.xz) - vBody.xz + 0.16;
  float outside = length(max(q, vec2(0))) + min(max(q.x, q.y), 0.0);
  float contact = (1.0 - smoothstep(-0.28, 0.34, outside)) * clamp(1.0 + 3.0 * vPlace.y, 0.0, 1.0);
  float night = step(uSunColour.r, 1.0);
  vec3 shade = mix(vec3(0.52, 0.52, 0.59), vec3(0.72, 0.74, 0.80), night);
  oColour = vec4(mix(vec3(1), shade, shadow) * (1.0 - 0.80 * contact), 1);
}
