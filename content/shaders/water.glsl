// The sea: two drifting noise textures distort the reflected sky, with foam along the beach.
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
  vec2 drift = uTime.x / 3600.0 * vec2(46.0, 114.0);  // whole patterns in an hour, when the time restarts
  vec2 a = texture(tNoise, x / 47.0 + drift.x).rg - 0.5, b = texture(tNoise, x.yx / 19.0 - drift.y + 0.3).rg - 0.5;
  float rough = 0.30 * clamp(1.0 - distance_ / 1400.0, 0.10, 1.0);
  vec3 n = vec3((a.x + b.y) * rough, 1.0, (a.y + b.x) * rough), mirrored = reflect(view, n);
  mirrored.y = abs(mirrored.y) + 0.3;  // visible waves tilt towards the camera, and reflect a higher part of the sky
  vec3 sky = texture(tSky, mirrored.xz / (1.0 + mirrored.y) * 0.5 + 0.5).rgb;
  sky = sky * sky * 4.0;  // decodes the sky as stored by PaintSky() in tools/sky
  float grazing = 1.0 - max(dot(-view, n), 0.0);
  grazing *= grazing;
  // The shoreline, with the same curve as the sand in tools/city/landscape/Beach.cpp, but with parabolas instead of
  // sines.
  vec2 bend = fract(x.x * vec2(0.0017507, 0.0049338) + vec2(0.0, 0.159155)) * 2.0 - 1.0;
  float depth = clamp((x.y - 1086.0 - dot(bend * (abs(bend) - 1.0), vec2(36.0, 20.0))) / 60.0, 0.0, 1.0);
  vec3 own = mix(vec3(0.10, 0.62, 0.60), vec3(0.02, 0.23, 0.40), depth) * (uAmbientUp.rgb + uSunColour.rgb * 0.30);
  vec3 light = mix(own, sky, 0.04 + 0.40 * grazing * grazing);
  float foam = (1.0 - smoothstep(0.0, 0.05, abs(depth - 0.03 - 0.03 * a.x))) * step(0.001, depth);
  light = mix(light, (uAmbientUp.rgb + uSunColour.rgb * 0.5) * 0.9, foam * 0.7);
  oColour = vec4(tone(hazed(light, vFromEye)), 0);
}
