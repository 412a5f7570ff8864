// Tests that saved bodies are restored with their shape, order, attributes and parametrisation.
#include "samples.h"

#include "guarded.h"
#include "kelBase.h"
#include "kelSave.h"
#include "offset/offsets.h"
#include "shape/pcurves.h"
#include "shape/shapes.h"
#include "surf/loft.h"
#include "surf/splineFaces.h"
#include "tree/attribs.h"
#include "vxText.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepGProp.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom2d_Line.hxx>
#include <GeomConvert.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <unistd.h>

#include <fstream>
#include <random>

using namespace kel;
using namespace kel::test;

namespace {

// Adds up the lengths of all edges. With the default arguments the engine counts an edge again for
// each face that uses it, so the result is fit for comparing two shapes of the same structure, not
// as a true length.
double lengthOf(const TopoDS_Shape& shape)
{
  GProp_GProps props;
  BRepGProp::LinearProperties(shape, props);
  return props.Mass();
}

// Compares points at equal parameters, because a face may come back with the right form but a
// shifted parametrisation. Faces and edges are paired by index without a check of their number, so
// other needs at least as many as one, in the same order.
void expectSamePlaces(const Body& one, const Body& other)
{
  for (size_t i = 0; i < one.faces.size(); ++i)
  {
    // Without loops there is no border that limits the parameters, so no places are taken on such
    // a face.
    if (one.faces[i]->loops.empty())
      continue;
    double u1, u2, v1, v2;
    BRepTools::UVBounds(one.faces[i]->shape, u1, u2, v1, v2);
    const Handle(Geom_Surface) before = BRep_Tool::Surface(one.faces[i]->shape);
    const Handle(Geom_Surface) after = BRep_Tool::Surface(other.faces[i]->shape);
    for (double share : {0.1, 0.6})
    {
      // The factor 0.8 keeps the places off the diagonal, so that exchanged parameters show up
      // even on a square range: for 0 to 10 both ways, they are (1, 0.8) and (6, 4.8).
      const double u = u1 + share * (u2 - u1), v = v1 + 0.8 * share * (v2 - v1);
      EXPECT_LT(before->Value(u, v).Distance(after->Value(u, v)), 1e-8) << "face " << i;
    }
  }
  for (size_t i = 0; i < one.edges.size(); ++i)
  {
    double first, last;
    const Handle(Geom_Curve) before = BRep_Tool::Curve(one.edges[i]->shape, first, last);
    // Overwrites first and last, so both curves are evaluated at the range of the restored edge.
    // The start is compared as well as the middle, because a reversed curve could agree in the
    // middle.
    const Handle(Geom_Curve) after = BRep_Tool::Curve(other.edges[i]->shape, first, last);
    EXPECT_LT(before->Value(first).Distance(after->Value(first)), 1e-8) << "edge " << i;
    EXPECT_LT(before->Value((first + last) / 2).Distance(after->Value((first + last) / 2)), 1e-8) << "edge " << i;
  }
}

}   // namespace

TEST(Save, EverythingComesBack)
{
  const size_t before = VxModeler::liveEntities();
  for (const Sample& sample : samples())
  {
    SCOPED_TRACE(sample.name);
    const BodyPtr body = bodyFrom(sample.shape);
    ASSERT_TRUE(body);
    addAttributes(*body);
    const std::string stream = saved({body.get()});
    ASSERT_FALSE(stream.empty());
    // The added text must stay unread: read has to equal the length of the stream alone, so
    // fetching even one byte ahead fails.
    const Restored back = restored(stream + "the owner's data");
    ASSERT_TRUE(back.ok);
    EXPECT_EQ(back.read, stream.size());
    EXPECT_EQ(back.version, 2180);
    ASSERT_EQ(back.bodies.size(), 1u);
    const Body& copy = *back.bodies[0];
    EXPECT_EQ(describe(copy), describe(*body));
    EXPECT_EQ(treeFault(copy), "");
    // The two verdicts are compared with each other, not demanded to be good, so a sample that the
    // analyzer rejects beforehand does not fail here.
    EXPECT_EQ(BRepCheck_Analyzer(copy.shape).IsValid(), BRepCheck_Analyzer(body->shape).IsValid());
    EXPECT_NEAR(lengthOf(copy.shape), lengthOf(body->shape), 1e-7);
    // The sample is picked by its exact name. If it is renamed in samples(), this condition and
    // the one in the checksum test must follow.
    if (sample.name != "whole plane")
    {
      EXPECT_NEAR(areaOf(copy.shape), areaOf(body->shape), 1e-7);
      expectSamePlaces(*body, copy);
    }
    const KelAttribs &own = attribsOf(*body), &read = attribsOf(copy);
    EXPECT_EQ(read.material, own.material);
    EXPECT_EQ(read.visualStyle, own.visualStyle);
    EXPECT_TRUE(read.mapper == own.mapper);
    EXPECT_EQ(restored(saved({back.bodies[0].get()})).bodies.size(), 1u) << "once more";
  }
  // body and back are gone after each round, so a difference here means that an entity was not
  // released.
  EXPECT_EQ(VxModeler::liveEntities(), before);
}

