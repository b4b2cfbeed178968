// The sea: two drifting noises bend the mirrored sky; foam along the beach.
#vertex
out vec3 vFromEye;
void main() { vFromEye = toWorld(aPosition) - uEye.xyz; gl_Position = uView * vec4(vFromEye + uEye.xyz, 1); }
#fragment
in vec3 vFromEye;
out vec4 oColour;
uniform sampler2D tNoise;
#ifndef ROOM
uniform sampler2D tSky;
#endif
void main() {
  float distance_ = length(vFromEye);
  vec3 view = vFromEye / distance_;
  vec2 x = (vFromEye + uEye.xyz).xz;
  float drift = uTime.x * 0.6;
  vec2 a = texture(tNoise, (x + drift) / 47.0).rg - 0.5, b = texture(tNoise, (x.yx - drift) / 19.0 + 0.3).rg - 0.5;
  float rough = 0.30 * clamp(1.0 - distance_ / 1400.0, 0.10, 1.0);
  vec3 n = normalize(vec3((a.x + b.y) * rough, 1.0, (a.y + b.x) * rough)), mirrored = reflect(view, n);
  mirrored.y = abs(mirrored.y);
  vec3 sky = texture(tSky, mirrored.xz / (1.0 + mirrored.y) * 0.5 + 0.5).rgb;
  sky = sky * sky * 4.0;
  float grazing = 1.0 - max(dot(-view, n), 0.0);
  grazing *= grazing;
  float depth = clamp((x.y - 1086.0 - 9.0 * sin(x.x * 0.011) - 5.0 * sin(x.x * 0.031 + 1.0)) / 60.0, 0.0, 1.0);
  vec3 own = mix(vec3(0.16, 0.62, 0.58), vec3(0.03, 0.25, 0.34), depth) * (uAmbientUp.rgb + uSunColour.rgb * 0.30);
  vec3 light = mix(own, sky, 0.04 + 0.75 * grazing * grazing);
  float glint = max(dot(mirrored, uSun.xyz), 0.0);
  for (int i = 0; i < 6; ++i) glint *= glint;
  light += uSunColour.rgb * glint * 0.9;
  float foam = smoothstep(0.05, 0.0, abs(depth - 0.03 - 0.03 * a.x)) * step(0.001, depth);
  light = mix(light, (uAmbientUp.rgb + uSunColour.rgb * 0.5) * 0.9, foam * 0.7);
  oColour = vec4(tone(hazed(light, vFromEye)), 0);
}
