#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/base/Format.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Toggle.h"
#include "engine/platform/Device.h"
#include "game/shared/core/text/LanguageSelection.h"
#include "game/shared/core/text/LocalizedLabel.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/core/text/NameFilter.h"
#include "game/shared/save/QvPrefs.h"

namespace {

struct Texts : testing::Test {
  TestApp app;

  static void Choose(const std::string& code) {
    for (const LocalizedLanguage& lang : std::vector(LocalizationManager::Instance()->Languages()))
      if (lang.languageCode == code) LocalizationManager::Instance()->SetLocalizedLanguage(lang);
  }
  static LocalizedText* Make(const std::string& tag, const std::string& words) {
    SceneObject* object = new SceneObject("text", CopyObject(Template::Load("ui/overlay")));
    object->SetActive(false);
    LocalizedText* text = object->Add<LocalizedText>();
    text->localization.txtTag = tag;
    text->SetWords(words);
    object->SetActive(true);
    return text;
  }
};

TEST_F(Texts, ChangeWithTheLanguage) {
  const SceneObject* page = Copy(Template::Load("ui/settings"));
  Text* music = page->Child("Screen/Game/Rows/Music/Name")->Get<Text>();
  Text* title = page->Child("Screen/Title")->Get<Text>();
  app.Step();
  EXPECT_EQ(music->Words(), "Music");
  Choose("DE");
  EXPECT_EQ(music->Words(), "Musik");
  EXPECT_EQ(title->Words(), "EINSTELLUNGEN");
  EXPECT_EQ(QvPrefs::GetString(LocalizationManager::LANG_PREF_KEY), "DE");
  EXPECT_EQ(Format("{0:N0}", 12345), "12.345");
  EXPECT_EQ(LocalizationManager::Instance()->GetTextWithTag("txtMusic", "EN", XMLDatabase::General), "Music");
  EXPECT_EQ(LocalizationManager::Instance()->GetTextWithTag("txtMusic", std::vector{XMLDatabase::Tutorial}), "Musik");
  EXPECT_EQ(LocalizationManager::Instance()->GetTextWithTag("none", std::vector{XMLDatabase::Tutorial}), std::nullopt);
}

TEST_F(Texts, FallBackToTheGeneralTable) {
  LocalizedLanguage lang = LocalizationManager::Instance()->CurrentLanguage();
  using enum XMLDatabase;
  for (const XMLDatabase db : {General, PlayerInfoStatic, Tutorial, Data, Quests, Notes, SpecialEvents})
    lang.fromBundle[db] = fmt::format(
        R"(<texts><string name="which" text="{0}"/><string name="{0}" text="its own"/><other name="no" text="no"/>
           <string name="empty" text="{1}"/></texts>)",
        NameOf(db), db == Quests ? "" : "full");
  LocalizationManager* manager = LocalizationManager::Instance();
  manager->SetLocalizedLanguage(lang);
  const struct {
    const char* tag;
    std::vector<XMLDatabase> tables;
    std::optional<std::string> text;
  } cases[] = {{"which", {SpecialEvents, Notes}, "SpecialEvents"},
               {"which", {}, "General"},
               {"Notes", {PlayerInfoStatic, Notes}, "its own"},
               {"General", {Tutorial}, "its own"},
               {"empty", {Quests, Data}, "full"},
               {"no", {Data}, std::nullopt}};
  for (const auto& c : cases) EXPECT_EQ(manager->GetTextWithTag(c.tag, c.tables), c.text) << c.tag;
}

TEST_F(Texts, ButtonLabelsChangeWithTheLanguage) {
  const SceneObject* page = Copy(Template::Load("ui/settings"));
  const auto tab = [&](const char* name) { return page->Child("Screen/Game/Rows/Graphics/Tabs")->Child(name); };
  Toggle *low = tab("Low")->Get<Toggle>(), *high = tab("High")->Get<Toggle>();
  app.Step();
  high->label = "ULTRA";  // set by code
  tab("Normal")->Get<LocalizedLabel>()->localization.punctuation = "!";
  Choose("DE");
  EXPECT_EQ(low->label, "NIEDRIG");
  EXPECT_EQ(high->label, "ULTRA");
  EXPECT_EQ(tab("Normal")->Get<Toggle>()->label, "NORMAL!");
}