TEST(Save, SeveralEntitiesAndLoosePieces)
{
  const BodyPtr box = bodyFrom(samples()[0].shape);
  addAttributes(*box);
  const Restored back = restored(saved({box.get(), box->faces[2], box->edges[3], box->vertices[4]}));
  ASSERT_EQ(back.entities.size(), 4u);
  EXPECT_TRUE(asBody(back.entities[0]));
  ASSERT_TRUE(asFace(back.entities[1]));
  ASSERT_TRUE(asEdge(back.entities[2]));
  ASSERT_TRUE(asVertex(back.entities[3]));
  // The colours tell which piece came back: faces[2] has 1002, edges[3] has 2003 and vertices[4]
  // has 3004, so a mix-up of kind or index shows.
  EXPECT_EQ(attribsOf(*back.entities[1]).color, 1002u);
  EXPECT_EQ(attribsOf(*back.entities[2]).color, 2003u);
  EXPECT_EQ(attribsOf(*back.entities[3]).color, 3004u);
  // An edge that comes along as the border of a loose face has no colour, unlike the edge that was
  // saved in its own right.
  EXPECT_EQ(attribsOf(*asFace(back.entities[1])->loops[0]->first->edge).color, std::nullopt);

  // One null or one loop spoils the whole call: the result is empty although the box beside it
  // could be saved. An empty list gives the same.
  EXPECT_EQ(saved({box.get(), nullptr}), "");
  EXPECT_EQ(saved({box.get(), box->loops[0]}), "");
  EXPECT_EQ(saved({}), "");
}

TEST(Save, SharedAttributesStayShared)
{
  const BodyPtr box = bodyFrom(samples()[0].shape);
  const auto set = std::make_shared<const KelAttribs>(KelAttribs{7, {}, {}, {}, {}, {}, {}, 2, false});
  for (Face* face : box->faces)
    KelAccess::attribs(*face) = set;
  const Restored back = restored(saved({box.get()}));
  ASSERT_TRUE(back.ok);
  const std::vector<Face*>& faces = back.bodies[0]->faces;
  // Compares the pointers, not the contents, since faces with equal but separate sets would no
  // longer share them.
  EXPECT_EQ(KelAccess::attribs(*faces[0]), KelAccess::attribs(*faces[5]));
  EXPECT_EQ(attribsOf(*faces[0]).endCap, 0) << "what only the latest operation means is not filed";
  EXPECT_TRUE(attribsOf(*faces[0]).mergeable);
  EXPECT_FALSE(attribsOf(*faces[0]).origin);
}

