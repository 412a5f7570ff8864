// Tests for bodies that are moved or copied, whose changes fail, or whose changes are rolled back.
#include "../kernelTest.h"

#include "guarded.h"
#include "kelAttribs.h"
#include "kelBase.h"
#include "kelFaceOrder.h"
#include "kelTopo.h"
#include "relocation.h"
#include "runtime.h"
#include "shape/knownBoxes.h"
#include "shape/shapes.h"
#include "tree/attribs.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepGProp.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRep_TEdge.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <Geom_Surface.hxx>
#include <Standard_Failure.hxx>
#include <TopoDS.hxx>

#include "gePlane.h"

#include <algorithm>
#include <csignal>
#include <set>
#include <thread>

using namespace kel;
using namespace kel::test;
using namespace VxModeler;

namespace {

// The volume is signed and would be negative for a body turned inside out, so the mirrored case
// below also checks which way the faces point.
double volumeOf(const Body& body)
{
  GProp_GProps volume;
  BRepGProp::VolumeProperties(shapeOf(body), volume);
  return volume.Mass();
}

// Makes a box with a hole of radius 1 through it, seven faces in all. Each face and edge carries
// its index as an attribute, so that tests can tell whether attributes stay with their entities.
BodyPtr drilledBox()
{
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(10, 6, 4).Shape();
  const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(4, 3, -1), gp::DZ()), 1, 6).Shape();
  BodyPtr body = bodyFrom(engineBoolean(Combine::subtract, box, drill).shape);
  for (Face* face : body->faces)
    setNamingIds(face, {{7, KelAccess::index(*face), 0}});
  for (Edge* edge : body->edges)
    VxApp::attachIntAttribToEntity(edge, "edge", KelAccess::index(*edge));
  return body;
}

// Computes a second hole but leaves the body as it is until the result goes to commit. The hole
// spans x from 7 to 9, clear of the first one and of the wall at x = 10, so it adds exactly one
// face to a drilledBox.
Outcome drilled(const Body& body)
{
  const TopoDS_Shape drill = BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(8, 3, -1), gp::DZ()), 1, 6).Shape();
  return engineBoolean(Combine::subtract, shapeOf(body), drill, Tool::isShape);
}

// Returns addresses, list by list. Equal results therefore mean the same objects in the same
// order, not just similar ones.
std::vector<ENTITY*> partsOf(const Body& body)
{
  std::vector<ENTITY*> parts(body.faces.begin(), body.faces.end());
  parts.insert(parts.end(), body.edges.begin(), body.edges.end());
  parts.insert(parts.end(), body.vertices.begin(), body.vertices.end());
  parts.insert(parts.end(), body.coedges.begin(), body.coedges.end());
  return parts;
}

}   // namespace

TEST(Changes, MovedMirroredAndScaledBodiesKeepTheirEntities)
{
  VxGeMatrix3d oneAxis;
  oneAxis(0, 0) = 2;
  // A volume of 0 marks a matrix that must be refused. Otherwise it is the factor by which the
  // volume grows, 3 * 3 * 3 = 27 for the scaling.
  const struct
  {
    VxGeMatrix3d matrix;
    double volume;
  } cases[] = {
    {VxGeMatrix3d::translation({5, 6, 7}) * VxGeMatrix3d::rotation(1, {1, 2, 3}), 1},
    {VxGeMatrix3d::mirroring(VxGePlane(VxGePoint3d(1, 2, 3), VxGeVector3d(1, 1, 0))), 1},
    {VxGeMatrix3d::scaling(3, {1, 1, 1}), 27},
    {oneAxis, 0},                                   // refused
    {VxGeMatrix3d::translation({0, 0, 1e12}), 0},   // could not be saved at that distance
  };
  for (const auto& c : cases)
  {
    const BodyPtr body = drilledBox();
    const std::vector<ENTITY*> parts = partsOf(*body);
    std::vector<uint32_t> names;
    const double volume = volumeOf(*body);
    ASSERT_EQ(Base::transformBody(body.get(), c.matrix), c.volume > 0);
    EXPECT_NEAR(volumeOf(*body), volume * (c.volume > 0 ? c.volume : 1), 1e-6 * volume * 27);
    std::vector<ENTITY*> after = partsOf(*body), before = parts;
    // Sorting allows the lists to change their order as long as the same objects remain. The loop
    // over the names below still holds each face to its place.
    std::sort(before.begin(), before.end());
    std::sort(after.begin(), after.end());
    EXPECT_EQ(after, before);
    for (size_t i = 0; i < body->faces.size(); ++i)
      EXPECT_EQ(attribsOf(*body->faces[i]).names[0].a, i);
  }
}

