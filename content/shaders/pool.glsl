// Light from street lamps, added to the ground lightmap at night. Row0: position; Row1: colour and radius.
#vertex
uniform vec4 uArea;
out vec2 vCorner;
flat out vec3 vColour;
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
  vCorner = corner, vColour = iRow1.rgb;
  gl_Position = vec4((iRow0.xz + corner * iRow1.a - uArea.xy) / uArea.zw * 2.0 - 1.0, 0, 1);
}
#fragment
in vec2 vCorner;
flat in vec3 vColour;
out vec4 oColour;
void main() {
  float a = max(1.0 - dot(vCorner, vCorner), 0.0);
  oColour = vec4(vColour * a * a * a * a * 0.42, 0);
}