TEST(Save, FilesInBothForms)
{
  const BodyPtr body = bodyFrom(samples()[9].shape);
  addAttributes(*body);
  ENTITY* const entities[] = {body.get()};
  // Despite its name, this is the path of a file. The two escaped bytes are one accented letter in
  // UTF-8, which tests paths outside ASCII, and the process number keeps parallel runs apart.
  const std::string folder = ::testing::TempDir() + "kernelSave\xc3\xa9" + std::to_string(getpid());
  const VxString path = vxFromUtf8(folder.c_str());
  for (const bool binary : {true, false})
  {
    ASSERT_EQ(VxModeler::VxApp::saveEntities(entities, 1, path, L"Tests", binary, 25.4, 1, 6), Velt::Ok);
    std::ifstream file(folder, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    if (!binary)
    {
      EXPECT_EQ(bytes.substr(0, bytes.find('\n')), "106");
      EXPECT_EQ(bytes.find_first_of(",\t"), std::string::npos);
      // Lengths are taken without the line end. The longest line must have exactly 76 characters,
      // so both longer lines and needlessly short ones fail.
      size_t longest = 0;
      for (size_t at = 0, end; (end = bytes.find('\n', at)) != std::string::npos; at = end + 1)
        longest = std::max(longest, end - at);
      EXPECT_EQ(longest, 76u);
      // Other programs may use other line ends.
      for (size_t at = 0; (at = bytes.find('\n', at)) != std::string::npos; at += 2)
        bytes.insert(at, "\r");
      // The temporary stream is closed at the end of this statement, so the file is complete
      // before it is restored.
      std::ofstream(folder, std::ios::binary) << bytes;
    }
    VxArray<ENTITY*> back;
    int version = 0;
    // The flag has the opposite sense of the one in saveEntities: here true stands for text, hence
    // the negation.
    ASSERT_EQ(VxModeler::VxApp::restoreEntities(back, path, !binary, 0, &version), Velt::Ok);
    ASSERT_EQ(back.length(), 1);
    const BodyPtr copy(asBody(back[0]));
    EXPECT_EQ(version, 16);
    EXPECT_EQ(describe(*copy), describe(*body));
    // The call takes no body, so it must follow the restore it asks about, before the failing one
    // below.
    double scale = 0;
    EXPECT_TRUE(VxModeler::getLastRestoredBodyFileScaleInfo(scale));
    EXPECT_EQ(scale, 25.4);

    // back still holds the pointer from the successful restore, so a length of 0 shows that a
    // failed one empties the array.
    std::ofstream(folder, std::ios::binary) << bytes.substr(0, bytes.size() / 2);
    EXPECT_EQ(VxModeler::VxApp::restoreEntities(back, path, !binary, 0, nullptr), Velt::RestoreFailed);
    EXPECT_EQ(back.length(), 0);
  }
  std::remove(folder.c_str());
  VxArray<ENTITY*> none;
  EXPECT_EQ(VxModeler::VxApp::restoreEntities(none, path, true, 0, nullptr), Velt::CannotOpenFile);
  EXPECT_EQ(VxModeler::VxApp::saveEntities(entities, 1, vxFromUtf8((folder + "/no/such").c_str()), L"", true, 1, 0, 0),
            Velt::CannotOpenFile);
}

// At the apex of such a loft, the engine creates a trimmed offset of a trimmed surface.
TEST(Save, OffsetsOfPointedLofts)
{
  const TopoDS_Shape foot = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(gp_Circ(gp::XOY(), 4))).Wire(),
                     tip = BRepBuilderAPI_MakeVertex(gp_Pnt(0, 0, 6)).Vertex();
  const TopoDS_Shape sheet = loft({{foot, {}}, {tip, {}}}, {}).shape;
  for (const double distance : {-0.5, 0.5})
  {
    const Outcome moved = offsetSheet(sheet, distance);
    ASSERT_EQ(moved.status, Velt::Ok) << moved.why;
    // The temporary BodyPtr lives until the end of the full expression, so the raw pointer is
    // valid while saved() runs.
    const Restored back = restored(saved({bodyFrom(moved.shape).get()}));
    ASSERT_TRUE(back.ok);
    EXPECT_NEAR(areaOf(back.bodies[0]->shape), areaOf(moved.shape), 1e-7);
  }
}

// A face that begins at the seam of its surface, with an edge that has a pcurve on both sides of the seam.
TEST(Save, SplinesBesideASeam)
{
  const Handle(Geom_Surface) pipe = GeomConvert::SurfaceToBSplineSurface(
    new Geom_RectangularTrimmedSurface(new Geom_CylindricalSurface(gp::XOY(), 2), 0., 2 * M_PI, 0., 5.));
  const TopoDS_Face half = BRepBuilderAPI_MakeFace(pipe, 0, M_PI, 0, 5, Precision::Confusion());
  // The edge at the seam gets one pcurve at u = 2π and one at u = 0. Both run in the same
  // direction at the same speed and so describe the same line in space.
  for (const TopoDS_Shape& edge : entitiesOf(half, TopAbs_EDGE))
    if (parameterBoundOf(TopoDS::Edge(edge), half) == 0)
      BRep_Builder().UpdateEdge(TopoDS::Edge(edge), new Geom2d_Line({2 * M_PI, 0}, {0, 1}),
                                new Geom2d_Line({0, 0}, {0, 1}), half, Precision::Confusion());
  for (const Outcome& outcome :
       {convertFacesToSplines(half),
        replaceSurface(half, Handle(Geom_BSplineSurface)::DownCast(pipe->Translated({1, 0, 0})))})
  {
    const Restored back = restored(saved({bodyFrom(outcome.shape).get()}));
    ASSERT_TRUE(back.ok);
    // Half the wall of a cylinder with radius 2 and height 5 has the area π · 2 · 5. Moving the
    // surface by 1 along x does not change it.
    EXPECT_NEAR(areaOf(back.bodies[0]->shape), 10 * M_PI, 1e-6);
  }
}

