#include "engine/draw/inside/Post.h"

#include <epoxy/gl.h>

#include "engine/draw/inside/FrameBlock.h"
#include "engine/draw/inside/Shader.h"
#include "engine/draw/inside/SmoothAndGlow.h"

namespace engine {
namespace {

void Fill(const Target& target) {  // with the output of the current shader
  target.Begin();
  BindEmptyVertexArray();
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

}  // namespace

const Target& Post::Apply(const Target& picture, float glow, bool onCpu) {
  finished.Make(picture.Size(), Target::Colour);
  onCpu ? ApplyOnCpu(picture, glow) : ApplyOnGpu(picture, glow);
  return finished;
}

void Post::ApplyOnCpu(const Target& picture, float glow) {
  const ivec2 size = picture.Size();
  constexpr size_t spare = 64;  // bytes after the last pixel, see SmoothAndGlow()
  original.resize(size_t(size.x) * size_t(size.y) * 4 + spare);
  smoothed.resize(original.size());
  picture.Begin();
  glReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, original.data());
  SmoothAndGlow(original.data(), smoothed.data(), size.x, size.y, glow);
  BindTarget(TextureUnit::Main, finished);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, smoothed.data());
}

void Post::ApplyOnGpu(const Target& picture, float glow) {
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_BLEND);
  if (glow > 0) {
    const ivec2 blocks = glm::max(picture.Size() / glowBlock, ivec2(1));
    for (Target* target : {&nearBlur, &wideBlur, &scratch}) target->Make(blocks, Target::Light);
    BindTarget(TextureUnit::Main, picture);
    Shader::Named("bright").Use();
    Fill(wideBlur);  // not blurred yet
    const Shader& blur = Shader::Named("blur");
    blur.Use();
    blur.Set("uShares", vec4(glowWeights[0], glowWeights[1], glowWeights[2], glowWeights[3]));
    const auto spread = [&](const Target& from, const Target& to, float step) {
      for (const bool upwards : {false, true}) {
        BindTarget(TextureUnit::Main, upwards ? scratch : from);
        blur.Set("uStep", (upwards ? vec2(0, step) : vec2(step, 0)) / vec2(blocks));
        Fill(upwards ? to : scratch);
      }
    };
    spread(wideBlur, nearBlur, nearGlowStep);
    spread(nearBlur, wideBlur, wideGlowStep);
  }
  const Shader& smooth = Shader::Named("smooth", glow > 0 ? "GLOW" : "");
  smooth.Use();
  smooth.Set("uGlow", vec2(nearGlow, wideGlow) * glow);
  BindTarget(TextureUnit::Main, picture);
  BindTarget(TextureUnit::Detail, nearBlur);
  BindTarget(TextureUnit::Sky, wideBlur);
  Fill(finished);
}

}  // namespace engine
