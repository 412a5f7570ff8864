// Tests of what the listing of a surface tells about the action that made it.
#include "followedCurves.h"

#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "vxText.h"

namespace {

using Factory = VxDbAssocSurfaceActionFactory;

class Listings : public FollowedCurves
{
protected:
  // Runs `list` with the output caught in a string and looks for each part in it. The order of the
  // parts and any other text do not matter. A surface's id selects the overload below.
  template<class List>
  static void expectListed(const List& list, std::initializer_list<const wchar_t*> parts)
  {
    std::wstring text;
    vxutSetOutput([&text](const wchar_t* part) { text += part; });
    list();
    // The callback refers to the local string, so it must be gone before this function returns.
    vxutSetOutput({});
    for (const wchar_t* const part : parts)
      EXPECT_NE(text.find(part), std::wstring::npos) << vxToUtf8(part) << " in " << vxToUtf8(text.c_str());
  }
  static void expectListed(const VxDbObjectId& surface, std::initializer_list<const wchar_t*> parts)
  {
    expectListed([&] { VxDbObjectPointer<VxDbEntity>(surface)->list(); }, parts);
  }

  // Both circles are posted anew for each test, since each test has its own fixture object.
  // `action` only receives ids that the tests do not read.
  VxDbObjectId low = post(drawing, new VxDbCircle({}, VxGeVector3d::kZAxis, 2)),
               high = post(drawing, new VxDbCircle({0, 0, 5}, VxGeVector3d::kZAxis, 3)), action;
};

}   // namespace

TEST_F(Listings, OfSurfacesByTheirMaking)
{
  const VxDbObjectId patch = post(drawing, new VxDbSurface), loose = post(drawing, new VxDbSurface),
                     offset = post(drawing, square().release()), fillet = post(drawing, square().release());
  const VxDbObjectId floor = post(drawing, square().release()), wall = post(drawing, ::wall(0).release());
  command([&] {
    // Both patches get the same border and settings and differ only in whether they follow it.
    for (const bool associative : {true, false})
      EXPECT_EQ(Factory::createPatchSurfaceAction(associative ? patch : loose, pathOf(low).edgeRefs(),
                                                  VxArray<VxDbEdgeRef>(), VxArray<VxDbVertexRef>(), 1, 0.75, action,
                                                  associative),
                0);
    EXPECT_EQ(Factory::createOffsetSurfaceAction(offset, floor, 1.5, action, true), 0);
    EXPECT_EQ(Factory::createFilletSurfaceAction(fillet, floor, {6, 5, 0}, wall, {0, 5, 4}, 2, VxDb::kTrimNone, {},
                                                 action, true),
              0);
  });
  // The search distinguishes capitals, so the text "Not associative" would not pass for "
  // Associative".
  expectListed(patch, {L"Patch Surface\n", L"Continuity: G1 (tangent)", L"Bulge magnitude: 0.75", L" Associative"});
  expectListed(loose, {L"Not associative"});
  expectListed(offset, {L"Offset distance: 1.5"});
  expectListed(fillet, {L"Fillet radius: 2"});
}

TEST_F(Listings, OfLoftsNumberTheirSections)
{
  const VxDbObjectId loft = post(drawing, new VxDbLoftedSurface);
  VxDbPathRef first = pathOf(low), second = pathOf(high);
  const VxArray<int> continuities = listOf({5, 0});   // 5 is a value without a name
  command([&] {
    EXPECT_EQ(Factory::createLoftedSurfaceAction(loft, listOf<VxDbGeomRef*>({&first, &second}), VxArray<VxDbPathRef>(),
                                                 VxDbPathRef(), VxDbLoftOptions(), continuities, listOf({0.25, 0.25}),
                                                 action, true),
              0);
  });
  // The listing counts sections from 1, so the second element, 0, appears as "Continuity 2". The
  // first is not looked for, as its value 5 has no name. Here the action itself is asked for the
  // listing, not the surface.
  expectListed([&] { VxDbObjectPointer<VxDbAssocSurfaceActionBody>(makerOf(loft), VxDb::kForWrite)->list(); },
               {L"Continuity 2: G0 (position)", L"Bulge magnitude 1: 0.25", L"Bulge magnitude 2: 0.25"});
}