// The engine recognises by shared surfaces which faces continue each other. If a moved body lost them, operations could
// fail on it that succeed on the original.
TEST(Changes, MovedBodiesStillShareTheirSurfaces)
{
  // The slot runs across the whole width at x from 4 to 6 and goes from the top down to z = 2. It
  // splits the top into two faces on one plane, which gives the body a shared surface.
  const TopoDS_Shape slot = BRepPrimAPI_MakeBox(gp_Pnt(4, -1, 2), 2, 8, 3).Shape();
  const TopoDS_Shape slotted = engineBoolean(Combine::subtract, shapeOf(*drilledBox()), slot).shape;
  struct Parts
  {
    std::set<Handle(Geom_Surface)> surfaces;
    size_t curves = 0;   // number of pcurves
  };
  const auto partsOf = [](const TopoDS_Shape& shape) {
    Parts parts;
    for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
      parts.surfaces.insert(BRep_Tool::Surface(TopoDS::Face(face)));
    // This counts the edge's whole list of curve representations, which includes its 3D curve, so
    // the total is only good for comparing.
    for (const TopoDS_Shape& edge : entitiesOf(shape, TopAbs_EDGE))
      parts.curves += size_t(Handle(BRep_TEdge)::DownCast(edge.TShape())->Curves().Extent());
    return parts;
  };
  const Parts before = partsOf(slotted);
  // If each face had a surface of its own, the comparisons below would prove nothing about
  // sharing.
  ASSERT_LT(before.surfaces.size(), entitiesOf(slotted, TopAbs_FACE).size());
  gp_Trsf turn, mirror, scale;
  turn.SetRotation(gp_Ax1(gp_Pnt(1, 2, 3), gp_Dir(1, 2, 3)), 1);
  mirror.SetMirror(gp_Ax2(gp_Pnt(1, 2, 3), gp_Dir(1, 1, 0)));
  scale.SetScale(gp_Pnt(1, 2, 3), 25.4);
  for (const gp_Trsf& way : {gp_Trsf(), turn, mirror, scale, mirror * scale})
  {
    const TopoDS_Shape there = transformed(slotted, way).shape;
    const Parts after = partsOf(there);
    EXPECT_EQ(after.surfaces.size(), before.surfaces.size());
    EXPECT_EQ(after.curves, before.curves);
    EXPECT_TRUE(BRepCheck_Analyzer(there).IsValid());
    // Even the identity has to give new surfaces, none of them shared with the original.
    for (const Handle(Geom_Surface) & surface : after.surfaces)
      EXPECT_EQ(before.surfaces.count(surface), 0u);
  }
}

TEST(Changes, CopiesAreTheSameTreeAndStandAlone)
{
  const BodyPtr body = drilledBox();
  const KelUtils::VxKelCopy map(body.get());
  const BodyPtr copy(asBody(map.copiedEntity()));
  ASSERT_TRUE(copy);
  EXPECT_EQ(treeFault(*copy), "");
  const std::string before = describe(*body);
  EXPECT_EQ(describe(*copy), before);
  for (size_t i = 0; i < body->edges.size(); ++i)
  {
    EXPECT_EQ(map.getCopy(body->edges[i]), copy->edges[i]);
    EXPECT_EQ(map.getOriginal(copy->edges[i]), body->edges[i]);
  }
  // The copy changes in both shape and attributes. That its description then differs shows that
  // describe notices such changes, so the equal one of the original means something.
  ASSERT_EQ(commit(*copy, drilled(*copy)), Velt::Ok);
  VxApp::removeIntAttribsFromBody(copy.get(), "edge");
  EXPECT_NE(describe(*copy), before);
  EXPECT_EQ(describe(*body), before);
}

TEST(Changes, FailuresChangeNothing)
{
  const BodyPtr body = drilledBox();
  const std::vector<ENTITY*> parts = partsOf(*body);
  const std::string before = describe(*body);
  // The lambda below captures nothing and can reach the list only because it is static.
  static std::vector<std::wstring> reports;
  setErrFunc([](int, const wchar_t* text, bool) { reports.push_back(text); });

  EXPECT_EQ(commit(*body, guarded("refuse", [] { return failure("too large", Velt::NotApplicable); })),
            Velt::NotApplicable);
  EXPECT_EQ(commit(*body, guarded("throw", []() -> Outcome { throw Standard_Failure("inside"); })),
            Velt::KernelFailure);
#ifndef __SANITIZE_ADDRESS__   // the sanitizer handles such signals itself
  EXPECT_EQ(commit(*body, guarded("fault",
                                  [&]() -> Outcome {
                                    // This object is alive when the signal arrives. The check of
                                    // innermost below demands that it is no longer found there,
                                    // even if its destructor never ran.
                                    const KnownBoxes operands{shapeOf(*body)};
                                    std::raise(SIGSEGV);
                                    return {};
                                  })),
            Velt::KernelFailure);
  EXPECT_EQ(KnownBoxes::innermost(), nullptr) << "nobody ended it";
  // The text for the signal is not compared. Without it the list is the same with and without the
  // sanitizer.
  reports.pop_back();
#endif
  setErrFunc(nullptr);
  EXPECT_EQ(reports, (std::vector<std::wstring>{L"Too large.", L"Inside."}));
  // One face appears twice, eight entries for seven faces, which must be rejected.
  std::vector<FACE*> twice(body->faces.begin(), body->faces.end());
  twice.push_back(twice.front());
  EXPECT_EQ(VxApp::arrangeFaces(body.get(), twice), Velt::InvalidInput);
  EXPECT_EQ(describe(*body), before);
  EXPECT_EQ(partsOf(*body), parts);
}

