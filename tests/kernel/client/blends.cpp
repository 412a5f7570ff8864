// Tests for fillets and chamfers as the drawing requests them.
#include "kernelClient.h"

#include "dbColor.h"
#include "dbTypes.h"
#include "kelEdit.h"

using namespace VxModeler;
using kelclient::BodyPtr;
using kelclient::box;

TEST(KernelBlends, NewFacesTakeTheLookOfTheirNode)
{
  const VxCmColor red = VxCmColor::fromIndex(1), blue = VxCmColor::fromIndex(5);
  const VxArray<double> none;
  VxArray<double> radii;
  radii.append(1);
  // Once with two different colours and once with the same: only in the first case may the new
  // face carry a colour of its own, the second one given.
  for (const bool differs : {true, false})
  {
    const BodyPtr body = box(10, 10, 10);
    VxArray<EDGE*> edges, one;
    VxArray<FACE*> old, blends;
    ASSERT_EQ(Query::getAllEdges(body.get(), edges, false), Velt::Ok);
    ASSERT_EQ(Query::getAllFaces(body.get(), old, false), Velt::Ok);
    one.append(edges[0]);

    VxApp::FilletEdges fillet;
    VxDbKel::BlendAnnotations annotations(body.get(), 1);
    // Must be set before `compute`, as the handler gathers the new faces while they are made.
    fillet.setAnnotationHandler(&annotations);
    bool changed = false;
    ASSERT_EQ(fillet.compute(one, radii, none, none, red, differs ? blue : red, {}, {}, nullptr, &changed), Velt::Ok);
    EXPECT_TRUE(changed);
    ASSERT_EQ(annotations.getAllBlendFaces(blends), Velt::Ok);
    ASSERT_EQ(blends.length(), 1);
    VxCmColor color;
    EXPECT_EQ(VxDbKel::getColor(blends[0], color) == Velt::Ok, differs);
    if (differs)
    {
      EXPECT_EQ(color, blue);
    }
    // Faces that were there before stay without a colour in both passes.
    EXPECT_FALSE(VxDbKel::hasColor(old[0]));

    // `one` still names the edge that the first fillet used up. `changed` is true from that call,
    // so the refusal has to set it back.
    EXPECT_NE(fillet.compute(one, radii, none, none, red, blue, {}, {}, nullptr, &changed), Velt::Ok)
      << "the edge is gone";
    EXPECT_FALSE(changed);
  }
}

TEST(KernelBlends, ChamferMeasuresOnTheBaseFace)
{
  const BodyPtr body = box(10, 10, 10);
  VxArray<FACE*> faces;
  ASSERT_EQ(Query::getAllFaces(body.get(), faces, false), Velt::Ok);
  VxGeChamferParam param;
  param.baseFace = faces[0];
  ASSERT_EQ(Query::getAllFaceEdges(faces[0], param.edges, false), Velt::Ok);
  // The 2 lies on the base face and the 1 on its neighbours. Exchanged, the volume would be 800 +
  // 2 * (100 + 64 + 80) / 3, about 962.7 instead of 965.3, so the check below tells them apart.
  param.baseDist = 2;
  param.otherDist = 1;
  VxArray<VxGeChamferParam> params;
  params.append(param);
  VxApp::ChamferEdges chamfer;
  EXPECT_TRUE(chamfer.preview(params));
  bool changed = false;
  ASSERT_EQ(chamfer.compute(params, {}, {}, {}, {}, &changed), Velt::Ok);
  // A frustum over the uppermost unit: 10 x 10 below, 6 x 6 above.
  EXPECT_NEAR(Topo::VxKelBody(body.get()).getVolume(1e-6), 900 + (100 + 36 + 60) / 3.0, 1e-6);
  EXPECT_EQ(Query::getAllFaces(body.get(), faces, false), Velt::Ok);
  // The six of the box and one for each of the four edges.
  EXPECT_EQ(faces.length(), 10);
}

// Filleting the rim before or after tapering the walls must give the same volume. The engine reports one corner of the rim as made
// from an edge beside it.
TEST(KernelBlends, FilletsAreTheSameBeforeAndAfterATaper)
{
  const auto volume = [](bool leanFirst) {
    const BodyPtr body = box(10, 10, 8);
    // Gathered before any fillet, so that in both orders just the sides of the box are tapered and
    // no blend is named. Top and bottom drop out because their normals are upright.
    std::vector<FACE*> walls;
    for (const Topo::VxKelFace& face : Topo::VxKelBody(body.get()).getFaces())
      if (VxGeVector3d normal; face.getPlanarFaceNormal(normal) && std::abs(normal.z) < 0.5)
        walls.push_back(face.entity());
    const auto lean = [&] {
      const VxGeVector3d up(0, 0, 1);
      EXPECT_EQ(VxApp::taperFaces(walls.data(), walls.size(), up, VxGePoint3d(0, 0, 0), 0.05), Velt::Ok);
    };
    // Looks up the edges anew at each call, since an earlier fillet removes some and makes others.
    // The taper leans the walls about the plane z = 0 but leaves the heights of the edges, so the
    // same height finds them before and after it.
    const auto round = [&](double height, double radius) {   // the edges with their middle at this height
      VxArray<EDGE*> edges;
      VxArray<double> radii, none;
      for (const Topo::VxKelEdge& edge : Topo::VxKelBody(body.get()).getEdges())
        if (std::abs(edge.getMidPoint().z - height) < 1e-3)
          edges.append(edge.entity());
      radii.append(radius);
      bool changed = false;
      EXPECT_EQ(VxApp::FilletEdges().compute(edges, radii, none, none, {}, {}, {}, {}, nullptr, &changed), Velt::Ok);
    };
    if (leanFirst)
      lean();
    round(0, 3);
    round(4, 1);
    if (!leanFirst)
      lean();
    return Topo::VxKelBody(body.get()).getVolume(1e-6);
  };
  EXPECT_NEAR(volume(false), volume(true), 1e-3);
}
