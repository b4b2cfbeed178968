#pragma once
#include "engine/assets/Bundle.h"
#include "engine/base/OrderedMap.h"
#include "game/Game.h"

// How experiments can replace content: not at all, with other versions of whole bundles (TestedSeparate), or with other
// assets (TestedCombined). Catalogues store these as numbers, so add new ones at the end.
enum class BuildType { Normal, TestedSeparate, TestedCombined };

// The lower-case name is the bundle's name in content/bundles/bundles.json, which contains only some of them so far.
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
  std::string requiredAsset;  // if a download lacks this asset, an older cached version that has it is preferred
  std::string version;        // a label; empty: version of the program
  bool isOnDemand = false;
  int loadPriority = 0;                                             // 0 is loaded first
  OrderedMap<std::string, std::string> variantURIs, variantHashes;  // by experiment and variant: "Cars_2"
  bool updateAvailable = false;

  RemoteAssetBundle() = default;
  RemoteAssetBundle(std::string bundleName, std::string remoteBundleUri, std::string bundleVersion,
                    const std::string& isBundleOnDemand, std::string bundleRequiredAsset);

  ContentHash Hash() const;  // of the version on this device
  void SetHash(ContentHash hash) const;
};
FIELDS(RemoteAssetBundle, name, bundleUri, requiredAsset, version, isOnDemand, loadPriority, variantURIs, variantHashes,
       updateAvailable)

struct RemoteAssetBundleData {
  std::string manifest, version = "Undefined";
  bool skipValidCheck = false;
  std::vector<RemoteAssetBundle> bundles;
  // If a download fails whose address begins with `mirrorPrimaryBase`, it is repeated with `mirrorBase` in its place.
  std::string mirrorPrimaryBase, mirrorBase;
};
FIELDS(RemoteAssetBundleData, manifest, version, skipValidCheck, bundles, mirrorPrimaryBase, mirrorBase)

struct RemoteAssetBundleCatalog {
  ::BuildType BuildType = ::BuildType::Normal;
  std::optional<RemoteAssetBundleData> AndroidBundles, IOSBundles, WindowsBundles, MacBundles, LinuxBundles;
};
FIELDS(RemoteAssetBundleCatalog, BuildType, AndroidBundles, IOSBundles, WindowsBundles, MacBundles, LinuxBundles)

// Replaces an asset for players with a certain variant of an experiment.
struct AssetOverride {
  std::string experimentName, assetPathToOverride, overrideAsset;
  int variant = 0;
};
FIELDS(AssetOverride, experimentName, assetPathToOverride, overrideAsset, variant)
struct TestedAssetOverrides {
  std::vector<AssetOverride> activeTests;
};
FIELDS(TestedAssetOverrides, activeTests)

// The content catalogue for the platform that the game runs on.
class RemoteAssetBundleHandler {
 public:
  std::optional<RemoteAssetBundleCatalog> catalog;

  static std::string BuiltIn();                   // the catalogue that comes with the build
  void Parse(const std::string& text);            // throws if it isn't a catalogue, or has no bundles for this platform
  RemoteAssetBundleData* GetCurrentBundleData();  // null if there is none
  const RemoteAssetBundleData& Current();         // the same, but empty if there is none
  std::vector<RemoteAssetBundle>& Bundles();
  RemoteAssetBundle* Find(std::string_view name);
  bool IsBlank();

 private:
  std::vector<RemoteAssetBundle> noBundles;
};