TEST_F(Texts, EachLanguageSelectsItsFont) {
  Choose("HI");
  EXPECT_EQ(TextLayout::language, (LanguageLook{"Devanagari", true}));
  LocalizedLanguage plain = LocalizationManager::Instance()->CurrentLanguage();
  plain.disableBoldText = true;
  plain.fontAsset = "";
  LocalizationManager::Instance()->SetLocalizedLanguage(plain);
  EXPECT_EQ(TextLayout::language, (LanguageLook{"", false}));
}

TEST_F(Texts, TextsSetByCodeAreNotTranslated) {
  LocalizedText *text = Make("txtMusic", "Music"), *without = Make("", "Ben");
  Choose("DE");
  EXPECT_EQ(text->Words(), "Musik");
  EXPECT_EQ(without->Words(), "Ben");
  without->SetTxtTag("txtMusic");
  without->Localize();
  EXPECT_EQ(without->Words(), "Musik");
  text->SetWords("Ava");
  Choose("EN");
  EXPECT_EQ(text->Words(), "Ava");
  text->SetTxtTag("txtSound");
  text->Localize();
  EXPECT_EQ(text->Words(), "Sound");
  text->localization.forceUppercase = true;
  text->SetTxtTag("txtTip3");
  Choose("DE");
  EXPECT_EQ(text->Words(), "IN DER STADT SIND EINIGE ABKÜRZUNGEN VERSTECKT.");
}

TEST_F(Texts, StartsInTheChosenOrTheDevicesLanguage) {
  const struct {
    const char *stored, *code;
  } cases[] = {{"DE", "DE"}, {"EN", "EN"}, {"XX", "EN"}};
  ::setenv("LC_ALL", "de_DE.UTF-8", 1);
  Device::Use("phone");
  EXPECT_EQ(LocalizationManager::Instance()->CurrentLanguage().languageCode, "DE")
      << "the player hasn't chosen a language yet";
  Destroy(LocalizationManager::Instance()->object);
  app.Step();
  for (const auto& c : cases) {
    QvPrefs::SetString(LocalizationManager::LANG_PREF_KEY, c.stored);
    EXPECT_EQ(LocalizationManager::Instance()->CurrentLanguage().languageCode, c.code) << c.stored;
    Destroy(LocalizationManager::Instance()->object);
    app.Step();
  }
}

TEST_F(Texts, TheSettingsHighlightTheChosenLanguage) {
  SceneObject* page = Canvas::Show(Template::Load("ui/settings"));
  app.Step();
  const auto lit = [&] {
    std::string labels;
    for (const LanguageButton* button : page->AllInChildren<LanguageButton>(Inactive::Include))
      if (button->Get<Button>()->chosen) labels += button->Get<Button>()->label;
    return labels;
  };
  EXPECT_EQ(lit(), "English");
  for (const LanguageButton* button : page->AllInChildren<LanguageButton>(Inactive::Include))
    if (button->Get<Button>()->label == "Deutsch") button->Get<Button>()->Press();
  app.Step();
  EXPECT_EQ(LocalizationManager::Instance()->CurrentLanguage().languageCode, "DE");
  EXPECT_EQ(lit(), "Deutsch");
}

TEST(NameFilter, RejectsDisguisedBadWords) {
  TestApp app;
  const Json words = ParseJson(Content::ReadOrThrow("resources/Data/UnwantedNames.json"))["Unwanted"];
  for (const char* language : {"English", "German", "Hindi"}) {
    const std::string word = words[language][0];
    for (const std::string& name : {word, "Mr " + UpperCase(word) + "7", word.substr(0, 1) + "." + word.substr(1),
                                    "A " + word.substr(0, 3) + " " + word.substr(3)})
      EXPECT_FALSE(NameFilter::IsAcceptable(name)) << language;
  }
  for (const char* name : {"Bullshit", "NaziRule", "Nazi4", "Nazi-A", "Fuc Kshitij", "रंडीNazia"})
    EXPECT_FALSE(NameFilter::IsAcceptable(name)) << name;
  for (const char* name : {"Ava", "Sunny Sol", "Jörg 99", "अवा", "Crash It", "Jonas Lutz", "Harshit", "Miss Nazia 7",
                           "Brandi55", "Nazife", "Shital Dikshit", ""})
    EXPECT_TRUE(NameFilter::IsAcceptable(name)) << name;
}

}  // namespace
