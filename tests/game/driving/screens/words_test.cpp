#include <gtest/gtest.h>

#include "engine/interface/Canvas.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/core/text/LocalizationManager.h"

TEST(Words, FitTheirPlacesInEveryLanguage) {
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
