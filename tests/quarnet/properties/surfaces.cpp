// Tests of the members of surfaces without an action.
#include "../surfaces/nurbShapes.h"

#include "dbCurves.h"
#include "dbExtensions.h"
#include "keptChanges.h"
#include "properties/valueTypes.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"

#include <deque>

namespace {

// Reads and writes members by name on surfaces that are not posted to a drawing. The factories
// below fix the starting sizes, so the effect of a written member can be checked against an area
// worked out by hand. A member that does not fit the kind of surface, or its present state, is
// expected to answer Velt::NotApplicable.
class SurfaceMembers : public KernelTest
{
protected:
  // Drops the value and keeps the status, for members whose reading is expected to be refused.
  static Velt::ErrorStatus read(const VxDbSurface& surface, const wchar_t* name)
  {
    VxRxValue value;
    return get(surface, name, value);
  }
};

const VxGeVector3d up = VxGeVector3d::kZAxis;

// The side of a cylinder of radius 2 and height 5, so its area is 2 * pi * 2 * 5 = 20 * pi.
SurfacePtr extruded()
{
  VxDbCircle circle({}, up, 2);
  VxDbSweepOptions options;
  auto surface = std::make_unique<VxDbExtrudedSurface>();
  EXPECT_EQ(surface->createExtrudedSurface(&circle, {0, 0, 5}, options), 0);
  return surface;
}

// The line runs 4 units along the axis at distance 3, and a quarter turn gives 3 * pi / 2 * 4 = 6
// * pi. The negative angle sets the direction of the turn and not the area.
SurfacePtr revolved()
{
  VxDbLine line({3, 0, 0}, {3, 4, 0});
  VxDbRevolveOptions options;
  auto surface = std::make_unique<VxDbRevolvedSurface>();
  EXPECT_EQ(surface->createRevolvedSurface(&line, {}, VxGeVector3d::kYAxis, -pi / 2, 0, options), 0);
  return surface;
}

// A line of length 2 swept straight along 10 units, which gives an area of 20.
SurfacePtr swept()
{
  VxDbLine line({-1, 0, 0}, {1, 0, 0}), path({}, {0, 0, 10});
  VxDbSweepOptions options;
  auto surface = std::make_unique<VxDbSweptSurface>();
  EXPECT_EQ(surface->createSweptSurface(&line, &path, options), 0);
  return surface;
}

// Two circles of radius 1 that lie 5 apart. The guide stays with the caller and has to live until
// this returns; without one the array of guides is empty.
std::unique_ptr<VxDbLoftedSurface> lofted(VxDbEntity* guide = nullptr)
{
  VxDbCircle low({}, up, 1), high({0, 0, 5}, up, 1);
  VxArray<VxDbEntity*> sections, guides;
  sections.append(&low);
  sections.append(&high);
  if (guide)
    guides.append(guide);
  VxDbLoftOptions options;
  auto surface = std::make_unique<VxDbLoftedSurface>();
  EXPECT_EQ(surface->createLoftedSurface(sections, guides, nullptr, options), 0);
  return surface;
}

}   // namespace

TEST_F(SurfaceMembers, ReadAndWriteAPlaneSurface)
{
  const auto surface = square<VxDbPlaneSurface>();
  EXPECT_NEAR(get<double>(*surface, L"Area"), 100, 1e-9);
  EXPECT_NEAR(get<double>(*surface, L"Perimeter"), 40, 1e-9);
  EXPECT_EQ(get<VxString>(*surface, L"SurfaceTypeName"), L"Planar");
  EXPECT_TRUE(get<VxDbObjectId>(*surface, L"CreationActionBodyId").isNull());
  EXPECT_EQ(get<int>(*surface, L"CreationActionBodyType"), 0);
  EXPECT_EQ(get<MaintainAssociativityTypeEnum>(*surface, L"MaintainAssociativity"), kMaintainAssocNo);
  // There is no value to compare here, so this takes the form of get that returns the status.
  VxRxValue value;
  EXPECT_EQ(get(*surface, L"ShowAssociativity", value), Velt::NotApplicable);

  // 200 is the highest density accepted: 201 is refused, and so is a negative one.
  EXPECT_EQ(set(*surface, L"UIsoLineDensity", Int16(200)), 0);
  EXPECT_EQ(get<Int16>(*surface, L"UIsoLineDensity"), 200);
  for (const Int16 refused : {Int16(201), Int16(-1)})
    EXPECT_EQ(set(*surface, L"UIsoLineDensity", refused), Velt::InvalidInput);
  // The second value is a plain double and not the enumeration. Both get the same answer, so a
  // plane surface refuses the member whatever type is offered.
  for (const VxRxValue& refused : {VxRxValue(VxDbSurface::kIsoparms), VxRxValue(1.0)})
    EXPECT_EQ(set(*surface, L"WireframeType", refused), Velt::NotApplicable);
}

