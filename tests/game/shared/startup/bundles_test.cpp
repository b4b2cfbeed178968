#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/File.h"
#include "engine/interface/TextLayout.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/SystemDialog.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/performance/memory/MemoryPressureCoordinator.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Answers.h"
#include "services/Settings.h"
#include "tests/InAnotherRun.h"
#include "tests/StepUntil.h"
#include "tests/engine/platform/LoopbackServer.h"

namespace {

using Answer = LoopbackServer::Answer;

std::string Packed(const std::string& name, const std::string& text) {
  return Bundle::Pack(name, {{{"Text", "text", ""}, text}});
}

// A content server with a mirror, and a game that is about to load its bundles.
class ContentFolder {
 public:
  ContentFolder() {
    for (const char* name : {"harbours", "emotes", "trucks_ondemand"}) files[name] = Packed(name, name);
    Publish();
  }
  void Publish() {
    Json hashes = Json::object();
    for (const auto& [name, data] : files) hashes[name] = ContentHash::Of(data).Text();
    files["manifest"] = Bundle::Pack("manifest", {{{"AssetBundleManifest", "text", ""}, hashes.dump()}});
  }

  std::string Catalogue() {
    const auto entry = [this](const char* name, int priority, bool onDemand) {
      return Json{{"name", name},
                  {"bundleUri", server.Address("/main/" + std::string(name))},
                  {"loadPriority", priority},
                  {"isOnDemand", onDemand}};
    };
    const Json list = {
        {"manifest", server.Address("/main/manifest")},
        {"version", "7"},
        {"mirrorPrimaryBase", server.Address("/main")},
        {"mirrorBase", server.Address("/mirror/")},
        {"bundles", {entry("harbours", 0, false), entry("emotes", 1, false), entry("trucks_ondemand", 1, true)}}};
    return Json{{"AndroidBundles", list}}.dump();
  }

  // Runs the game until the bundles are ready. Dialogs are answered with their first button.
  void Run(const std::string& catalogue, LoadingStage from = LoadingStage::AssetBundleInit) {
    if (program) Destroy(program.Get());
    program = new SceneObject("__app");
    QvGameManager* manager = program->Add<QvGameManager>();
    bundles = program->Add<AssetManager>();
    bundles->onP1BundlesLoaded.Add([this] { events += "1"; });
    bundles->onAssetBundlesLoaded.Add([this] { events += "*"; });
    app.Step();
    manager->allowOfflineMode = true;
    manager->IsOfflineMode = offline;
    manager->RemoteAssetBundles = catalogue;
    manager->SetRemoteConfigInitialized(RemoteConfigStatus::Success);
    manager->SetStage(from);
    Until([] { return AssetManager::AssetBundlesReady(); });
  }
  bool Until(const std::function<bool()>& over) {
    return StepUntil(
        app,
        [&] {
          if (SystemDialog::Current()) {
            ++dialogs;
            SystemDialog::Answer(0);
          }
          return over();
        },
        200);
  }
  std::string Text(const std::string& bundle) { return bundles->LoadTextAsset(bundle, "Text").value_or("-"); }

  TestApp app;
  std::map<std::string, std::string> files;
  std::function<std::optional<Answer>(const std::string& path)> trouble = [](const std::string&) {
    return std::nullopt;
  };
  std::atomic<int> unchanged = 0;  // answers that say only that a file is unchanged
  LoopbackServer server{[this](const std::string& path, const std::string& head) -> Answer {
    if (const auto answer = trouble(path)) return *answer;
    const auto file = files.find(path.substr(path.rfind('/') + 1));
    if (file == files.end()) return {404, "", ""};
    const std::string tag = ContentHash::Of(file->second).Text();
    if (head.find("If-None-Match: " + tag) == std::string::npos) return {200, file->second, "ETag: " + tag + "\r\n"};
    ++unchanged;
    return {304, "", ""};
  }};
  Ref<SceneObject> program;
  Ref<AssetManager> bundles;
  std::string events;
  int dialogs = 0;
  bool offline = false;
};

}  // namespace

TEST(Bundles, AreDownloadedOnceAndThenCached) {
  ContentFolder content;
  content.Run(content.Catalogue());
  EXPECT_EQ(content.events, "1*");
  EXPECT_EQ(content.Text("harbours") + content.Text("emotes"), "harboursemotes");
  EXPECT_EQ(AssetManager::BundleVersion(), "7");
  EXPECT_EQ(content.server.RequestCount("/main/trucks_ondemand"), 0);

  content.Run(content.Catalogue());
  EXPECT_EQ(content.Text("harbours"), "harbours");
  EXPECT_EQ(content.server.RequestCount("/main/harbours"), 1);

  content.trouble = [](const std::string&) { return Answer{503, "", ""}; };
  content.Run(content.Catalogue());  // the server is down, but what was downloaded is still there
  EXPECT_EQ(content.Text("harbours") + content.Text("emotes"), "harboursemotes");
  EXPECT_EQ(content.dialogs, 0);

  Device::version = "2.0";
  content.Run(content.Catalogue());
  EXPECT_EQ(content.Text("harbours"), "-") << "bundles of an older game version must not be used";
  EXPECT_GT(content.dialogs, 0);
}

