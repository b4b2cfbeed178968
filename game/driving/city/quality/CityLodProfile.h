#pragma once
#include <string>
#include <vector>

#include "game/driving/city/quality/CityLodCluster.h"

namespace Qv::City {

// Settings for building the city's far representation: the size on screen below which objects are culled, limits for
// the groups, and how the pictures of the proxies are captured. Not used so far.
class CityLodProfile {
 public:
  int referenceVerticalPixels = 720;
  float referenceRenderScale = 0.7f;
  float buildingCullPixels = 2;
  float structureCullPixels = 3;
  float smallPropCullPixels = 4;
  float farReferenceHeight = 40;
  float smallClassMaxHeight = 16;
  float mediumClassMaxHeight = 40;
  float farHysteresis = 0.15f;
  float proxyMinHeight = 1.5f;
  float groundMinAspect = 4;
  int farMaxTriangles = 8000;
  int farSplitGrid = 2;
  int farSplitMinTriangles = 1000;
  float openStructureMinCoverage = 0.5f;
  float hollowMinSolidity = 0.6f;
  float hollowMaxPocket = 0.25f;
  float solidityToleranceMetres = 1;
  int solidityCells = 24;
  int shellSlices = 24;
  int shellMaxBands = 3;
  float shellBandPenalty = 0.06f;
  int shellTrimCells = 12;
  float shellTrimMinCellMetres = 1;
  float shellTrimCoverage = 0.4f;
  int atlasMaxSize = 2048;
  float atlasTexelsPerScreenPixel = 1;
  int atlasReferenceRows = 1080;
  int atlasGutterPixels = 4;
  int atlasTileAlignment = 4;
  int atlasMinTilePixels = 4;
  int atlasMaxTilePixels = 512;
  int captureSupersample = 4;
  int atlasAstcBlockSize = 6;
  int atlasMobileMaxSize = 0;  // 0: no separate limit
  int fadeMode = 0;            // none
  bool animateCrossFading = false;
  float fadeTransitionWidth = 0;
  float groundMaxHeight = 0.5f;
  float smallPropMaxExtent = 2.5f;
  float buildingMinHeight = 8;
  int excludedRenderQueueMin = 2450;
  std::vector<std::string> excludedMaterialKeywords = {"_ALPHATEST_ON", "_ALPHABLEND_ON", "_SURFACE_TYPE_TRANSPARENT",
                                                       "_ALPHAPREMULTIPLY_ON"};
  std::vector<std::string> excludedRenderTypeTags = {"TransparentCutout", "Transparent"};
  std::vector<std::string> allowedComponentTypeNames;
  std::vector<std::string> excludedSourceAssetGuids;
  std::vector<float> measurementTierDistances = {15, 60, 100, 150, 200, 240, 300, 400, 490, 600, 740};
  float measurementEyeHeight = 1.7f;
  int measurementVerticalResolution = 1080;
  float measurementAspect = 1.7777778f;
  float measurementFieldOfView = 60;
  int measurementAzimuthCount = 4;

  float ReferencePixels() const { return referenceRenderScale * float(referenceVerticalPixels); }
  float ToScreenHeight(float pixels) const { return pixels / ReferencePixels(); }
  float BuildingCullScreenHeight() const { return ToScreenHeight(buildingCullPixels); }
  float StructureCullScreenHeight() const { return ToScreenHeight(structureCullPixels); }
  float SmallPropCullScreenHeight() const { return ToScreenHeight(smallPropCullPixels); }
  float CullScreenHeight(CityLodCategory category) const;  // throws for Excluded
  void Validate(std::vector<std::string>& errors) const;   // adds a message for each invalid setting
};
FIELDS(CityLodProfile, referenceVerticalPixels, referenceRenderScale, buildingCullPixels, structureCullPixels,
       smallPropCullPixels, farReferenceHeight, smallClassMaxHeight, mediumClassMaxHeight, farHysteresis,
       proxyMinHeight, groundMinAspect, farMaxTriangles, farSplitGrid, farSplitMinTriangles, openStructureMinCoverage,
       hollowMinSolidity, hollowMaxPocket, solidityToleranceMetres, solidityCells, shellSlices, shellMaxBands,
       shellBandPenalty, shellTrimCells, shellTrimMinCellMetres, shellTrimCoverage, atlasMaxSize,
       atlasTexelsPerScreenPixel, atlasReferenceRows, atlasGutterPixels, atlasTileAlignment, atlasMinTilePixels,
       atlasMaxTilePixels, captureSupersample, atlasAstcBlockSize, atlasMobileMaxSize, fadeMode, animateCrossFading,
       fadeTransitionWidth, groundMaxHeight, smallPropMaxExtent, buildingMinHeight, excludedRenderQueueMin,
       excludedMaterialKeywords, excludedRenderTypeTags, allowedComponentTypeNames, excludedSourceAssetGuids,
       measurementTierDistances, measurementEyeHeight, measurementVerticalResolution, measurementAspect,
       measurementFieldOfView, measurementAzimuthCount)

}  // namespace Qv::City
