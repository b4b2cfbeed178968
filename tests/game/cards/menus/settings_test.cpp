#include "services/Settings.h"

#include "engine/interface/Canvas.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/account/AccountScreens.h"
#include "game/cards/menus/settings/DropDownPanel.h"
#include "game/cards/menus/settings/PlayerProfileForm.h"
#include "game/cards/menus/settings/RegionSelectController.h"
#include "game/cards/menus/settings/SettingsWindow2.h"
#include "game/cards/menus/settings/UpdateNotes.h"
#include "game/cards/online/CloudRegion.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/matches/Arena.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/audio/AudioManager.h"
#include "tests/game/cards/CardFixture.h"

using StandardModules::DeviceInfo::NetworkInfo;

namespace {

struct CardSettings : CardFixture {
  UserData& Player() { return *UserData::Instance; }
  void GoOnline() {
    Device::EditProfile().connectivity = Connectivity::Wifi;
    Device::Changed();
    ASSERT_TRUE(StepUntil(app, [] {
      services::WebCheck::NetVerified();  // an earlier check that started offline may still report an error
      return NetworkInfo::Instance()->InternetReachable();
    }));
  }
  template <class T>
  T& Open(const char* screen) {
    T* component = Canvas::Show(Template::Load(screen))->GetInChildren<T>(Inactive::Include);
    app.Run(0.5f);
    return *component;
  }
  static bool Shown(const Ref<SceneObject>& part) { return part->Active(); }
  static bool Has(const Ref<Text>& text, const char* words) { return text->Words().find(words) != std::string::npos; }
};

}  // namespace

TEST_F(CardSettings, TheFirstNameIsRequiredExceptOffline) {
  auto& form = Open<PlayerProfileForm>("ui/cards/player_profile_form");
  EXPECT_FALSE(form.CanNativeClose());
  EXPECT_FALSE(Shown(form.closeButton) || Shown(form.audioSettings) || Shown(form.premiumConfirmButton->object));

  const std::string suggested = form.setUsernameInputField->Words();
  EXPECT_TRUE(!suggested.empty() && !suggested.starts_with("Guest")) << suggested;

  form.setUsernameInputField->SetWords("Ma.ri\xC3\xA9sol#");
  form.ContinueProfileCreation(false);
  EXPECT_EQ(form.setUsernameInputField->Words(), "Marisol");
  EXPECT_TRUE(Has(form.nameInstructionsPrompt, "You need internet to choose a name!"));
  EXPECT_TRUE(form.CanNativeClose() && Shown(form.closeButton));

  GoOnline();
  form.ContinueProfileCreation(false);
  app.Run(0.5f);
  EXPECT_EQ(Player().Nickname(), "Marisol");
  EXPECT_TRUE(Player().FirebaseIDExists());
  EXPECT_EQ(FindAll<PlayerProfileForm>().size(), 0u);
}