TEST(Changes, ARollbackScopeUndoesEverythingMadeInside)
{
  const BodyPtr body = drilledBox();
  const std::vector<ENTITY*> parts = partsOf(*body);
  const std::string before = describe(*body);
  const size_t bodies = liveEntities();
  Face* face = nullptr;
  {
    const AutoKelRollback scope(true);
    ASSERT_EQ(commit(*body, drilled(*body)), Velt::Ok);
    // Taken after the commit, this must be a face that the scope created: it survives the inner
    // rollback and is gone after the outer one.
    face = body->faces.back();
    setNamingIds(body->faces[0], {});
    {
      const AutoKelRollback inner(true);
      ASSERT_TRUE(Base::transformBody(body.get(), VxGeMatrix3d::translation({1, 0, 0})));
      ENTITY* copy = nullptr;
      ASSERT_TRUE(Base::copyWithOwner(body.get(), copy));
    }
    // The hole has added parts to the body, yet the count must be the one from before it, so parts
    // of a body are not counted.
    EXPECT_EQ(liveEntities(), bodies);
    EXPECT_TRUE(asFace(face)) << "the inner scope goes back to its own start";
    // One copy is left for the scope to remove. The other is deleted before the scope ends, and
    // the rollback has to cope with that too.
    ENTITY *lost = nullptr, *deleted = nullptr;
    ASSERT_TRUE(Base::copyWithOwner(body.get(), lost));
    ASSERT_TRUE(Base::copyWithOwner(body->edges[0], deleted));
    EXPECT_TRUE(Base::deleteEntity(deleted));
  }
  EXPECT_EQ(liveEntities(), bodies);
  EXPECT_EQ(describe(*body), before);
  EXPECT_EQ(partsOf(*body), parts);
  EXPECT_EQ(treeFault(*body), "");
  EXPECT_FALSE(asFace(face));
}

TEST(Changes, AKeptScopeLeavesItsChangesToTheOneAround)
{
  const BodyPtr body = drilledBox();
  const std::string before = describe(*body);
  const size_t bodies = liveEntities();
  ENTITY* copy = nullptr;
  const auto changeAndKeep = [&] {
    AutoKelRollback scope(true);
    EXPECT_EQ(commit(*body, drilled(*body)), Velt::Ok);
    EXPECT_TRUE(Base::copyWithOwner(body.get(), copy));
    // Without this call the scope would undo its changes at the closing brace.
    scope.keep();
  };
  {
    const AutoKelRollback around(true);
    changeAndKeep();
    EXPECT_NE(describe(*body), before);
  }
  EXPECT_EQ(describe(*body), before);
  EXPECT_EQ(liveEntities(), bodies);
  // No scope is around this time, so the changes stay and the new copy has to be deleted by hand.
  // The copy from the first call went with the outer scope.
  changeAndKeep();
  EXPECT_NE(describe(*body), before);
  EXPECT_TRUE(Base::deleteEntity(copy));
}

TEST(Changes, DeletedEntitiesReturnFailures)
{
  const BodyPtr body = drilledBox();
  Face* wall = body->faces.back();
  Edge* rim = static_cast<Edge*>(Topo::VxKelFace(wall).getOuterLoop().getEdges()[0].entity());
  // The plug covers x from 2 to 6 and y from 1 to 5, and the hole only 3 to 5 and 2 to 4. Uniting
  // them removes the hole's wall and rims, so both pointers taken above now refer to deleted
  // entities, as the calls below need.
  const TopoDS_Shape plug = BRepPrimAPI_MakeBox(gp_Pnt(2, 1, -1), 4, 4, 6).Shape();
  ASSERT_EQ(commit(*body, engineBoolean(Combine::unite, shapeOf(*body), plug, Tool::isShape)), Velt::Ok);
  VxArray<EDGE*> edges;
  EXPECT_EQ(Query::getAllFaceEdges(wall, edges, false), Velt::InvalidInput);
  EXPECT_EQ(Query::getOwningBody(rim), nullptr);
  EXPECT_TRUE(Topo::VxKelEdge(rim).getFaces().empty());
  EXPECT_FALSE(Query::isEntityFace(wall));
  EXPECT_TRUE(shapeOf(static_cast<ENTITY*>(wall)).IsNull());
  VxApp::attachIntAttribToEntity(wall, "late", 1);
  EXPECT_EQ(VxDbKel::removeColor(wall), Velt::InvalidInput);
  EXPECT_FALSE(Base::deleteEntity(wall));
}

