/*
 * Builds a flange from cylinders under a recorded history, and a spring by sweeping a circle along
 * a helix, then adds three pictures to the sheet. The flange is complete, its later change of
 * thickness included, before the section through it is generated, so the section shows the thicker
 * plate. Flange, section and spring live in separate drawings because the sheet is given a whole
 * drawing for each picture.
 */
#include "showPart.h"

#include "check.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "helix/dbHelix.h"
#include "parts.h"
#include "section/dbSection.h"
#include "section/dbSectionSettings.h"
#include "solidFacts.h"
#include "stepValues.h"
#include "surfaces/options/dbSweepOptions.h"
#include "vxText.h"

#include <cmath>

namespace {

constexpr double kPlate = 40, kHub = 20, kBore = 13, kBolt = 4, kBoltCircle = 31, kThickness = 10, kHeight = 34;

// The foot is the centre of the tool's lower end. A new frustum has its middle at the origin,
// hence the lift by half its height.
void combine(VxDb3dSolid& solid, VxDb::BoolOperType how, double radius, double height, const VxGeVector3d& foot)
{
  VxDb3dSolid tool;
  check(tool.createFrustum(height, radius, radius, radius));
  check(tool.transformBy(VxGeMatrix3d::translation(foot + VxGeVector3d(0, 0, height / 2))));
  check(solid.booleanOper(how, &tool));
}

// Rounds the circular edges of radius rim around the z axis at this height.
void roundRims(VxDb3dSolid& solid, double rim, double height, double radius)
{
  // An edge that is a full circle has its midpoint on the circle, so the height and the distance
  // from the z axis identify it.
  const auto isOnRim = [&](const auto& edge) {
    const VxGePoint3d at = edge.getMidPoint();
    return std::abs(at.z - height) < 1e-6 && std::abs(std::hypot(at.x, at.y) - rim) < 1e-6;
  };
  check(filletEdges(solid, edgesOf(solid, isOnRim), radius));
}

// The order matters: the edges to be rounded exist only once hub and plate are united. The tools
// reach past the material so that they cut right through: the bore runs from -17 to 51 through a
// hub of 0 to 34, a bolt hole from -20 to 20, which still suffices when step 1 sets the plate's
// height from 10 to 14. Bolt holes span radii 27 to 35, clear of the fillets that end at 24 and
// begin at 38.
void makeFlange(VxDb3dSolid& solid)
{
  check(solid.setRecordHistory(true));
  check(solid.createFrustum(kThickness, kPlate, kPlate, kPlate));
  check(solid.transformBy(VxGeMatrix3d::translation({0, 0, kThickness / 2})));
  combine(solid, VxDb::kBoolUnite, kHub, kHeight, {});
  combine(solid, VxDb::kBoolSubtract, kBore, 2 * kHeight, {0, 0, -kHeight / 2});
  for (int hole = 0; hole < 6; ++hole)
    combine(solid, VxDb::kBoolSubtract, kBolt, 4 * kThickness,
            {kBoltCircle * std::cos(hole * M_PI / 3), kBoltCircle * std::sin(hole * M_PI / 3), -2 * kThickness});
  roundRims(solid, kHub, kThickness, 4);
  roundRims(solid, kPlate, kThickness, 2);
  roundRims(solid, kHub, kHeight, 2);
  tell(L"A flange with fillets and holes", solid);
  check(setStepValue(solid, 1, L"Height", kThickness + 4));
  tell(L"  after its plate was made 4 thicker", solid);
}

void add(VxDbDatabase& drawing, VxDbEntity* entity)
{
  check(vxdbPostToDb(entity, &drawing));
  check(entity->close());
}

// Draws the section through the part's axis into a drawing of its own.
void drawSection(VxDb3dSolid& solid, VxDbDatabase& drawing)
{
  using Settings = VxDbSectionSettings;
  // The line lies in the plane through the z axis and runs from -80 to 80, twice the plate's
  // radius to each side.
  VxGePoint3dArray line;
  line.append({-2 * kPlate, 0, 0});
  line.append({2 * kPlate, 0, 0});
  auto* const section = new VxDbSection(line, {0, 0, 1});
  check(vxdbPostToDb(section, solid.database()));
  {
    // The settings are open for writing in this block only, so they are closed again before the
    // geometry is generated.
    const VxDbObjectPointer<Settings> settings(section->getSettings(), VxDb::kForWrite);
    check(settings->setCurrentSectionType(Settings::k2dSection));
    for (const Settings::Geometry lines : {Settings::kBackgroundLines, Settings::kForegroundLines})
      check(settings->setHiddenLine(Settings::k2dSection, lines, false));
  }
  VxDbSection::Entities boundary, fill, background, foreground, tangency;
  check(section->generateSectionGeometry(&solid, boundary, fill, background, foreground, tangency));
  for (const VxDbSection::Entities* made : {&boundary, &fill, &background, &foreground, &tangency})
    for (VxDbEntity* entity : *made)
      add(drawing, entity);
  // The section object was needed only to generate the curves. Erasing it keeps it out of the
  // flange's drawing, which showPart saves and pictures afterwards.
  check(section->erase());
  check(section->close());
}

// The wire's circle is centred on the start of the helix. Six turns over a height of 48 rise 8 per
// turn, twice the wire's diameter of 4, so neighbouring coils stay apart.
void makeSpring(VxDb3dSolid& solid)
{
  VxDbHelix path;
  check(path.setConstrain(VxDbHelix::kTurns));
  check(path.setStartPoint({12, 0, 0}));
  check(path.setTopRadius(12));
  check(path.setTurns(6));
  check(path.setHeight(48));
  check(path.createHelix());
  VxDbCircle wire({12, 0, 0}, {0, 1, 0}, 2);
  VxDbSweepOptions options;
  options.setAlign(VxDbSweepOptions::kAlignSweepEntityToPath);
  check(solid.createSweptSolid(&wire, &path, options));
  tell(L"A spring with 6 turns", solid);
}

}   // namespace

void showPart(PictureSheet& sheet, const PictureSheet::Place& part, const PictureSheet::Place& section,
              const PictureSheet::Place& spring)
{
  VxDbHostApplicationServices& host = **VxDbHostApplicationServices::getRefPtr();
  const VxGiViewport aside = VxGiViewport::along({1, -3, 2}, {0, 0, 1});
  VxDbDatabase drawing, cut, springs;
  host.setWorkingDatabase(&drawing);
  check(drawing.setFacetres(4));   // fine enough for round edges in a large picture
  auto* const flange = new VxDb3dSolid;
  check(vxdbPostToDb(flange, &drawing));
  makeFlange(*flange);
  check(flange->setColorIndex(151));
  // The flange must still be open here, since drawSection works on the solid itself and posts to
  // its database.
  drawSection(*flange, cut);
  check(flange->close());
  check(drawing.saveDrawing(L"out/flange.dwg"));

  auto* const coil = new VxDb3dSolid;
  makeSpring(*coil);
  check(coil->setColorIndex(41));
  add(springs, coil);

  check(sheet.add(drawing, aside, part));
  check(sheet.add(cut, VxGiViewport::along({0, -1, 0}, {0, 0, 1}), section));
  check(sheet.add(springs, aside, spring));
  host.setWorkingDatabase(nullptr);
}
