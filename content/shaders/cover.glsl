// A manhole cover, multiplied onto the asphalt: frame, gap and a plate with studs. uv: −1 to 1 across.
#vertex
out vec2 vUv;
void main() {
  vUv = aUv;
  gl_Position = uView * vec4(toWorld(aPosition), 1);
  gl_Position.z -= 0.0003 * gl_Position.w;
}
#fragment
in vec2 vUv;
out vec4 oColour;
void main() {
  float from = length(vUv), pixel = max(fwidth(from), 1e-3), clear = clamp(1.5 - pixel * 5.0, 0.0, 1.0);
  vec2 stud = abs(fract(vUv * 3.5) - 0.5);
  float inside = clamp((1.0 - from) / pixel + 0.5, 0.0, 1.0), plate = clamp((0.78 - from) / pixel + 0.5, 0.0, 1.0);
  float gap = clamp((0.04 - abs(from - 0.80)) / pixel + 0.5, 0.0, 1.0);
  float raised = clamp((0.27 - max(stud.x, stud.y)) / (pixel * 3.5) + 0.5, 0.0, 1.0);
  float shade = 0.80 + clear * (plate * (0.28 * raised - 0.16) - 0.40 * gap);
  oColour = vec4(vec3(mix(1.0, shade, inside)), 1);
}