TEST(Save, ReadsNothingBehindAFailedSave)
{
  // A failed save leaves four zeros, followed by the owner's data.
  const Restored back = restored(std::string(4, '\0') + "the owner's data");
  EXPECT_FALSE(back.ok);
  EXPECT_EQ(back.read, 4u);

  const BodyPtr box = bodyFrom(samples()[0].shape);
  ENTITY* const entities[] = {box.get()};
  int calls = 0;
  EXPECT_FALSE(VxModeler::Base::saveEntities(
    entities, 1, [&](const void*, int) { return ++calls > 1 ? Velt::FileError : Velt::Ok; }, L"", 1, 0, 0))
    << "a write that fails is no success";
  // The first write succeeds and the second is refused. A count of 2 shows that nothing more is
  // written after the refusal.
  EXPECT_EQ(calls, 2);
}

TEST(CheckSum, TellsChangedFromMoved)
{
  using Diff = VxModeler::Debug::EntityDiffType;
  const auto compare = [](Body& body, const std::string& sum) {
    // Starts with a value that most of the comparisons below do not expect, so a call that forgets
    // to set it is noticed.
    Diff difference = Diff::changed;
    const bool same = VxModeler::Debug::areSameEntities(body, sum, difference);
    EXPECT_EQ(same, difference == Diff::same);
    return difference;
  };
  VxGeMatrix3d turn, far;
  turn.setToRotation(M_PI / 2, VxGeVector3d::kZAxis, VxGePoint3d(2, 2, 2));
  // Near 3e6, neighbouring doubles are about 5e-10 apart, so the sum has to tolerate the rounding
  // of coordinates far from the origin.
  far.setToTranslation(VxGeVector3d(3e6, -2e6, 1e3));
  for (const Sample& sample : samples())
  {
    SCOPED_TRACE(sample.name);
    if (sample.name == "whole plane")
      continue;
    const BodyPtr body = bodyFrom(sample.shape);
    const std::string sum = VxModeler::Debug::getEntityCheckSum(*body);
    EXPECT_EQ(compare(*restored(saved({body.get()})).bodies[0], sum), Diff::same);
    // The changes add up on the same body, while sum stays that of the body before the first of
    // them.
    ASSERT_TRUE(VxModeler::Base::transformBody(body.get(), turn));
    EXPECT_EQ(compare(*body, sum), Diff::moved);
    ASSERT_TRUE(VxModeler::Base::transformBody(body.get(), far));
    EXPECT_EQ(compare(*body, sum), Diff::moved);
    // A point has no size, so scaling would merely move it.
    if (sample.name == "point")
      continue;
    VxGeMatrix3d grow;
    // A length of 10 becomes 10.001, which must count as a change and not as rounding.
    grow.setToScaling(1.0001, VxGePoint3d::kOrigin);
    ASSERT_TRUE(VxModeler::Base::transformBody(body.get(), grow));
    EXPECT_EQ(compare(*body, sum), Diff::changed);
    EXPECT_EQ(compare(*body, "4 5 6"), Diff::changed);
  }
}