TEST(Changes, WiresAndLoosePieces)
{
  // A path of three edges, the middle one in the opposite direction.
  const gp_Pnt points[] = {{0, 0, 0}, {4, 0, 0}, {4, 3, 0}, {0, 3, 0}};
  BRepBuilderAPI_MakeWire path(BRepBuilderAPI_MakeEdge(points[0], points[1]).Edge());
  path.Add(BRepBuilderAPI_MakeEdge(points[2], points[1]).Edge());
  path.Add(BRepBuilderAPI_MakeEdge(points[2], points[3]).Edge());
  const BodyPtr wire = bodyFrom(path.Wire());
  EXPECT_TRUE(Topo::VxKelBody(wire.get()).isWireBody());
  const std::vector<Edge*> edges = wire->edges;
  // The wire runs from (4, 0, 0) to (4, 3, 0), but this edge was made the other way round.
  // Reversing the body below therefore makes the two directions agree.
  EXPECT_EQ(edges[1]->uses[0]->reversed, true);
  EXPECT_EQ(wire->coedges.back()->next, nullptr);

  EDGE *first = nullptr, *last = nullptr;
  ASSERT_TRUE(Base::reverseBody(wire.get()));
  ASSERT_EQ(KelUtils::getWireEntityEdges(wire.get(), first, last), Velt::Ok);
  EXPECT_EQ(first, edges[2]);
  EXPECT_EQ(last, edges[0]);
  EXPECT_EQ(edges[1]->uses[0]->reversed, false);
  EXPECT_EQ(Topo::VxKelVertex(edges[0]->end).getPoint(), VxGePoint3d(4, 0, 0)) << "an edge keeps its own direction";

  VxArray<EDGE*> mixed;
  // The middle edge is put first and has to return to the middle. Which of the outer edges leads
  // is left open.
  for (int i : {1, 0, 2})
    mixed.append(edges[i]);
  ASSERT_EQ(Query::orderWireEdges(mixed), Velt::Ok);
  EXPECT_EQ(mixed[1], edges[1]);
  // The two edges left lie at y = 0 and y = 3 and have no common end.
  mixed.removeAt(1);
  EXPECT_NE(Query::orderWireEdges(mixed), Velt::Ok) << "a gap";

  ENTITY* piece = nullptr;
  ASSERT_TRUE(Base::copyWithOwner(edges[0], piece));
  EXPECT_TRUE(Query::isEntityLine(piece));
  EXPECT_EQ(Query::getOwningBody(piece), nullptr);
  // An edge that belongs to a body cannot be deleted on its own, whereas the loose copy can.
  EXPECT_FALSE(Base::deleteEntity(edges[0]));
  EXPECT_TRUE(Base::deleteEntity(piece));

  const BodyPtr point = bodyFrom(BRepBuilderAPI_MakeVertex(gp_Pnt(1, 2, 3)));
  VxGePoint3d where;
  EXPECT_TRUE(Query::isEntityPoint(point.get(), where));
  EXPECT_EQ(where, VxGePoint3d(1, 2, 3));
}

TEST(Changes, ManyThreadsCopyAndCutTheSameBody)
{
  const BodyPtr body = drilledBox();
  const std::string before = describe(*body);
  std::vector<std::thread> threads;
  std::atomic<int> good{0};
  for (int i = 0; i < 8; ++i)
    threads.emplace_back([&] {
      bool same = true;
      for (int round = 0; round < 20; ++round)
      {
        // All threads read the one body without a lock, and each changes only its own copy. The
        // commit has to stand before the face count, which it raises by one. After a failure &&
        // skips the commits of the remaining rounds.
        const BodyPtr copy(copyBody(*body));
        same = same && commit(*copy, drilled(*copy)) == Velt::Ok && copy->faces.size() == body->faces.size() + 1 &&
               describe(*body) == before;
      }
      good += same;
    });
  // The threads use local variables by reference, so they must end before the result is read and
  // the test returns.
  for (std::thread& thread : threads)
    thread.join();
  EXPECT_EQ(good, 8);
}