TEST_F(CardSettings, ChangingTheNameIsCheckedAndCostsGems) {
  GoOnline();
  Player().SetNickname("Marisol");
  Player().userDataInfo.firebaseUniqueId = "Marisol";
  Player().SetTut3Complete(TutorialProgress::finished);
  auto& form = Open<PlayerProfileForm>("ui/cards/player_profile_form");
  EXPECT_TRUE(form.CanNativeClose() && Shown(form.closeButton) && Shown(form.premiumConfirmButton->object));

  const struct {
    const char *name, *issue;
    int gems;
  } cases[] = {{"", "Please enter a name!", 50},         {"Fifteen letters", "14 characters at most!", 50},
               {"Sh1t", "This name can't be used!", 50}, {"Sunny Sol", "Not enough gems", 49},
               {"Marisol", "already your name", 50},     {"Fourteen chars", "", 50}};
  for (const auto& one : cases) {
    services::WebCheck::NetVerified();
    Player().SetPremiumCurrency(one.gems);
    const std::string issue = form.NameIssue(one.name, true);
    EXPECT_EQ(issue.empty(), !*one.issue) << one.name << issue;
    EXPECT_NE(issue.find(one.issue), std::string::npos) << one.name << issue;
  }
  form.setUsernameInputField->SetWords("S\xC3\xBCnny Sol");
  form.ContinueProfileCreation(true);
  EXPECT_EQ(Player().PremiumCurrency(), 50) << "the cleaned-up name is shown before the player pays";

  services::Settings::Set("social.database", "names-of-a-test");
  services::Answers::Of("database").failure = "somebody else has it";
  form.setUsernameInputField->SetWords("Ava");
  form.premiumConfirmButton->Press();
  ASSERT_TRUE(StepUntil(app, [&] { return Has(form.nameInstructionsPrompt, "This name is taken!"); }));
  services::Answers::Of("database") = {};
  form.setUsernameInputField->onChanged("S");
  EXPECT_TRUE(Has(form.nameInstructionsPrompt, "Type")) << "the next name isn't refused yet";
  form.setUsernameInputField->SetWords("Sunny Sol");
  form.premiumConfirmButton->Press();
  EXPECT_TRUE(StepUntil(app, [&] { return Player().Nickname() == "Sunny Sol"; })) << "another name is accepted";
  EXPECT_EQ(Player().PremiumCurrency(), 0);
  EXPECT_TRUE(Player().userDataInfo.paidForNameChange);

  app.Run(0.5f);
  Player().SetPremiumCurrency(50);
  auto& closed = Open<PlayerProfileForm>("ui/cards/player_profile_form");
  closed.setUsernameInputField->SetWords("Ava");
  closed.premiumConfirmButton->Press();
  closed.FinishClose();
  // The server does this when the player claims another name.
  SocialService::Data().Delete(SocialController::PathOfName("Sunny Sol"));
  for (const char* name : {"Ava", "Sunny Sol"}) {
    const Task<Json> owner = SocialService::Data().Read(SocialController::PathOfName(name));
    ASSERT_TRUE(StepUntil(app, [&] { return owner.Done(); }));
    EXPECT_EQ(owner.Value(), Player().PhotonUserID()) << "who closes the form takes the old name back: " << name;
    app.Step();  // so that the form's request is answered, too
  }
  EXPECT_EQ(Player().PremiumCurrency(), 50);
}

TEST_F(CardSettings, MusicAndEffectsAreMutedSeparately) {
  const AudioManager* audio = CopyObject(Template::Load("audio_manager"))->Get<AudioManager>();
  auto& form = Open<PlayerProfileForm>("ui/cards/player_profile_form");
  form.musicToggle->Press();
  EXPECT_TRUE(audio->MuteMusic() && !audio->MuteSFX());
  form.sfxToggle->Press();
  form.musicToggle->Press();
  EXPECT_TRUE(!audio->MuteMusic() && audio->MuteSFX());
}

TEST_F(CardSettings, ThePowerSavingSettingIsRemembered) {
  for (const bool saves : {!UserData::PowerSaveEnabled(), UserData::PowerSaveEnabled()}) {
    auto& form = Open<PlayerProfileForm>("ui/cards/player_profile_form");
    form.powerToggle->Press();
    form.FinishClose();
    EXPECT_EQ(UserData::PowerSaveEnabled(), saves);
    auto& again = Open<PlayerProfileForm>("ui/cards/player_profile_form");
    EXPECT_EQ(again.powerToggle->On(), saves);
    again.FinishClose();
  }
}

TEST_F(CardSettings, SupportReceivesTheCardGamesFiles) {
  Player().SetFreemiumCurrency(4711);
  Store();
  const auto [status, path] = SaveGrabber::GenerateTempExport();
  ASSERT_EQ(status, SaveGrabber::SaveStatus::SUCCESS) << path;
  std::string text = Files::Read(path).value();
  const int key = services::Settings::Get("save.exportXor", 0);
  for (char& c : text) c = char(c ^ key);
  EXPECT_NE(text.find("$smsv$"), std::string::npos);
  EXPECT_NE(text.find("$smplrs$"), std::string::npos);
  EXPECT_EQ(SettingsWindow2::MyEscapeURL("a b+c"), "a%20b%2Bc");
}

