#include <gtest/gtest.h>

#include "engine/interface/Canvas.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/screens/map/MissionInfoPanel.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "tests/game/driving/missions/Catalogue.h"

TEST(Words, TextsFitInEveryLanguage) {
  TestApp app;
  const auto fits = [](Text& text, const std::string& words) {
    text.Text::SetWords(words);
    const vec2 room = text.GetRect().Extent() + 1.f, wanted = text.Preferred();
    EXPECT_TRUE(wanted.x <= room.x && (!text.wrap || wanted.y <= room.y)) << text.object->Path() << ": " << words;
  };
  for (const LocalizedLanguage& language : std::vector(LocalizationManager::Instance()->Languages())) {
    LocalizationManager::Instance()->SetLocalizedLanguage(language);
    for (const char* screen : {"ui/settings", "ui/pause_menu", "ui/car_shop", "Prefabs/PanelAppRating"}) {
      SceneObject* shown = Canvas::Show(Template::Load(screen));
      for (SceneObject* area : shown->Children()) area->SetActive(true);  // hidden ones are not laid out
      app.Step();
      for (Text* text : shown->AllInChildren<Text>(Inactive::Include)) fits(*text, text->Words());
      if (const auto* panel = shown->GetInChildren<CarInfoPanel>(Inactive::Include))
        for (const CarDataInfo& car : CarDataManager::Instance()->staticData->CarsData)
          fits(*panel->carDescriptionText,
               LocalizationManager::Translate("car" + car.PrefabName, "", XMLDatabase::Data));
      if (const auto* paint = shown->GetInChildren<SkinSelectLayout>(Inactive::Include))
        for (const auto& car : Skins::SkinDb::Instance()->carSkins)
          for (const Skins::SkinInfo& skin : car.skins)
            fits(*paint->skinTitleText, LocalizationManager::Translate(skin.name, "", XMLDatabase::Data));
      Destroy(shown);
    }
  }
}

// "#Time" in a description is a placeholder for a condition of the mission. If there is no such condition, or the word
// is misspelt, it stays in the text.
TEST(Words, MissionDescriptionsHaveNoUnfilledPlaceholders) {
  TestApp app;
  const std::vector<LocalizedLanguage> languages = LocalizationManager::Instance()->Languages();
  ASSERT_FALSE(languages.empty());
  for (const LocalizedLanguage& language : languages) {
    LocalizationManager::Instance()->SetLocalizedLanguage(language);
    for (int zone = -1; zone < MissionDataManager::MaxZoneCount; ++zone)
      for (const auto& mission : MissionsOf(zone)) {
        const std::string words = MissionInfoPanel::GetFormattedDescription(*mission);
        EXPECT_EQ(words.find('#'), std::string::npos) << words;
      }
  }
}
