#include "engine/draw/inside/Post.h"

#include <epoxy/gl.h>
#include <gtest/gtest.h>

#include "engine/base/Random.h"
#include "engine/draw/inside/SmoothAndGlow.h"
#include "engine/platform/Window.h"

using namespace engine;

namespace {

std::vector<uint8_t> Pixels(const Target& target) {
  std::vector<uint8_t> pixels(size_t(target.Size().x) * size_t(target.Size().y) * 4);
  target.Begin();
  glReadPixels(0, 0, target.Size().x, target.Size().y, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  return pixels;
}

void PaintBoxes(const Target& target) {
  target.Begin();
  glEnable(GL_SCISSOR_TEST);
  for (int i = 0; i < 200; ++i) {
    glScissor(Random::Range(0, 310), Random::Range(0, 170), Random::Range(1, 60), Random::Range(1, 60));
    glClearColor(Random::Range(0.f, 0.8f), Random::Range(0.f, 0.8f), Random::Range(0.f, 0.8f), i % 5 ? 0.f : 0.5f);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  glDisable(GL_SCISSOR_TEST);
}

TEST(Post, GpuAndCpuDrawTheSamePicture) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  if (!Window::Open("test", 320, 176)) GTEST_SKIP() << "no OpenGL here";
  Random::Seed(1);
  Target picture;
  picture.Make({320, 176}, Target::Colour);
  PaintBoxes(picture);
  Post cpuPost, gpuPost;
  for (const float glow : {0.f, 1.7f}) {
    const auto expected = Pixels(cpuPost.Apply(picture, glow, true)),
               shown = Pixels(gpuPost.Apply(picture, glow, false));
    int different = 0;
    for (size_t y = 0; y < 176; ++y)
      for (size_t x = 4; x < 316; ++x)  // the CPU version leaves the outermost pixels unchanged
        for (size_t i = (y * 320 + x) * 4, k = 0; k < 3; ++k) different += std::abs(expected[i + k] - shown[i + k]) > 2;
    EXPECT_EQ(different, 0) << "with glow " << glow;
  }
}

TEST(Post, TinyWindowsAreDrawnUnchanged) {
  for (const ivec2 size : {ivec2(1, 1), ivec2(320, 7), ivec2(7, 176)}) {
    constexpr size_t padding = 64;  // bytes after the picture, which must stay unchanged
    std::vector<uint8_t> grey(size_t(size.x * size.y * 4) + padding, 100), shown(grey.size(), 0);
    SmoothAndGlow(grey.data(), shown.data(), size.x, size.y, 1.7f);
    std::fill(grey.end() - padding, grey.end(), uint8_t(0));
    EXPECT_EQ(shown, grey) << size.x << " x " << size.y;
  }
}

}  // namespace