// The engine may leave pcurves on edges that belong to a plane elsewhere. They are not needed and must not prevent
// saving.
TEST(Save, StrayCurvesOnPlanesDoNoHarm)
{
  const TopoDS_Shape shape = BRepPrimAPI_MakeCylinder(2, 5).Shape(), none = BRepPrimAPI_MakeBox(1, 1, 1).Shape();
  // For a plane, the engine computes a pcurve if none is stored. The last argument tells the two
  // apart, and a computed curve is returned as null here.
  const auto keptOn = [&](const TopoDS_Shape& face, const TopoDS_Shape& edge) {
    double first = 0, last = 0;
    bool isKept = false;
    const Handle(Geom2d_Curve) curve =
      BRep_Tool::CurveOnSurface(TopoDS::Edge(edge), TopoDS::Face(face), first, last, &isKept);
    return isKept ? curve : Handle(Geom2d_Curve)();
  };
  int kept = 0;
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
    if (BRepAdaptor_Surface(TopoDS::Face(face)).GetType() == GeomAbs_Plane)
    {
      const TopoDS_Shape rim = entitiesOf(face, TopAbs_EDGE)[0];
      const Handle(Geom2d_Curve) right = keptOn(face, rim);
      ASSERT_FALSE(right.IsNull());
      dropStrayPcurves(shape, none);
      // The handles must be equal, so the fitting pcurve has to remain the same object.
      EXPECT_EQ(keptOn(face, rim), right);
      BRep_Builder().UpdateEdge(TopoDS::Edge(rim), Handle(Geom2d_Curve)::DownCast(right->Translated(gp_Vec2d(9, 0))),
                                TopoDS::Face(face), Precision::Confusion());
      // Only the first cap is cleaned. There kept goes from 0 to 1 and the shifted pcurve must
      // vanish; at the second cap it goes from 1 to 2 and the pcurve stays, so that saving below
      // meets a stray one.
      if (kept++ == 0)
        dropStrayPcurves(shape, none);
      EXPECT_EQ(keptOn(face, rim).IsNull(), kept == 1);
    }
  EXPECT_EQ(kept, 2);

  Outcome outcome;
  outcome.shape = shape;
  BODY* made = nullptr;
  ASSERT_EQ(create(made, std::move(outcome)), Velt::Ok);
  const BodyPtr body(asBody(made));
  const Restored back = restored(saved({made}));
  ASSERT_TRUE(back.ok);
  EXPECT_EQ(back.bodies[0]->faces.size(), 3u);
}

// Saved results of booleans must always be accepted when they are restored.
TEST(Save, CombinedBodiesComeBackTheSame)
{
  // The fixed seed repeats the same bodies in each run, and the trace tells the number of a
  // failing one. An added or removed call of pick changes all bodies after it.
  std::mt19937 random(7);
  const auto pick = [&](int limit) { return int(random() % unsigned(limit)); };
  const auto part = [&]() -> TopoDS_Shape {
    const gp_Dir directions[] = {gp::DX(), gp::DY(), gp::DZ(), gp_Dir(1, 2, 3)};
    const gp_Ax2 place(gp_Pnt(pick(6), pick(6), pick(6)), directions[pick(4)]);
    const double size = 2 + pick(4);
    switch (pick(5))
    {
    case 0: return BRepPrimAPI_MakeBox(place, size, size + 1, size + 2).Shape();
    case 1: return BRepPrimAPI_MakeCylinder(place, size / 2, size + 3).Shape();
    // The radii must differ for a cone. They do, since size / 2 is at least 1 and the other radius
    // is 0 or 0.5.
    case 2: return BRepPrimAPI_MakeCone(place, size / 2, 0.5 * pick(2), size + 2).Shape();
    case 3: return BRepPrimAPI_MakeSphere(place, size / 1.5).Shape();
    }
    // With a size from 2 to 5 and a tube of radius 1, the ring stays clear of its own axis.
    return BRepPrimAPI_MakeTorus(place, size, 1).Shape();
  };
  constexpr int kTries = 40;
  int combined = 0;
  for (int i = 0; i < kTries; ++i)
  {
    SCOPED_TRACE(i);
    TopoDS_Shape shape = part();
    for (int steps = 1 + pick(3); steps > 0; --steps)
    {
      const TopoDS_Shape tool = part();
      constexpr Combine operations[] = {Combine::unite, Combine::subtract, Combine::intersect};
      const Combine operation = operations[pick(3)];
      const Outcome next = guarded("boolean", [&] { return engineBoolean(operation, shape, tool); });
      // A failed or invalid result is dropped and the next step goes on with the former shape,
      // since saving is tested here and not the booleans.
      if (next.status == Velt::Ok && BRepCheck_Analyzer(next.shape).IsValid())
        shape = next.shape;
    }
    Outcome outcome;
    outcome.shape = shape;
    BODY* made = nullptr;
    if (create(made, std::move(outcome)) != Velt::Ok || !made)
      continue;
    ++combined;
    const BodyPtr body(asBody(made));
    addAttributes(*body);
    const Restored back = restored(saved({made}));
    ASSERT_TRUE(back.ok);
    EXPECT_EQ(describe(*back.bodies[0]), describe(*body));
  }
  // Tries without a body are skipped above, so this keeps the test from passing with little or
  // nothing compared.
  EXPECT_GT(combined, kTries / 2);
}
