// The garage floor, drawn over its reflection: tiles, and a turntable in a ring of light. uv: metres from the ring's
// centre. tools/garage/Room.cpp repeats the ring's radius and the two colours, for the texture that paint and glass
// reflect.
#vertex
out vec3 vFromEye;
out vec2 vAt;
void main() {
  vec3 p = toWorld(aPosition);
  gl_Position = uView * vec4(p, 1);
  vFromEye = p - uEye.xyz, vAt = aUv;
}
#fragment
in vec3 vFromEye;
in vec2 vAt;
out vec4 oColour;
float line(float distance, float half_, float width) { return clamp((half_ - abs(distance)) / width + 0.5, 0.0, 1.0); }
void main() {
  float steep = 1.0 + normalize(vFromEye).y, away = length(vAt), width = fwidth(away);
  steep *= steep;
  float mirror = 0.10 + 0.60 * steep * steep;
  vec3 colour = vec3(0.030, 0.033, 0.045);
  vec2 tile = vAt / 1.2, fine = fwidth(tile), joint = clamp((abs(fract(tile) - 0.5) - 0.492 + 0.5 * fine) / fine, 0.0, 1.0);
  colour *= 1.0 - 0.6 * max(joint.x, joint.y);

  float table = 1.0 - smoothstep(2.99, 3.0, away);
  colour = mix(colour, vec3(0.036, 0.038, 0.050), table);
  float tick = step(0.86, fract(atan(vAt.x, vAt.y) * 5.7295780)) * step(2.68, away) * step(away, 2.86);
  colour += table * (0.06 * (line(away - 2.55, 0.012, width) + line(away - 0.9, 0.010, width)) + tick * vec3(0.10, 0.11, 0.12));
  float ring = 1.0 - smoothstep(0.035, 0.055, abs(away - 3.05));
  vec3 neon = mix(vec3(0.15, 1.0, 0.95), vec3(1.0, 0.22, 0.62), smoothstep(-2.2, 2.2, -vAt.x));
  colour = colour * vec3(0.85, 0.92, 1.1) + neon * (ring * 3.2 + 0.015 / (0.10 + abs(away - 3.05) * 2.2));
  oColour = vec4(tone(colour), mirror * mix(0.55, 1.0, table) * (1.0 - ring));
}
