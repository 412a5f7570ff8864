// Tests that a section has the same faces in its plane, whether they are taken from the part of the body behind it or
// computed from the whole body.
#include "section/dbImpSection.h"
#include "section/sectionCutting.h"

#include "kelMeasure.h"
#include "kelTopo.h"
#include "kernelTest.h"

using VxModeler::Topo::VxKelBody;

namespace {

class CutFaces : public KernelTest
{};

struct Face
{
  double area = 0;
  VxGePoint3d centre;
  VxGeVector3d normal;
};

// Unless there is exactly one sheet with exactly one face, the area stays 0. The comparison with 4
// then fails without reading a face that is not there.
Face faceOf(const std::vector<KelOwner<BODY>>& sheets)
{
  Face face;
  if (sheets.size() != 1 || VxKelBody(sheets[0].get()).getFaceCount() != 1)
    return face;
  const auto only = VxKelBody(sheets[0].get()).getFaceAt(0);
  VxModeler::Analyze::area(sheets[0].get(), face.area, 1e-6);
  VxModeler::Analyze::centroid(only.entity(), face.centre, 1e-6);
  only.getPlanarFaceNormal(face.normal);
  return face;
}

TEST_F(CutFaces, AreTheSameEitherWay)
{
  // The cube reaches from -1 to 1 along each axis, as the areas expected below show.
  const KelOwner<BODY> cube(kelclient::box(2, 2, 2).release());
  VxGePoint3dArray line;
  // The line runs past the cube on both sides, so the section cuts it completely at y = 0.5.
  line.append({-5, 0.5, 0});
  line.append({5, 0.5, 0});
  VxDbSection section(line, {0, 0, 1});
  for (const double side : {1.0, -1.0})
  {
    ASSERT_EQ(section.setViewingDirection({0, side, 0}), Velt::Ok);
    const SectionCutting cutting(*section.imp());
    KelOwner<BODY> back, front;
    ASSERT_EQ(cutting.cutBodyWithSectionLine(cube.get(), back, &front), Velt::Ok);
    ASSERT_TRUE(back && front);
    double area = 0;
    EXPECT_TRUE(VxModeler::Analyze::area(back.get(), area, 1e-6));
    // Looking along +y, the part behind the plane is 0.5 thick: two faces of 4 and four of 1 make
    // 12. Looking along -y it is 1.5 thick: 8 + 4 · 3 = 20.
    EXPECT_NEAR(area, side > 0 ? 12 : 20, 1e-6);

    std::vector<KelOwner<BODY>> taken, cut;
    // The first way needs the part that was cut off behind the plane, the second one starts from
    // the whole cube again.
    ASSERT_TRUE(cutting.takeSectionSheets(back.get(), taken));
    ASSERT_EQ(cutting.cutBodyWithSectionSheets(cube.get(), cut), Velt::Ok);
    // The cut through the cube is a square of 2 by 2. Centre and normal must agree too, because
    // equal areas alone would not reveal a face that is turned over.
    const Face one = faceOf(taken), other = faceOf(cut);
    EXPECT_NEAR(one.area, 4, 1e-6);
    EXPECT_NEAR(other.area, 4, 1e-6);
    EXPECT_EQ(one.centre, other.centre);
    EXPECT_EQ(one.normal, other.normal);
  }
}

}   // namespace
