#include "game/driving/city/quality/CityLodProfile.h"

#include <stdexcept>

namespace Qv::City {
namespace {

constexpr int astcBlockSizes[] = {4, 5, 6, 8, 10, 12};

bool IsFraction(float x) { return x >= 0 && x <= 1; }
bool IsPowerOfTwo(int x) { return x > 0 && (x & (x - 1)) == 0; }

bool Ascends(const std::vector<float>& distances) {
  float previous = 0;
  for (const float distance : distances) {
    if (!(distance > previous)) return false;
    previous = distance;
  }
  return true;
}

}  // namespace

float CityLodProfile::CullScreenHeight(CityLodCategory category) const {
  if (category == CityLodCategory::SmallProp) return SmallPropCullScreenHeight();
  if (category == CityLodCategory::Structure) return StructureCullScreenHeight();
  if (category == CityLodCategory::Building) return BuildingCullScreenHeight();
  throw std::out_of_range("category: Excluded placements are not culled by the LOD system.");
}

// Reports NaN in every value that it checks, except in fadeTransitionWidth.
void CityLodProfile::Validate(std::vector<std::string>& errors) const {
  const auto need = [&](bool holds, const std::string& rule) {
    if (!holds) errors.push_back(rule);
  };
  const auto needPixels = [&](float pixels, const char* name) {
    const bool hasReference = referenceVerticalPixels >= 1 && referenceRenderScale > 0;
    if (!hasReference || !(pixels > 0) || !std::isfinite(pixels) || !(pixels < ReferencePixels()))
      errors.push_back(
          fmt::format("{} must be a positive pixel count below the reference height; was {}.", name, pixels));
  };
  need(referenceVerticalPixels >= 1, "referenceVerticalPixels must be positive.");
  need(referenceRenderScale > 0 && referenceRenderScale <= 2, "referenceRenderScale must be within (0, 2].");
  needPixels(buildingCullPixels, "buildingCullPixels");
  needPixels(structureCullPixels, "structureCullPixels");
  needPixels(smallPropCullPixels, "smallPropCullPixels");
  need(!(buildingCullPixels > structureCullPixels), "structureCullPixels must not be below buildingCullPixels.");
  need(!(structureCullPixels > smallPropCullPixels), "smallPropCullPixels must not be below structureCullPixels.");
  need(farReferenceHeight > 0, "farReferenceHeight must be positive.");
  need(smallClassMaxHeight > 0 && smallClassMaxHeight < mediumClassMaxHeight,
       "Size classes must ascend: 0 < smallClassMaxHeight < mediumClassMaxHeight.");
  need(farHysteresis > 0 && farHysteresis <= 1, "farHysteresis must be within (0, 1].");
  need(proxyMinHeight > 0 && proxyMinHeight < smallClassMaxHeight,
       "proxyMinHeight must be within (0, smallClassMaxHeight).");
  need(groundMinAspect >= 1, "groundMinAspect must be at least 1.");
  need(farMaxTriangles > 11, "farMaxTriangles must allow at least one box.");
  need(farSplitGrid >= 1 && farSplitGrid <= 4, "farSplitGrid must be within [1, 4].");
  need(farSplitMinTriangles >= 0, "farSplitMinTriangles must not be negative.");
  need(IsFraction(openStructureMinCoverage), "openStructureMinCoverage must be within [0, 1].");
  need(IsFraction(hollowMinSolidity), "hollowMinSolidity must be within [0, 1].");
  need(IsFraction(hollowMaxPocket), "hollowMaxPocket must be within [0, 1].");
  need(solidityToleranceMetres >= 0, "solidityToleranceMetres must not be negative.");
  need(solidityCells >= 4 && solidityCells <= 64, "solidityCells must be within [4, 64].");
  need(shellMaxBands >= 1 && shellMaxBands <= shellSlices, "Shell needs 1 <= shellMaxBands <= shellSlices.");
  need(shellTrimCells >= 1, "shellTrimCells must be at least 1.");
  need(shellTrimMinCellMetres > 0, "shellTrimMinCellMetres must be positive.");
  need(IsPowerOfTwo(atlasMaxSize) && atlasMaxSize >= 64 && atlasMaxSize <= 8192,
       "atlasMaxSize must be a power of two within [64, 8192].");
  need(atlasTexelsPerScreenPixel > 0, "atlasTexelsPerScreenPixel must be positive.");
  need(atlasReferenceRows >= 1, "atlasReferenceRows must be positive.");
  need(atlasGutterPixels >= 1, "atlasGutterPixels must be at least 1.");
  need(atlasTileAlignment >= 1 && atlasTileAlignment % 4 == 0, "atlasTileAlignment must be a positive multiple of 4.");
  need(atlasMinTilePixels >= 1 && atlasMaxTilePixels >= atlasMinTilePixels &&
           atlasMaxTilePixels + 2 * atlasGutterPixels <= atlasMaxSize,
       "Tile sizes must satisfy 1 <= atlasMinTilePixels <= atlasMaxTilePixels and fit the atlas.");
  need(captureSupersample >= 1 && captureSupersample <= 8, "captureSupersample must be within [1, 8].");
  need(Contains(astcBlockSizes, atlasAstcBlockSize),
       fmt::format("atlasAstcBlockSize must be one of {}.", fmt::join(astcBlockSizes, ", ")));
  need(atlasMobileMaxSize == 0 ||
           (atlasMobileMaxSize >= 64 && IsPowerOfTwo(atlasMobileMaxSize) && atlasMobileMaxSize <= atlasMaxSize),
       "atlasMobileMaxSize must be 0 or a power of two within [64, atlasMaxSize].");
  need(!(fadeTransitionWidth < 0 || fadeTransitionWidth > 1), "fadeTransitionWidth must be within [0, 1].");
  need(groundMaxHeight >= 0, "groundMaxHeight must not be negative.");
  need(smallPropMaxExtent > groundMaxHeight, "smallPropMaxExtent must be greater than groundMaxHeight.");
  need(buildingMinHeight > groundMaxHeight, "buildingMinHeight must be greater than groundMaxHeight.");
  need(excludedRenderQueueMin > 2000 && excludedRenderQueueMin <= 5000,
       "excludedRenderQueueMin must be within (2000, 5000].");
  need(!measurementTierDistances.empty(), "measurementTierDistances must not be empty.");
  need(Ascends(measurementTierDistances), "measurementTierDistances must be positive and strictly ascending.");
  need(measurementEyeHeight >= 0, "measurementEyeHeight must not be negative.");
  need(measurementVerticalResolution >= 1, "measurementVerticalResolution must be positive.");
  need(measurementAspect > 0, "measurementAspect must be positive.");
  need(measurementFieldOfView > 1 && measurementFieldOfView < 179, "measurementFieldOfView must be within (1, 179).");
  need(measurementAzimuthCount >= 1, "measurementAzimuthCount must be at least 1.");
}

}  // namespace Qv::City
