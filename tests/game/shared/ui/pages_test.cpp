#include "engine/platform/Device.h"
#include "engine/platform/OpenAddress.h"
#include "game/Game.h"  // first: opens the namespaces
#include "game/shared/core/text/HindiCorrector.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/QvWeb.h"
#include "game/shared/ui/FontConsistenator.h"
#include "tests/engine/interface/Interface.h"

namespace {

TEST(WebPages, UseHttpsAndHideTheAdBanner) {
  TestApp app;
  GameAdManager* ads = GameAdManager::Instance();
  ads->HideBanner(false);
  std::string started;
  QvWeb::Page().OnWebViewStarted.Add([&](WebView&, const std::string& address) { started = address; });
  QvWeb::NavigateTo("http://rovanta.test/?next=http://b.test");
  EXPECT_EQ(LastOpened().back(), "https://rovanta.test/?next=https://b.test");
  EXPECT_EQ(started, "") << "the event is raised in a later frame";
  app.Step();
  EXPECT_EQ(started, LastOpened().back());
  EXPECT_FALSE(ads->bannerShouldBeVisible);
  App::SetFocused(false);
  App::SetFocused(true);
  EXPECT_TRUE(ads->bannerShouldBeVisible) << "the banner returns with the player";
  ads->HideBanner(true);
  QvWeb::NavigateTo("https://rovanta.test");
  QvWeb::Page().ClosePressed();
  EXPECT_FALSE(ads->bannerShouldBeVisible) << "a banner that was hidden before stays hidden";

  App::SetPaused(true);
  QvWeb::NavigateTo("https://elsewhere.test");
  App::SetPaused(false);
  EXPECT_EQ(LastOpened().back(), "https://rovanta.test");
  // The game has frozen on this device before, so pages open outside of it
  QvPrefs::SetInt("ANRCount-" + Device::version, 1, true);
  QvWeb::NavigateTo("http://elsewhere.test");
  EXPECT_EQ(LastOpened().back(), "http://elsewhere.test");
}

TEST(WebPages, EmbeddedPagesFollowTheirRectangle) {
  TestApp app;
  SceneObject* canvas = Interface::Make(R"({"with": {"Canvas": {}}})");
  QvWebEmbeddable* page =
      Interface::Make(R"({"size": [960, 540], "with": {"QvWebEmbeddable": {}}})", canvas)->Get<QvWebEmbeddable>();
  page->NavigateTo("https://rovanta.test");
  EXPECT_EQ(page->View()->Margins(), glm::ivec4(320, 180, 320, 180));
  page->transform->SetPosition({0, 150, 0});
  static_cast<Rect*>(page->transform)->SetSize({960, 300});
  app.Run(0.1f);
  EXPECT_EQ(page->View()->Margins(), glm::ivec4(320, 160, 320, 360));
}

TEST(TextKinds, TakeTheirStyleFromTheTable) {
  TestApp app;
  FontConsistenator table;
  table.fallbackStyle = "T2";
  table.styles = {{.name = "A", .style = "D3", .overrideFontSize = true, .fontSize = 36.5f},
                  {.name = "A", .style = "D4"},
                  {.name = "B", .overrideAutoSizeRange = true, .minFontSize = 19.5f, .maxFontSize = 40}};
  const struct {
    const char* name;
    bool rich;
    std::string style;
    float size, smallest;
  } cases[] = {
      {"A", false, "D3", 36, 0}, {"A", true, "D3", 36.5f, 0}, {"B", false, "T2", 40, 20}, {"a", true, "T2", 30, 10}};
  SceneObject* object = Interface::Make(R"({"with": {"Text": {}}})", Interface::Make(R"({"with": {"Canvas": {}}})"));
  for (const auto& one : cases) {
    Text& text = *object->Get<Text>();
    text.rich = one.rich;
    text.fontSize = 30;
    text.smallest = 10;
    table.Apply(text, one.name);
    EXPECT_EQ(text.style, one.style) << one.name;
    EXPECT_EQ(text.fontSize, one.size) << one.name;
    EXPECT_EQ(text.smallest, one.smallest) << one.name;
  }
  for (const std::string& name : FontConsistenator::Instance().GetStyleNames())
    EXPECT_TRUE(Theme::Get().styles.count(FontConsistenator::Instance().GetStyle(name)->style)) << name;
}

TEST(Hindi, IsConvertedToTheGlyphOrderOfItsFont) {
  const std::pair<const char*, const char*> cases[] = {
      {"ट्ट", "\uF5A2\uF61F"},       {"क्र", "\uF3D1"},       {"रे", "\u0930\uF008"},       {"नि", "\u093F\u0928"},
      {"a  नि", "a  \u093F\u0928"}, {"\u093Fन", "\u093Fन"}, {"Rovanta  2", "Rovanta  2"}};
  for (const auto& [text, expected] : cases) EXPECT_EQ(HindiCorrector::Correct(text), expected) << text;
}

}  // namespace
