// Bands of light behind what moves. uv.x: −1 to 1 across. BRIGHT: of a lamp, to be seen on a road in the sun.
#vertex
out vec4 vColour;
out float vAcross;
void main() {
  gl_Position = uView * vec4(toWorld(aPosition), 1);
  vColour = aColour, vAcross = aUv.x;
}
#fragment
in vec4 vColour;
in float vAcross;
out vec4 oColour;
void main() {
  float cover = vColour.a * (1.0 - vAcross * vAcross);
#ifdef BRIGHT
  cover = min(cover * 2.5, 1.0);
#endif
  oColour = vec4(vColour.rgb * cover, cover * 0.5);  // half light, half paint: seen by day, shining at night
}
