#include "engine/assets/Bundle.h"

#include <gtest/gtest.h>

#include "engine/assets/Content.h"

using namespace engine;

TEST(Bundle, ProvidesItsFilesWhileLoaded) {
  const std::string packed = Bundle::Pack("cars", {{{"Swift", "picture", "pictures/cars/Swift.webp"}, "webp"},
                                                   {{"Swift", "text", "data/Swift.json"}, "{}"}});
  const auto bundle = Bundle::Parse(packed, ContentHash::Of(packed));
  EXPECT_EQ(bundle->Path("Swift", "picture"), "cars/Swift");
  EXPECT_EQ(bundle->Text("Swift"), "{}");
  EXPECT_EQ(bundle->Path("Swift", "sound"), "");
  EXPECT_EQ(Content::Read("pictures/cars/Swift.webp"), "webp");
  bundle->Unload();
  EXPECT_FALSE(Content::Has("pictures/cars/Swift.webp"));
  EXPECT_FALSE(bundle->Contains("Swift"));
}

TEST(Bundle, RejectsDamagedFiles) {
  const std::string packed = Bundle::Pack("cars", {{{"Swift", "text", ""}, "0123456789"}});
  for (size_t length = 0; length < packed.size(); ++length)
    EXPECT_THROW(Bundle::Parse(packed.substr(0, length)), std::runtime_error) << length;
  EXPECT_THROW(Bundle::Parse(packed + " ", ContentHash::Of(packed)), std::runtime_error);
}