TEST_F(CardSettings, TheGearOpensTheSettingsIfThereAreNoUpdateNotes) {
  Arena* arenas = (new SceneObject("Arenas"))->Add<Arena>();
  const auto gear = [&](bool notes) -> DropDownPanel& {
    arenas->showUpdateNotes = notes;
    return Open<DropDownPanel>("ui/cards/top_bar");
  };
  DropDownPanel& list = gear(true);
  list.panelOptions.front()->Notify(true);
  EXPECT_TRUE(list.Notify());
  list.OpenPanel();
  EXPECT_TRUE(list.dropDownPanel->object->Active());

  DropDownPanel& plain = gear(false);
  plain.panelOptions.front()->Notify(true);
  EXPECT_FALSE(plain.Notify());
  int opened = 0;
  plain.settingsButton->onClick.Add([&] { ++opened; });
  plain.OpenPanel();
  EXPECT_EQ(opened, 1);
  EXPECT_FALSE(plain.dropDownPanel->object->Active());
}

TEST_F(CardSettings, UpdateNotesShowTheLastThreeVersions) {
  auto& window = Open<UpdateNotesController>("ui/cards/update_notes");
  const auto shown = [&] { return window.updateNotesContainer->AllInChildren<UpdateNotePrefab>(); };
  EXPECT_EQ(shown().size(), std::min<size_t>(window.updateNotes.size(), 3)) << "the notes in content";
  for (const UpdateNotePrefab* old : shown()) Discard(old->object);
  UpdateNote note;
  note.updateNoteSections.resize(3);
  note.updateNoteSections[1].hideDivider = true;
  window.updateNotes.assign(5, note);
  window.PopulateUpdateNotes();
  ASSERT_EQ(shown().size(), 3u);
  EXPECT_EQ(shown().front()->sectionsContainer->Children().size(), 4u);  // three sections, one line between them

  EXPECT_EQ(UpdateNoteDB().GetUpdateNotes().front().UpdateNoteTitle(), "Nothing yet!");
}

TEST_F(CardSettings, OnlyOwnProgressMayOverrideTheCloudSave) {
  auto& screen = Open<AccountWarningScreen>("ui/cards/account_warning");
  const struct {
    int arena;
    const char *known, *signsIn;
    bool choice;
  } cases[] = {{0, "", "a", false}, {3, "", "a", true}, {3, "a", "a", true}, {3, "a", "b", false}};
  for (const auto& one : cases) {
    Player().SetArena(one.arena);
    UserData::SetUserUID(one.known);
    screen.CheckExistingUID(one.signsIn);
    screen.CheckOptions();
    EXPECT_EQ(Shown(screen.overrideRemoteSaveButton), one.choice) << one.arena << one.known << one.signsIn;
  }
  EXPECT_TRUE(PreloadSignIn::ShouldShowPreloadWarning());
  EXPECT_FALSE(PreloadSignIn::ShouldShowPreloadWarning());
}

TEST_F(CardSettings, OnlyADifferentRegionCanBeConfirmed) {
  Player().userDataInfo.regionPref = "us";
  Player().userDataInfo.firebaseUniqueId = "Marisol";
  Player().SetTut3Complete(TutorialProgress::finished);
  auto& regions = Open<RegionSelectController>("ui/cards/player_profile_form");
  const auto inUse = [&](const char* code) {
    for (const auto& row : regions.activeScripts)
      if (row->regionCode == code) return row->inUseMark->ActiveSelf();
    return false;
  };
  EXPECT_FALSE(regions.useButton->interactable);
  regions.UpdateSections("eu");
  EXPECT_TRUE(regions.useButton->interactable);
  EXPECT_TRUE(inUse("us") && !inUse("eu")) << "selecting a region doesn't change it yet";
  regions.UpdateSections("us");
  EXPECT_FALSE(regions.useButton->interactable);
  Control::SetFocus(regions.activeScripts.back()->selectButton.Get());
  Control::Focused()->Submit();
  EXPECT_EQ(Control::Focused(), regions.useButton.Get()) << "the selected region has no button";
  for (const auto& row : regions.activeScripts)
    EXPECT_NE(row->regionName->Words(), CloudRegion::GetNameForRegionCode(""))
        << "CloudRegion.cpp has no name for " << row->regionCode;
}
