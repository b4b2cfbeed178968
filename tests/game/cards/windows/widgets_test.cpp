#include <gtest/gtest.h>

#include "engine/platform/Input.h"
#include "game/cards/season/rewards/BaseRewardPrefab.h"
#include "game/cards/season/rewards/RandomCardIcon.h"
#include "game/cards/store/deals/ShopCardLocked.h"
#include "game/cards/windows/ToasterManager.h"
#include "game/cards/windows/texts/HideableAnimatedText.h"
#include "game/cards/windows/texts/Ticker.h"

namespace {

struct Widgets : testing::Test {
  TestApp app;
  SceneObject* screen = CopyObject(Template::Load("ui/overlay"));
  template <class T>
  T* Make() {
    return (new SceneObject("Widget", screen))->Add<T>();
  }
};

}  // namespace

TEST_F(Widgets, ATickerRestartsItsTimeWithEachMessage) {
  Ticker* ticker = Make<Ticker>();
  ticker->Show("One", 2, true);
  app.Run(1.5f, 0.1f);
  ticker->Show("Two", 2, true);
  app.Run(1.5f, 0.1f);
  EXPECT_TRUE(ticker->object->Active());
  app.Run(1, 0.1f);
  EXPECT_FALSE(ticker->object->Active());
  ticker->Show("Three", 2, true);
  for (const bool shown : {false, true}) screen->SetActive(shown);
  EXPECT_FALSE(ticker->object->Active()) << "old news when the menu is shown again";
}

TEST_F(Widgets, TextsAlsoShowAndHideWhileTheScreenIsClosed) {
  HideableAnimatedText* text = Make<HideableAnimatedText>();
  text->canvasGroup = (new SceneObject("Group", text->object))->Add<Group>();
  text->HideText();
  app.Run(0.3f, 0.05f);
  EXPECT_EQ(text->canvasGroup->alpha, 0);
  EXPECT_FALSE(text->IsActive());
  text->ShowText();
  app.Run(0.3f, 0.05f);
  EXPECT_EQ(text->canvasGroup->alpha, 1);
  screen->SetActive(false);
  text->HideText();
  EXPECT_EQ(text->canvasGroup->alpha, 0) << "on a closed screen it changes at once";
  text->ShowText();
  EXPECT_EQ(text->canvasGroup->alpha, 1);
}

TEST_F(Widgets, RandomCardsShowTheBackOfTheirRarity) {
  RandomCardIcon* icon = Make<RandomCardIcon>();
  Ref<SceneObject>* const backs[] = {&icon->commonCard, &icon->rareCard, &icon->epicCard, &icon->legendaryCard};
  for (Ref<SceneObject>* back : backs) *back = new SceneObject("Back", icon->object);
  const std::pair<const char*, int> names[] = {{"Common", 0}, {"legendary", 3}, {"EPIC", 2}, {"Mythic", -1}};
  for (const auto& [name, shown] : names) {
    icon->SetCardRarity(name);
    for (int i = 0; i < 4; ++i) EXPECT_EQ((*backs[i])->ActiveSelf(), i == shown) << name;
    EXPECT_TRUE(icon->IsSet());
  }
}

TEST_F(Widgets, RewardsShowTheirPicture) {
  auto* tile = CopyObject(Template::Load("ui/cards/check_in_day"), screen)->Get<BaseRewardPrefab>();
  const SceneObject* pictures = tile->goldImage->object->Parent();
  const std::pair<const char*, const char*> cases[] = {{"Coins", "Gold"}, {"Gems", "Gems"}, {"EventTicket", "Ticket"}};
  for (const auto& [reward, picture] : cases) {
    tile->SetRewardDisplay(reward, 5, "", 0, false, false, 0, false);
    std::string shown;
    for (const SceneObject* each : pictures->Children())
      if (each->ActiveSelf()) shown += each->name;
    EXPECT_EQ(shown, picture) << reward;
  }
}

TEST_F(Widgets, TheListAroundAnArenaDoesNotCutOffItsBubble) {
  const Mask* list = Make<Mask>();
  const SceneObject* bubble = CopyObject(Template::Load("ui/cards/mini_arena_window"), list->object);
  app.Step();
  vec3 corners[4];
  Rect::Of(bubble)->Corners(corners);
  for (const vec3 corner : corners) EXPECT_FALSE(Mask::Hide(*bubble, vec2(corner)));
}

TEST_F(Widgets, TheBubbleOfAnArenaClosesWithItsListAndWhenThePlayerMovesOn) {
  SceneObject* list = Make<Mask>()->object;
  const std::function<void()> ways[] = {[] { Input::AddScroll(1); }, [] { Input::SetKey("Pad RB", true); },
                                        [] { Input::SetKey("Pad Back", true); },
                                        [] { Input::SetKey("Pad Stick Down", true); }, [&] { list->SetActive(false); }};
  for (const auto& leave : ways) {
    const Ref<SceneObject> bubble = CopyObject(Template::Load("ui/cards/mini_arena_window"), list);
    app.Step();
    leave();
    app.Step();
    EXPECT_FALSE(bubble);
  }
}

TEST_F(Widgets, ALockedSlotNamesTheArenaThatUnlocksIt) {
  auto* toaster = CopyObject(Template::Load("ui/toaster"), screen)->Get<ToasterManager>();
  ToasterManager::OfMenu = toaster;
  auto* place = CopyObject(Template::Load("ui/cards/shop_locked"), screen)->Get<ShopCardLocked>();
  const SceneObject* toast = toaster->toasterPrefab->object;
  for (const int arena : {-1, 0, 4}) {
    place->Init(arena);
    place->OnShopCardClick();
    app.Run(0.1f);
    EXPECT_EQ(toast->Active(), arena == 4) << arena;
  }
  EXPECT_EQ(toaster->toasterPrefab->infoText->Words(), "This slot unlocks at Arena 4!");
  EXPECT_TRUE(place->object->GetInChildren<Button>()->Reachable()) << "its words don't cover the button";
}