TEST(Bundles, AnOldBundleStaysIfTheNewOneLacksARequiredAsset) {
  ContentFolder content;
  content.Run(content.Catalogue());
  content.files["harbours"] = Bundle::Pack("harbours", {{{"Other", "text", ""}, "new"}});
  content.Publish();
  Json catalogue = Json::parse(content.Catalogue());
  catalogue["AndroidBundles"]["bundles"][0]["requiredAsset"] = "Text";
  content.Run(catalogue.dump());
  EXPECT_EQ(content.Text("harbours"), "harbours");
}

TEST(Bundles, MissingAssetsFallBackToBuiltInOnes) {
  ContentFolder content;
  content.Run(content.Catalogue());
  AssetManager& bundles = *content.bundles;
  EXPECT_TRUE(bundles.LoadTextAsset("harbours", "CarData", true, "Data/CarData"));
  EXPECT_TRUE(bundles.LoadMaterial("harbours", "car", true, "car"));
  EXPECT_TRUE(bundles.LoadSprite("harbours", "bg0", true, "UI/LoadingScreens/bg0"));
  EXPECT_TRUE(bundles.LoadObjectTemplate("harbours", "popup", true, "ui/popup"));
  EXPECT_FALSE(bundles.LoadMaterial("harbours", "car"));
  EXPECT_FALSE(SystemDialog::Current());
  EXPECT_FALSE(bundles.LoadMaterial("harbours", "gold", true));
  EXPECT_TRUE(SystemDialog::Current()) << "a dialog reports that an asset is missing";
}

TEST(Bundles, CanContainNewerTextsAndLanguages) {
  for (const std::string code : {"EN", "FR"}) {
    ContentFolder content;
    QvPrefs::SetString(LocalizationManager::LANG_PREF_KEY, code);  // as chosen in an earlier run
    Json settings = Json::parse(*Resources::Text("LocalizationSettings"));
    settings["localizedLanguages"].push_back({{"languageCode", "FR"}, {"decimalComma", true}});
    content.files["localization"] = Bundle::Pack(
        "localization", {{{"LocalizationSettings", "text", ""}, settings.dump()},
                         {{"strings-" + code, "text", ""}, R"(<t><string name="txtMusic" text="Tunes"/></t>)"}});
    content.Publish();
    Json catalogue = Json::parse(content.Catalogue());
    catalogue["AndroidBundles"]["bundles"].push_back(
        {{"name", "localization"}, {"bundleUri", content.server.Address("/main/localization")}});
    content.Run(catalogue.dump());
    EXPECT_EQ(SayTagged("txtMusic", ""), "Tunes") << code;
  }
}

TEST(Bundles, TheManifestLoadsWhileTheConsentFormIsOpen) {
  ContentFolder content;
  Answers::Of("consent").delay = 2;
  content.Run(content.Catalogue(), LoadingStage::Ump);
  EXPECT_EQ(content.Text("harbours"), "harbours");
  EXPECT_EQ(content.server.RequestCount("/main/manifest"), 2);
  EXPECT_EQ(content.unchanged, 1) << "the second request only checks for changes";
}

TEST(Bundles, ExperimentsCanReplaceABundle) {
  ContentFolder content;
  const std::string other = content.files["other"] = Packed("harbours", "other");
  Json catalogue = Json::parse(content.Catalogue());
  catalogue["BuildType"] = int(BuildType::TestedSeparate);
  Json& harbours = catalogue["AndroidBundles"]["bundles"][0];
  for (const char* key : {"Look_1", "Look_0"}) {  // the experiment is unknown, so its variant is 0
    harbours["variantURIs"][key] = content.server.Address(key == std::string("Look_0") ? "/main/other" : "/main/none");
    harbours["variantHashes"][key] = ContentHash::Of(other).Text();
  }
  content.Run(catalogue.dump());
  EXPECT_EQ(content.Text("harbours"), "other");
  EXPECT_EQ(content.server.RequestCount("/main/harbours"), 0);
}

