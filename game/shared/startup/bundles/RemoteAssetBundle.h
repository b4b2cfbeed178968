#pragma once
#include "engine/assets/Bundle.h"
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// Catalogues hold its number, so a new one comes last.
enum class BuildType { Normal, TestedSeparate, TestedCombined };

// In small letters each is the name of its bundle in content/bundles/bundles.json, which has only some of them so far.
enum class BundleType {
  BattlePass,
  PointEvent,
  Fonts,
  Emotes,
  Avatars,
  SpecialEvent,
  Tutorial,
  Data,
  SaleBanners,
  CassetteData,
  Databases,
  GameBoard,
  Popups,
  Localization,
  LanguageEnglish,
  LanguageFrench,
  LanguageSpanish,
  LanguagePortuguese,
  LanguageGerman,
  LanguageDutch,
  LanguageDanish,
  LanguageSwedish,
  LanguageItalian,
  LanguagePolish,
  LanguageCzech,
  LanguageChinese,
  LanguageKorean,
  LanguageHindi,
  LanguageJapanese,
  GameData
};

// One bundle of the content catalogue.
struct RemoteAssetBundle {
  std::string name, bundleUri;
  std::string requiredAsset;  // without it a download does not count as good; empty: anything goes
  std::string version;        // a label; empty: that of the program
  bool isOnDemand = false;
  int loadPriority = 0;                                             // 0: loaded first
  OrderedMap<std::string, std::string> variantURIs, variantHashes;  // by experiment and variant: "Cars_2"
  bool updateAvailable = false;

  RemoteAssetBundle() = default;
  RemoteAssetBundle(std::string bundleName, std::string remoteBundleUri, std::string bundleVersion,
                    const std::string& isBundleOnDemand, std::string bundleRequiredAsset);

  ContentHash Hash() const;  // of the version that this device holds
  void SetHash(ContentHash hash) const;
};
FIELDS(RemoteAssetBundle, name, bundleUri, requiredAsset, version, isOnDemand, loadPriority, variantURIs, variantHashes,
       updateAvailable)

struct RemoteAssetBundleData {
  std::string manifest, version = "Undefined";
  bool skipValidCheck = false;
  std::vector<RemoteAssetBundle> bundles;
  // When a download fails from an address that begins with the first, the second takes the place of that beginning.
  std::string mirrorPrimaryBase, mirrorBase;
};
FIELDS(RemoteAssetBundleData, manifest, version, skipValidCheck, bundles, mirrorPrimaryBase, mirrorBase)

struct RemoteAssetBundleCatalog {
  ::BuildType BuildType = ::BuildType::Normal;
  std::optional<RemoteAssetBundleData> AndroidBundles, IOSBundles, WindowsBundles, MacBundles, LinuxBundles;
};
FIELDS(RemoteAssetBundleCatalog, BuildType, AndroidBundles, IOSBundles, WindowsBundles, MacBundles, LinuxBundles)

// Assets that take the place of others for the players of an experiment.
struct AssetOverride {
  std::string experimentName, assetPathToOverride, overrideAsset;
  int variant = 0;
};
FIELDS(AssetOverride, experimentName, assetPathToOverride, overrideAsset, variant)
struct TestedAssetOverrides {
  std::vector<AssetOverride> activeTests;
};
FIELDS(TestedAssetOverrides, activeTests)

// The catalogue as it concerns the device that the game runs on.
class RemoteAssetBundleHandler {
 public:
  std::optional<RemoteAssetBundleCatalog> catalog;

  static std::string BuiltIn();         // the text of the build's own catalogue
  void Parse(const std::string& text);  // throws when it is no catalogue, or none for this device
  RemoteAssetBundleData* GetCurrentBundleData();
  const RemoteAssetBundleData& Current();  // an empty one when there is none
  std::vector<RemoteAssetBundle>& Bundles();
  RemoteAssetBundle* Find(std::string_view name);
  bool IsBlank();

 private:
  std::vector<RemoteAssetBundle> none;
};
