// Tests of setting values of actions through the entity that the action makes, or through a part of it.
#include "assoc/actionValues.h"
#include "../modelledSolids.h"
#include "../properties/partObject.h"
#include "assoc/actions/dbAssocEdgeFilletActionBody.h"
#include "followedCurves.h"

namespace {

// The setter runs inside a command, and the tests then measure the surface at once, so they rely
// on the new value having been evaluated by the time the command returns. The status is carried
// out of the lambda through a captured variable.
class ActionValues : public FollowedCurves
{
protected:
  Velt::ErrorStatus set(const VxDbObjectId& entity, const VxDbSubentId& part, const wchar_t* name, double number,
                        int action, VxRxClass* bodyClass)
  {
    Velt::ErrorStatus status = Velt::Ok;
    command([&] {
      VxDbEvalVariant value(number);
      status =
        vxdbSetAssocActionValueParam(VxDbFullSubentPath(entity, part), name, L"", value, 0, 6, action, bodyClass);
    });
    return status;
  }
};

}   // namespace

TEST_F(ActionValues, OfTheActionThatMadeASurface)
{
  const VxDbObjectId input = post(drawing, tube().release()), offset = post(drawing, tube().release());
  VxDbObjectId action;
  command(
    [&] { EXPECT_EQ(VxDbAssocSurfaceActionFactory::createOffsetSurfaceAction(offset, input, 1, action, true), 0); });
  // Both areas fit the side of a tube of radius 2 and height 5: distance 1 gives 2 * pi * 3 * 5 =
  // 30 * pi, and distance 2 gives 40 * pi.
  const double first = areaAt(offset);
  EXPECT_NEAR(first, 30 * pi, 1e-3);
  EXPECT_EQ(get<VxString>(*VxDbObjectPointer<VxDbSurface>(offset).object(), L"ClassName"),
            L"Surface (VxDbAssocOffsetSurfaceActionBody)");
  EXPECT_EQ(get<VxString>(*VxDbObjectPointer<VxDbSurface>(offset).object(), L"LocalizedName"), L"Offset Surface");
  EXPECT_EQ(get<VxString>(*VxDbObjectPointer<VxDbSurface>(input).object(), L"LocalizedName"), L"Surface");
  const VxDbSubentId face(VxDb::kFaceSubentType, 1);
  edit<VxDbSurface>(offset,
                    [&](VxDbSurface& surface) { EXPECT_EQ(surface.setSubentColor(face, VxCmColor::fromIndex(1)), 0); });
  EXPECT_EQ(set(offset, VxDbSubentId::kNull, L"OffsetDistance", 2, -1, nullptr), 0);
  VxCmColor color;
  EXPECT_EQ(VxDbObjectPointer<VxDbSurface>(offset)->getSubentColor(face, color), 0) << "it keeps its looks";
  EXPECT_NEAR(areaAt(offset), 40 * pi, 1e-3);
  // A refused distance must leave the last good one in force, so the area stays at 40 * pi.
  EXPECT_EQ(set(offset, VxDbSubentId::kNull, L"OffsetDistance", -1, -1, nullptr), Velt::InvalidInput);
  EXPECT_NEAR(areaAt(offset), 40 * pi, 1e-3);
}

TEST_F(ActionValues, OfTheActionThatMadeAFace)
{
  const VxDbObjectId surface = post(drawing, squareWithWall().release());
  // The getter is passed as a member pointer, and the last part that passes the test wins. Without
  // a match the result is a default id. The body stays locked during the search and must be
  // unlocked before the return.
  const auto partWhere = [&](auto parts, auto test) {
    const VxDbObjectPointer<VxDbSurface> open(surface);
    VxDbSubentId found;
    for (const auto& part : (VxModeler::Topo::VxKelBody(open->getLockedKELBody()).*parts)())
      if (test(part))
        found = open->internalSubentId(part.entity());
    open->unlockKELBody();
    return found;
  };
  edit<VxDbSurface>(
    surface, [&](VxDbSurface& surface) { EXPECT_EQ(surface.filletEdges(edgesAt(surface, &innerEdge), 2, true), 0); });
  // Floor and wall measure 100 each. The fillet takes a strip of 10 * radius from both and adds a
  // quarter cylinder of 5 * pi * radius. Radius 2 gives 160 + 10 * pi, radius 1 gives 180 + 5 *
  // pi.
  const auto rounded = [](double radius) { return 200 - 20 * radius + 5 * pi * radius; };
  ASSERT_NEAR(areaAt(surface), rounded(2), 1e-3);

  const auto isCurved = [](const VxModeler::Topo::VxKelFace& face) { return !face.isPlanar(); };
  const VxDbSubentId blend = partWhere(&VxModeler::Topo::VxKelBody::getFaces, isCurved);
  VxRxClass* const fillets = VxDbAssocEdgeFilletActionBody::desc();
  EXPECT_EQ(set(surface, blend, L"FilletRadius", 1, 0, fillets), 0);
  EXPECT_NEAR(areaAt(surface), rounded(1), 1e-3);
  // An index past the last fillet is no error, but nothing may change.
  EXPECT_EQ(set(surface, blend, L"FilletRadius", 2, 1, fillets), 0) << "there is no second one";
  EXPECT_NEAR(areaAt(surface), rounded(1), 1e-3);

  edit<VxDbSurface>(surface, [&](VxDbSurface& surface) {
    const PartObject round(surface, blend);
    EXPECT_EQ(get<double>(*round, L"FilletRadius"), 1);
    // The qualifier is needed because the fixture's own set() hides the free function.
    EXPECT_EQ(::set(*round, L"FilletRadius", 2.0), 0);
    EXPECT_EQ(::set(*round, L"FilletRadius", -2.0), Velt::NotApplicable);
    EXPECT_EQ(::set(*round, L"ChamferDistance2", 2.0), Velt::NotApplicable);
    EXPECT_EQ(::set(*round, L"Color", VxCmColor::fromIndex(1)), Velt::NotApplicable);
  });
  EXPECT_NEAR(areaAt(surface), rounded(2), 1e-3);
}