TEST_F(SurfaceMembers, ReshapeWhatWasMadeOfProfiles)
{
  // The areas follow from the factories. Height 10 doubles 20 * pi. The draft takes 5 * 0.2 = 1
  // off the radius, so the cone has pi * (2 + 1) * sqrt(25 + 1). An axis through x = 1 leaves a
  // radius of 2, thus 2 * pi / 2 * 4 = 4 * pi. The scale narrows the width from 2 to 1, on average
  // 1.5 * 10 = 15. The twist bends the strip into a screw surface, slightly larger than 20.
  const struct
  {
    // A function and not a surface, so that each case starts from a fresh one and changes do not
    // add up.
    SurfacePtr (*make)();
    const wchar_t* type;
    double area;
    const wchar_t* member;
    VxRxValue value;
    double changed;
  } cases[] = {
    {extruded, L"Extrusion", 20 * pi, L"Height", 10.0, 40 * pi},
    {extruded, L"Extrusion", 20 * pi, L"SweepVec", VxGeVector3d(0, 0, -10), 40 * pi},
    {extruded, L"Extrusion", 20 * pi, L"SweepOptions/DraftAngle", std::atan(0.2), 3 * pi * std::sqrt(26)},
    {revolved, L"Revolve", 6 * pi, L"RevolveAngle", pi, 12 * pi},
    {revolved, L"Revolve", 6 * pi, L"AxisPoint", VxGePoint3d(1, 0, 0), 4 * pi},
    {swept, L"Sweep", 20, L"SweepOptions/TwistAngle", pi, 20.324},
    {swept, L"Sweep", 20, L"SweepOptions/ScaleFactor", 0.5, 15},
  };
  for (const auto& c : cases)
  {
    SCOPED_TRACE(vxToUtf8(c.member));
    const SurfacePtr surface = c.make();
    EXPECT_EQ(get<VxString>(*surface, L"SurfaceTypeName"), c.type);
    EXPECT_NEAR(areaOf(*surface), c.area, 1e-3);
    EXPECT_EQ(set(*surface, c.member, c.value), 0);
    EXPECT_NEAR(areaOf(*surface), c.changed, 1e-3);
  }
  // The temporary surface lives until the end of the statement, which is long enough for the call.
  EXPECT_EQ(set(*extruded(), L"Direction", up), Velt::NotApplicable);
  EXPECT_EQ(get<double>(*swept(), L"PathLength"), 10);
  EXPECT_EQ(set(*swept(), L"SweepOptions/Bank", true), Velt::NotApplicable) << "its path stays in a plane";
}

// Needs the fixture with a drawing and a file, as the changes are checked on posted surfaces.
// release() gives up the ownership before post takes the raw pointer.
TEST_F(InWorkingDrawing, ChangesOfSurfacesLast)
{
  for (SurfacePtr (*const make)() : {extruded, revolved, swept})
    expectChangesKept(drawing(), post(drawing(), make().release()), file("surface"));
  // Stands outside the loop because lofted takes a parameter and returns another pointer type, so
  // it does not fit the function pointer used there.
  expectChangesKept(drawing(), post(drawing(), lofted().release()), file("surface"));
  expectChangesKept(drawing(), post(drawing(), flatNurbs().release()), file("surface"));
}

TEST_F(SurfaceMembers, LoftsShowWhatTheirKindHas)
{
  const auto surface = lofted();
  EXPECT_EQ(get<VxString>(*surface, L"SurfaceTypeName"), L"Loft (cross sections)");
  EXPECT_EQ(get<int>(*surface, L"NumberOfCrossSections"), 2);
  // These belong to lofts with guides, blends and networks, or need a setting that this loft does
  // not have yet, as StartDraftAngle does.
  for (const wchar_t* other : {L"NumberOfGuideCurves", L"StartSmoothMagnitude", L"EndSmoothContinuity",
                               L"BlendStartBulge", L"NetworkUProfileNum", L"LoftOptions/StartDraftAngle"})
    EXPECT_EQ(read(*surface, other), Velt::NotApplicable) << vxToUtf8(other);
  EXPECT_FALSE(get<bool>(*surface, L"LoftOptions/Closed"));
  EXPECT_EQ(set(*surface, L"LoftOptions/Closed", true), Velt::NotApplicable) << "two sections are too few";

  // Has to come before the draft members are written: StartDraftAngle was refused above, while the
  // normals did not follow draft angles.
  EXPECT_EQ(set(*surface, L"SurfaceNormals", kLoftedSurfaceUseDraftAngles), 0);
  EXPECT_EQ(get<LoftedSurfaceNormalEnum>(*surface, L"SurfaceNormals"), kLoftedSurfaceUseDraftAngles);
  const double before = areaOf(*surface);
  EXPECT_EQ(set(*surface, L"LoftOptions/StartDraftAngle", pi / 4), 0);
  EXPECT_EQ(set(*surface, L"LoftOptions/StartDraftMagnitude", 2.0), 0);
  // Shows just that the draft reaches the shape; no exact area is claimed.
  EXPECT_GT(std::abs(areaOf(*surface) - before), 0.1);
  // Ruled normals bring the plain cylinder back, 2 * pi * 1 * 5 = 10 * pi, although a draft was
  // set before.
  EXPECT_EQ(set(*surface, L"SurfaceNormals", kLoftedSurfaceRuled), 0);
  EXPECT_NEAR(areaOf(*surface), 10 * pi, 1e-3);

  // Touches both circles at x = 1, so that it joins the two sections.
  VxDbLine guide({1, 0, 0}, {1, 0, 5});
  const auto guided = lofted(&guide);
  EXPECT_EQ(get<int>(*guided, L"NumberOfGuideCurves"), 1);
  EXPECT_FALSE(get<bool>(*guided, L"LoftOptions/Closed"));
}