TEST(Bundles, ExperimentsCanReplaceASingleAsset) {
  const struct {
    const char *replaces, *by, *text;
  } cases[] = {
      {"Data/Text.txt", "Text", "tested"}, {"Data/Text.txt", "Missing", "harbours"}, {"Other", "Text", "harbours"}};
  for (const auto& c : cases) {
    ContentFolder content;
    const Json tests = {{"activeTests", {{{"assetPathToOverride", c.replaces}, {"overrideAsset", c.by}}}}};
    content.files["databases"] =
        Bundle::Pack("databases", {{{"TestAssets", "text", ""}, tests.dump()}, {{"Text", "text", ""}, "tested"}});
    content.Publish();
    Json catalogue = Json::parse(content.Catalogue());
    catalogue["BuildType"] = int(BuildType::TestedCombined);
    catalogue["AndroidBundles"]["bundles"].push_back(
        {{"name", "databases"}, {"bundleUri", content.server.Address("/main/databases")}});
    content.Run(catalogue.dump());
    EXPECT_EQ(content.Text("harbours"), c.text) << c.replaces << " by " << c.by;
  }
}

TEST(Bundles, TheMirrorIsUsedWhenTheHostFails) {
  const std::pair<const char*, Answer> troubles[] = {
      {"refuses", {503, "", ""}},
      {"sends something else", {200, Packed("harbours", "tampered"), ""}},
      {"goes silent", {.body = std::string(100'000, 'x'), .cutAfter = 1000, .stall = 20}},
      {"hangs up", {.body = std::string(100'000, 'x'), .cutAfter = 1000}}};
  for (const auto& [what, answer] : troubles) {
    ContentFolder content;
    content.trouble = [&](const std::string& path) {
      return path == "/main/harbours" ? std::optional(answer) : std::nullopt;
    };
    content.Run(content.Catalogue());
    EXPECT_EQ(content.Text("harbours"), "harbours") << "the host " << what;
    EXPECT_EQ(content.dialogs, 0) << "the host " << what;
  }
}

TEST(Bundles, ADamagedBundleIsIgnoredAndNeverBlocksTheStart) {
  ContentFolder content;
  content.trouble = [](const std::string& path) {
    return path.ends_with("/harbours") ? std::optional(Answer{200, Packed("harbours", "tampered"), ""}) : std::nullopt;
  };
  content.Run(content.Catalogue());
  EXPECT_TRUE(AssetManager::AssetBundlesReady());
  EXPECT_EQ(content.Text("harbours"), "-");
  for (const std::string catalogue : {"", "no catalogue", "{}"}) {
    ContentFolder other;
    other.Run(catalogue);
    EXPECT_TRUE(AssetManager::AssetBundlesReady()) << catalogue;
    EXPECT_EQ(bool(other.bundles->LoadMissionDataInfo()), !catalogue.empty())
        << "the built-in catalogue replaces an invalid one, but not an empty one: " << catalogue;
  }
}

// What may go wrong on the device or on the way, and how many dialogs the player sees.
TEST(Bundles, LoadCompletelyDespiteErrors) {
  const auto cacheFolder = [] { return Files::DataFolder() / "bundles"; };
  const struct {
    const char* what;
    std::function<void(ContentFolder&)> breaks;
    int dialogs;
  } cases[] = {
      {"lost connection",
       [](ContentFolder& content) {
         content.trouble = [&](const std::string& path) {
           const bool pulled = path.ends_with("/harbours") && content.dialogs == 0;
           return pulled ? std::optional(Answer{.body = std::string(100'000, 'x'), .cutAfter = 1000}) : std::nullopt;
         };
       },
       1},
      {"damaged cache",
       [&](ContentFolder& content) {
         content.Run(content.Catalogue());
         for (const auto& file : std::filesystem::recursive_directory_iterator(cacheFolder()))
           if (file.is_regular_file()) Files::Write(file.path(), "damaged");
       },
       0},
      {"unwritable cache", [&](ContentFolder&) { Files::Write(cacheFolder(), "in the way"); }, 0},
  };
  for (const auto& [what, breaks, dialogs] : cases) {
    ContentFolder content;
    std::filesystem::remove_all(cacheFolder());
    breaks(content);
    content.Run(content.Catalogue());
    EXPECT_EQ(content.Text("harbours") + content.Text("emotes"), "harboursemotes") << what;
    EXPECT_EQ(content.dialogs, dialogs) << what;
  }
}

TEST(Bundles, OnDemandBundlesLoadWhenRequested) {
  ContentFolder content;
  content.Run(content.Catalogue());
  std::string answers;
  const Action<bool> note([&](bool success) { answers += success ? "+" : "-"; });
  const auto ask = [&](const char* name) {
    const size_t before = answers.size();
    content.bundles->TryLoadOnDemandBundle(name, note);
    return content.Until([&] { return answers.size() > before; });
  };
  content.trouble = [](const std::string& path) {
    return path.ends_with("ondemand") ? std::optional(Answer{404, "", ""}) : std::nullopt;
  };
  EXPECT_TRUE(ask("trucks"));
  EXPECT_EQ(answers, "-");
  content.trouble = [](const std::string&) { return std::nullopt; };
  content.bundles->TryLoadOnDemandBundle(" trucks_ondemand ", note);
  EXPECT_TRUE(ask("trucks"));
  EXPECT_EQ(answers, "-++") << "two requests share one download";
  EXPECT_TRUE(content.bundles->HasLoadedBundle("trucks", true));
  EXPECT_TRUE(ask("trucks_p1"));
  EXPECT_EQ(answers, "-++-");

  ASSERT_TRUE(content.bundles->RegisterPressureEvictableOnDemandBundle("trucks"));
  auto lease = content.bundles->AcquireOnDemandBundleLease("trucks");
  EXPECT_EQ(content.bundles->TryEvictOnDemandBundle("trucks", false).Status, OnDemandBundleEvictionStatus::InUse);
  lease.reset();
  MemoryPressureCoordinator::Instance()->SetOptimizationsEnabled(true);
  App::lowMemory.Raise();
  EXPECT_TRUE(content.Until([&] { return !content.bundles->HasLoadedBundle("trucks", true); }));
}

TEST(Bundles, OnDemandBundlesAreAvailableOfflineInTheNextRun) {
  ContentFolder content;
  const auto has = [&] {
    content.Run(content.Catalogue());
    std::optional<bool> loaded;
    content.bundles->TryLoadOnDemandBundle("trucks", [&](bool success) { loaded = success; });
    content.Until([&] { return loaded.has_value(); });
    return loaded == true;
  };
  InAnotherRun([&] { has(); });
  content.offline = true;
  Device::EditProfile().connectivity = Connectivity::None;
  EXPECT_TRUE(has());
}

TEST(Bundles, BuiltInBundlesNeedNoConnection) {
  ContentFolder content;
  content.offline = true;
  Device::EditProfile().connectivity = Connectivity::None;
  content.Run(RemoteAssetBundleHandler::BuiltIn());
  EXPECT_TRUE(content.bundles->HasLoadedBundle("gameboard", true)) << "without it, the best car would be missing";
}

TEST(Bundles, TheStartUpBarCountsAllBuiltInBundles) {
  TestApp app;
  RemoteAssetBundleHandler build;
  build.Parse(RemoteAssetBundleHandler::BuiltIn());
  EXPECT_EQ(std::ranges::count(build.Bundles(), false, &RemoteAssetBundle::isOnDemand), AssetManager::AssetBundleCount)
      << "the loading bar expects this number";
}

TEST(Bundles, OnDemandBundlesLoadOnceThereIsAConnection) {
  ContentFolder content;
  content.offline = true;
  content.Run(content.Catalogue());
  for (const auto& [connection, comes] : {std::pair(Connectivity::None, false), {Connectivity::Wifi, true}}) {
    Device::EditProfile().connectivity = connection;
    std::optional<bool> loaded;
    content.bundles->TryLoadOnDemandBundle("trucks", [&](bool success) { loaded = success; });
    content.Until([&] { return loaded.has_value(); });
    EXPECT_EQ(loaded, comes);
  }
  EXPECT_TRUE(BundleCache::IsCached("trucks_ondemand", ContentHash::Of(content.files["trucks_ondemand"])));
}

TEST(Bundles, ALanguageCanBringItsOwnFont) {
  ContentFolder content;
  content.files["runes"] =
      Bundle::Pack("runes", {{{"Runes", "font", "fonts/Runes.ttf"},
                              ReadFileOrThrow("/usr/share/fonts/truetype/open-sans/OpenSans-Bold.ttf")}});
  Settings::Set("localisation.bundles", content.server.Address("/main"));
  content.Run(content.Catalogue());
  LocalizationManager* manager = LocalizationManager::Instance();
  LocalizedLanguage language = manager->Languages()[1];
  language.assetBundleName = "runes";
  language.fontAssetName = "Runes";
  manager->Run(manager->RequestLanguageBundle(language));
  EXPECT_TRUE(content.Until([&] { return manager->CurrentLanguage().languageCode == language.languageCode; }));
  EXPECT_EQ(TextLayout::language.font, "Runes");
  TextLayout layout;
  layout.Set("Rune", {}, {500, 100});
  EXPECT_GT(layout.Size().x, 10);
}
