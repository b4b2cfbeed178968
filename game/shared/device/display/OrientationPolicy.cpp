#include "game/shared/device/display/OrientationPolicy.h"

#include "engine/base/Format.h"
#include "game/shared/device/display/DisplayDiagnostics.h"

namespace StandardModules::UI::Orientation {

namespace {

constexpr auto None = OrientationSupport::None, Landscape = OrientationSupport::Landscape,
               AnyPortrait = OrientationSupport::Portrait | OrientationSupport::PortraitUpsideDown;

Screen::Permissions PermissionsFor(OrientationSupport support) {
  return {.portrait = Has(support, OrientationSupport::Portrait),
          .portraitUpsideDown = Has(support, OrientationSupport::PortraitUpsideDown),
          .landscapeLeft = Has(support, Landscape),
          .landscapeRight = Has(support, Landscape)};
}

}  // namespace

std::string Names(OrientationSupport support) {
  std::vector<std::string_view> names;
  for (const OrientationSupport one : {OrientationSupport::Portrait, OrientationSupport::PortraitUpsideDown, Landscape})
    if (Has(support, one)) names.push_back(NameOf(one));
  return names.empty() ? "None" : fmt::format("{}", fmt::join(names, ", "));
}

OrientationPolicy::OrientationPolicy(OrientationSupport phone, OrientationSupport tablet)
    : Phone(phone), Tablet(tablet) {
  if (phone == None || tablet == None) throw std::invalid_argument("A display must support at least one orientation.");
}

bool OrientationPolicy::UseTabletLayout(DisplayContext context, bool expanded, bool portrait) const {
  if (context != DisplayContext::FoldableInner) return context == DisplayContext::Tablet;
  // The inner screen of a foldable may still ask for the phone layout. It gets it if phones allow this orientation.
  return expanded || !Has(Phone, portrait ? AnyPortrait : Landscape);
}

OrientationSupport OrientationPolicy::Support(bool portrait, bool upsideDown, bool landscape) {
  return (portrait ? OrientationSupport::Portrait : None) |
         (upsideDown ? OrientationSupport::PortraitUpsideDown : None) | (landscape ? Landscape : None);
}

bool OrientationPolicy::HasPortrait(OrientationSupport support) { return Has(support, AnyPortrait); }

OrientationSupport OrientationPolicy::WithPreference(OrientationSupport support, int preference) {
  if (preference == PreferLandscape && Has(support, Landscape)) return Landscape;
  if (preference == PreferPortrait && HasPortrait(support)) return support & AnyPortrait;
  return support;
}

bool OrientationPolicy::SelectPortrait(OrientationSupport support, int width, int height, int preference) {
  if (!HasPortrait(support)) return false;
  if (!Has(support, Landscape) || preference == PreferPortrait) return true;
  return preference != PreferLandscape && height >= width;
}

void DisplayRotationSettings::Apply(OrientationSupport support, int preference) {
  const OrientationSupport effective = OrientationPolicy::WithPreference(support, preference);
  if (effective == None) return;
  const Screen::Permissions permissions = PermissionsFor(effective);
  if (effective == appliedSupport && Screen::Allowed() == permissions) return;
  const OrientationSupport previous = std::exchange(appliedSupport, effective);
  Screen::Allow(permissions);
  Screen::RequestOrientation(DisplayOrientation::AutoRotation);
  DisplayDiagnostics::Log(
      "rotation.request",
      Format("previousSupport={0} policySupport={1} ", Names(previous), Names(support)) +
          Format("preference={0}(Auto=0,Portrait=1,Landscape=2) effectiveSupport={1} requested=AutoRotation",
                 preference, Names(effective)));
}

}  // namespace StandardModules::UI::Orientation
