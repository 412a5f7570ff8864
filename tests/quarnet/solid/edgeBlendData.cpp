// Tests of blends as commands prepare them: collected, previewed, and computed.
#include "solid/edgeBlendData.h"

#include "../modelledSolids.h"
#include "assocPersSubent.h"
#include "giRecorder.h"

namespace {

using EdgeBlendData = KernelTest;
using kelclient::BodyPtr;

// A rounded edge loses its corner square less a quarter disc, which at radius 1 is 1 - pi / 4 per
// unit of length. Over 10 units that is 2.146, so about 997.854 remains of the cube.
const double rounded = 1000 - 10 * (1 - pi / 4);

// Both callbacks write into one string, so that a single comparison covers their order, their
// number and the count of blend faces.
struct Listener : IVxDbAssocPersSubentManagerReevaluateCallback
{
  std::string calls;
  void preReevaluateBlend(VxDbKel::BlendAnnotations* annotations) override { calls += annotations ? "before " : "?"; }
  void reevaluateBlend(VxDbKel::BlendAnnotations* annotations) override
  {
    VxArray<FACE*> faces;
    annotations->getAllBlendFaces(faces);
    calls += "after " + std::to_string(faces.length());
  }
};

// The values are all 1 because the test depends on the lengths of the arrays, not on their
// contents.
VxArray<double> numbers(int count)
{
  VxArray<double> values;
  for (int i = 0; i < count; ++i)
    values.append(1);
  return values;
}

}   // namespace

TEST_F(EdgeBlendData, PreviewsChangeNothing)
{
  const BodyPtr cube = kelclient::box(10, 10, 10);
  VxArray<EDGE*> edges;
  VxModeler::Query::getAllEdges(cube.get(), edges, false);
  Listener listener;
  VxDbKel::VxGeFilletData fillet;
  EXPECT_EQ(fillet.body(), nullptr);
  EXPECT_EQ(fillet.preview(), nullptr);
  EXPECT_EQ(fillet.compute(), Velt::InvalidInput);
  fillet.setPersSubentManagerReevaluateCallback(&listener);
  fillet.addEdge(edges[0]);
  // The radius exceeds the side of the cube, so the computation fails after the first callback and
  // before the second.
  fillet.addRadius(10.5);
  EXPECT_EQ(fillet.body(), cube.get());
  EXPECT_EQ(fillet.compute(), Velt::KernelFailure);
  EXPECT_EQ(listener.calls, "before ");
  fillet.updateRadius(1);
  EXPECT_EQ(fillet.setSetbacks(numbers(2), numbers(3)), Velt::InvalidInput);
  EXPECT_NEAR(volumeOf(fillet.preview()), rounded, 1e-3);
  EXPECT_NEAR(volumeOf(cube.get()), 1000, 1e-6);
  // The failed attempt has left "before " in the string, which would spoil the next comparison.
  listener.calls.clear();
  EXPECT_EQ(fillet.compute(), 0);
  EXPECT_EQ(listener.calls, "before after 1");
  EXPECT_NEAR(volumeOf(cube.get()), rounded, 1e-3);
  EXPECT_FALSE(fillet.isModified());
}

TEST_F(EdgeBlendData, ChamfersOfSeveralSizes)
{
  const BodyPtr cube = kelclient::box(10, 10, 10);
  const FACE* const top = VxModeler::Topo::VxKelBody(cube.get()).getFaceAt(0).entity();
  VxArray<EDGE*> edges;
  VxModeler::Query::getAllFaceEdges(top, edges, false);
  VxDbKel::VxGeChamferData chamfer;
  EXPECT_EQ(chamfer.preview(), nullptr);
  chamfer.addEdge(edges[0], const_cast<FACE*>(top), 1, 1);
  chamfer.addEdge(edges[2], const_cast<FACE*>(top), 2, 1);
  // The cuts remove 1 * 1 / 2 * 10 = 5 and 2 * 1 / 2 * 10 = 10.
  EXPECT_NEAR(volumeOf(chamfer.preview()), 985, 1e-3);
  chamfer.updateOtherDistance(2);
  chamfer.updateBaseDistance(1);
  EXPECT_EQ(chamfer.compute(), 0);
  // The new distances hold for both edges, so each loses 1 * 2 / 2 * 10 = 10.
  EXPECT_NEAR(volumeOf(cube.get()), 980, 1e-3);
  chamfer.reset();
  EXPECT_EQ(chamfer.compute(), Velt::InvalidInput);
}

TEST_F(EdgeBlendData, PreviewsAreDrawnInTheirOwnStyle)
{
  VxDbKel::VxDbFilletPreview preview;
  VxDbDatabase drawing;
  VxGiRecorder empty, picture;
  EXPECT_TRUE(empty.draw(&preview));
  EXPECT_TRUE(empty.records().empty());
  preview.setBody(kelclient::box(10, 10, 10).get());
  preview.setBody(kelclient::box(10, 20, 30).get());
  EXPECT_TRUE(picture.regenType(3).database(&drawing).draw(&preview));
  EXPECT_TRUE(picture.complaints().empty());
  EXPECT_TRUE(picture.extents().maxPoint().isEqualTo({5, 10, 15})) << "only the latest body is shown";
  ASSERT_FALSE(picture.records().empty());
  // A record without a style of its own counts as type 0 and fails the comparison, instead of an
  // empty optional being read.
  const std::optional<VxGiVisualStyle> style = picture.records()[0].traits.styleOverride;
  EXPECT_EQ(style ? style->type() : 0, 5);
}