TEST_F(SurfaceMembers, NetworksCountTheirProfiles)
{
  // A deque leaves its elements in place when it grows at the end, so the pointers collected in us
  // and vs stay valid. A vector could move them.
  std::deque<VxDbLine> lines;
  std::deque<VxDb3dProfile> profiles;
  VxArray<VxDb3dProfile*> us, vs;
  for (const double at : {0, 5, 10})
  {
    us.append(&profiles.emplace_back(&lines.emplace_back(VxGePoint3d(0, at, 0), VxGePoint3d(10, at, 0))));
    vs.append(&profiles.emplace_back(&lines.emplace_back(VxGePoint3d(at, 0, 0), VxGePoint3d(at, 10, 0))));
  }
  VxDbSurface* made = nullptr;
  ASSERT_EQ(VxDbSurface::createNetworkSurface(us, vs, made), 0);
  // Takes over the raw pointer, after the ASSERT has made sure that the creation succeeded.
  const SurfacePtr network(made);
  EXPECT_EQ(get<int>(*network, L"NetworkUProfileNum"), 3);
  EXPECT_EQ(get<int>(*network, L"NetworkVProfileNum"), 3);
  EXPECT_EQ(get<VxString>(*network, L"SurfaceTypeName"), L"Network");
  EXPECT_EQ(get<VxString>(*network, L"ClassName"), L"VxDbLoftNetworkSurface");
  EXPECT_EQ(get<VxString>(*network, L"LocalizedName"), L"Network Surface");
  EXPECT_EQ(get<VxString>(*extruded(), L"ClassName"), L"VxDbExtrudedSurface");
  for (const wchar_t* other : {L"NumberOfCrossSections", L"SurfaceNormals", L"LoftOptions/Closed"})
    EXPECT_EQ(read(*network, other), Velt::NotApplicable) << vxToUtf8(other);
}

TEST_F(SurfaceMembers, NurbsSurfacesShowTheirFace)
{
  const NurbSurfacePtr surface = flatNurbs();
  // Two spans of degree 3 need 2 + 3 = 5 control points, which is the count checked below.
  for (const wchar_t* name : {L"NumberOfSpansInU", L"NumberOfSpansInV"})
    EXPECT_EQ(get<int>(*surface, name), 2);
  EXPECT_EQ(get<int>(*surface, L"DegreeInU"), 3);
  EXPECT_EQ(get<int>(*surface, L"NumberOfControlPointsInV"), 5);
  EXPECT_FALSE(get<bool>(*surface, L"IsClosedInU"));
  EXPECT_EQ(set(*surface, L"DegreeInU", 4), Velt::NotApplicable);
  // true comes twice, because writing the value that is already set has to succeed as well.
  for (const bool shown : {true, true, false})
  {
    EXPECT_EQ(set(*surface, L"CvHullDisplay", shown), 0);
    EXPECT_EQ(get<bool>(*surface, L"CvHullDisplay"), shown);
  }
  EXPECT_EQ(set(*surface, L"WireframeType", VxDbSurface::kIsoparms), 0);
  // Read after the switch to isoparms, the state in which a density of isolines does not apply.
  EXPECT_EQ(read(*surface, L"UIsoLineDensity"), Velt::NotApplicable);

  // A box has six faces, so members that describe one face have no single answer for this body.
  VxDb3dSolid box;
  ASSERT_EQ(box.createBox(1, 1, 1), 0);
  VxDbNurbSurface many;
  ASSERT_EQ(many.setKELBody(box.KELBodyCopy()), 0);
  int queries = 0;
  // Counts the members of the class itself that answer with status 150. A new member that does so
  // too changes the expected 15.
  for (const VxRxProperty* member : ownMembers(VxDbNurbSurface::desc()))
  {
    VxRxValue value;
    queries += member->getValue(&many, value) == 150;
  }
  EXPECT_EQ(queries, 15);
}

TEST_F(SurfaceMembers, HaveTheirTexts)
{
  // Classes are given by name, which also covers the action bodies without using their types here.
  for (const wchar_t* name :
       {L"VxDbSurface", L"VxDbExtrudedSurface", L"VxDbRevolvedSurface", L"VxDbSweptSurface", L"VxDbLoftedSurface",
        L"VxDbNurbSurface", L"VxDbAssocExtendSurfaceActionBody", L"VxDbAssocOffsetSurfaceActionBody",
        L"VxDbAssocFilletSurfaceActionBody", L"VxDbAssocPatchSurfaceActionBody"})
    expectTexts(name);
}
