// Light trails behind moving objects. uv.x: −1 to 1 across. BRIGHT: from a lamp, visible on a sunlit road. BEACON: from
// a ring on the road, visible against the sky.
#vertex
out vec4 vColour;
out float vAcross;
void main() {
  vec3 p = toWorld(aPosition);
  gl_Position = uView * vec4(p, 1);
  vColour = aColour, vAcross = aUv.x;
#ifdef BRIGHT
  vColour.a *= clamp(length(p - uEye.xyz) * 0.12 - 0.5, 0.0, 1.0);  // avoids broad bands close to the camera
#endif
}
#fragment
in vec4 vColour;
in float vAcross;
out vec4 oColour;
void main() {
  float middle = 1.0 - vAcross * vAcross, cover = vColour.a * middle;
  vec3 colour = vColour.rgb;
#ifdef BRIGHT
  cover = min(cover * middle * 3.0, 1.0);
  colour += 0.5 * middle * middle * middle * cover;
#endif
#ifdef BEACON
  oColour = vec4(colour * cover, cover);
#else
  oColour = vec4(colour * cover, cover * 0.5);  // half light, half paint: visible by day, glowing at night
#endif
}
