// Car paint at close range. tMain: fixed colour, alpha: fraction of the paint colour. tDetail: gloss, lamps, and with
// PATTERN the fractions of the second and third colour. On glass, its blue channel says how dark the glass is without a
// driver. Instance values: paint colour and headlamps; tail lamps, finish (PaintFinish: 1 satin, 2 matt, 3 metal, 4
// pearl), the other two colours. Wheels have their own transform; their data.z is the height of their centre in
// centimetres. carfar.glsl draws the same cars at a distance, and tools/cars/Thumbnail.cpp draws them in lists: add new
// looks there, too.
#vertex
#ifndef ROOM
uniform sampler2DShadow tShadow;
#endif
out vec3 vFromEye, vNormal, vColour;
out vec4 vLight;  // a: sun
out vec2 vUv;
out float vGloss;
flat out vec3 vPaint;
flat out vec4 vFinish;  // gloss factor, metal, pearl, lamps
#ifdef PATTERN
flat out vec3 vSecond, vThird;
#endif
void main() {
  vec3 p = toWorld(aPosition), n = turn(aNormal.xyz);
  gl_Position = uView * vec4(p, 1);
  vNormal = n, vFromEye = p - uEye.xyz, vUv = plated(aUv);
  vColour = aColour.rgb * aColour.rgb;
  vGloss = aData.x / 255.0;
  vPaint = iValues0.rgb;
  int finish = int(iValues1.y + 0.5);
  vFinish = vec4(finish == 1 ? 0.45 : finish == 2 ? 0.06 : 1.0, finish == 3, finish == 4, aPosition.z > 0.0 ? iValues0.a : iValues1.x);
#ifdef PATTERN
  vSecond = unpacked(iValues1.z), vThird = unpacked(iValues1.w);
#endif
  float open = clamp(0.42 + (aPosition.y + aData.z / 100.0) * 0.62, 0.42, 1.12);
#ifdef ROOM
  float sun = 1.0;
  vec3 about = ambient(n.y) + roomLight(p, n, 6.0) * 0.55;
#else
  float sun = textureLod(tShadow, (uShadow * vec4(p + n * 0.15 + vec3(0, 0.15, 0), 1)).xyz, 0.0);
  // Whiter than on walls, otherwise green cars would be black
  vec3 about = ambient(n.y) + uNightGlow.r * vec3(0.70, 0.62, 0.62);
#endif
  vLight = vec4(about * open + uSunColour.rgb * max(dot(n, uSun.xyz), 0.0) * sun, sun);
}
#fragment
in vec3 vFromEye, vNormal, vColour;
in vec4 vLight;
in vec2 vUv;
in float vGloss;
flat in vec3 vPaint;
flat in vec4 vFinish;
#ifdef PATTERN
flat in vec3 vSecond, vThird;
#endif
out vec4 oColour;
uniform sampler2D tMain, tDetail;
#ifndef ROOM
uniform sampler2D tSky;
#endif
void main() {
  vec4 skin = texture(tMain, vUv), detail = texture(tDetail, vUv);
  vec3 n = normalize(vNormal), view = vFromEye * inversesqrt(dot(vFromEye, vFromEye));
  float grazing = 1.0 - max(-dot(view, n), 0.0), f = grazing * grazing;
  vec3 paint = vPaint;
#ifdef PATTERN
  paint += (vSecond - vPaint) * detail.b + (vThird - vPaint) * detail.a;
#endif
  paint = mix(paint, paint.gbr * 0.9 + 0.10, vFinish.z * f * 0.75);  // pearl changes its hue towards the edges
#ifdef ROOM
  skin.rgb = driverless(skin.rgb, detail.b);
#endif
  vec3 fixedColour = skin.rgb * skin.rgb;
  vec3 colour = vColour * (fixedColour + paint * (skin.a * skin.a * (1.12 - 0.55 * grazing)));
  float gloss = max(detail.r * mix(1.0, vFinish.x, skin.a), vGloss), metal = vFinish.y * skin.a;
  vec3 light = colour * vLight.rgb;

  vec3 mirrored = reflect(view, n);
  float mirror = 0.085 + 0.70 * f * f * grazing;
#ifdef ROOM
  // Only paint reflects the lamps sharply; on glass they would look like spilt milk
  float sharpest = 4.0 - 3.5 * skin.a;
  vec3 around = roomLight(vFromEye + uEye.xyz, mirrored, clamp(log2(160.0 * length(fwidth(mirrored))), sharpest, 5.0)) * 1.3;
  mirror += 0.10;
#else
  // Reflects the sky above, the dark street below it, and the road at the very bottom.
  vec3 sky = texture(tSky, mirrored.xz / (1.0 + max(mirrored.y, 0.0)) * 0.5 + 0.5).rgb;
  sky = sky * sky * 4.0;  // decodes the sky as stored by PaintSky() in tools/sky
  vec3 around = mix(uStreetLight.rgb, sky, clamp(mirrored.y * 3.2 - 0.35, 0.0, 1.0));
  around = mix(uRoadLight.rgb, around, clamp(mirrored.y * 8.0 + 0.8, 0.0, 1.0));
#endif
  around *= mix(vec3(1), paint * 1.25 + 0.08, metal);
  mirror = mix(mirror * gloss, 0.72, metal);
  light = light * (1.0 - mirror) + around * mirror;
  float glint = max(dot(mirrored, uSun.xyz), 0.0);
  for (int i = 0; i < 6; ++i) glint *= glint;
  light += uSunColour.rgb * (glint * vLight.a * gloss * 0.9);

  float lamps = detail.g * vFinish.w;
  light += (fixedColour + 0.02) * lamps;  // a lamp is brighter than its glass
  vec3 shown = tone(light);
  float burns = most(light) * uHaze.w;
  if (burns > 1.0) shown = hued(shown, tone(light / burns));
  oColour = vec4(shown, clamp(lamps * 0.28, 0.0, 1.0));  // alpha: glow
}
