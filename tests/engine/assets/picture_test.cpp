// Picture files: what they keep, and what happens if they are damaged.
#include "engine/assets/Picture.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

Picture TestPattern() {
  Picture picture(37, 21);
  for (size_t i = 0; i < picture.pixels.size(); ++i) picture.pixels[i] = uint8_t(i * i / 7);
  // These pixels are transparent, but filtering mixes their colour into their neighbours'.
  for (int x = 0; x < picture.width; ++x) picture.At(x, 3)[3] = 0;
  return picture;
}

TEST(PictureFile, KeepsEveryPixelAndReadsSizesWithoutDecoding) {
  const Picture picture = TestPattern();
  for (const std::string& file : {picture.Webp(), picture.Png()}) {
    EXPECT_EQ(Picture::Parse(file).pixels, picture.pixels);
    const Picture size = Picture::ParseSize(file);
    EXPECT_EQ(size.width, 37);
    EXPECT_EQ(size.height, 21);
    EXPECT_TRUE(size.pixels.empty());
  }
}

TEST(PictureFile, RejectsDamagedFiles) {
  const std::string webp = TestPattern().Webp(), png = TestPattern().Png();
  for (const std::string& file : {webp.substr(0, webp.size() / 2), png.substr(0, png.size() / 2), std::string("none")})
    EXPECT_THROW(Picture::Parse(file), std::runtime_error);
  EXPECT_THROW(Picture::ParseSize("none"), std::runtime_error);
}

}  // namespace
