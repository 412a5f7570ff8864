// Tests for drawing bodies: the graphics, their markers and appearance, and the graphics cache.
#include "kernelClient.h"

#include "kelDraw.h"
#include "kelMeasure.h"

#include "dbConvert.h"
#include "dbDatabase.h"
#include "geCurve.h"
#include "giMarker.h"
#include "giRecorder.h"

#include <atomic>
#include <map>
#include <set>
#include <thread>

using namespace VxModeler;
using namespace kelclient;

namespace {

// Holds one graphics cache for the length of a test. The pointer is already null when the
// constructor body runs, as member initialisers come first, so insure starts from null. A copy of
// this struct would hand the same pointer to dispose twice, so pass on only the inner pointer, as
// the tests do.
struct Cache
{
  Cache() { Draw::BodyGraphicsCacheManager::insure(cache); }
  ~Cache() { Draw::BodyGraphicsCacheManager::dispose(cache); }
  Draw::BodyGraphicsCache* cache = nullptr;
};

// Draws into a fresh recorder with the body colour (1, 2, 3) and returns what was recorded. The
// check is an EXPECT because an ASSERT cannot be used in a function that returns a value; after a
// failed draw the caller still gets the picture as it stands.
VxGiRecorder drawn(const BODY* body, int regenType, Draw::BodyGraphicsCache* cache = nullptr, int primitive = 0)
{
  VxGiRecorder picture;
  picture.regenType(regenType);
  EXPECT_TRUE(Draw::worldDrawBody(body, &picture.worldDraw(), VxCmEntityColor(1, 2, 3), VxDbObjectId(), cache, nullptr,
                                  false, primitive, false, 0, nullptr, VxDbObjectId(), 5));
  return picture;
}

// The raw pointer goes straight into a BodyPtr, so the caller owns the sphere, which is centred on
// the origin.
BodyPtr ball(double radius)
{
  BODY* body = nullptr;
  EXPECT_EQ(VxApp::sphere(VxGePoint3d(), radius, body), Velt::Ok);
  return BodyPtr(body);
}

// Averages the points of all records. A point that several records share counts once for each of
// them, so the result is the centre of the body only where the points are spread evenly about it,
// as for a box. The picture must hold at least one point, as the sum is divided by their number.
VxGePoint3d middleOf(const VxGiRecorder& picture)
{
  VxGeVector3d sum;
  int count = 0;
  for (const VxGiRecord& item : picture.records())
    for (const VxGePoint3d& point : item.points)
    {
      // Points cannot be added, so each is taken as its offset from the origin and the mean offset
      // is added back at the end.
      sum += point - VxGePoint3d();
      ++count;
    }
  return VxGePoint3d() + sum / count;
}

}   // namespace

// Counts the markers that each way of drawing gives for a box, then follows each marker back to
// its entity and measures that the entity passes through the recorded point. Counting alone would
// not notice markers that were swapped between two faces.
TEST(KernelDrawing, everyPartOfABoxHasItsMarker)
{
  const BodyPtr body = box(2, 3, 4);
  struct Case
  {
    int type, faces, edges, vertices;
  };
  // A box has 6 faces, 12 edges and 8 vertices. The wireframe shows edges and vertices, the shaded
  // and hidden line pictures show faces and edges, and the last two types show edges alone.
  for (const Case& one :
       {Case{VxGi::kWireframe, 0, 12, 8}, Case{VxGi::kShaded, 6, 12, 0}, Case{VxGi::kHiddenLines, 6, 12, 0},
        Case{VxGi::kEdgesOnly, 0, 12, 0}, Case{VxGi::kEdgesForAllViews, 0, 12, 0}})
  {
    SCOPED_TRACE(one.type);
    // The primitive index 7 is packed into the markers and read back below. A value other than the
    // default 0 shows that it really gets through.
    const VxGiRecorder picture = drawn(body.get(), one.type, nullptr, 7);
    EXPECT_EQ(int(picture.markers(SolidGsMarker::kFace).size()), one.faces);
    EXPECT_EQ(int(picture.markers(SolidGsMarker::kEdge).size()), one.edges);
    EXPECT_EQ(int(picture.markers(SolidGsMarker::kVertex).size()), one.vertices);
    // Turns the type and index unpacked from a marker back into an entity of this body.
    BodySubentIds ids(body.get());
    for (const VxGiRecord& item : picture.records())
    {
      // Only the records of vertices, which are drawn as points, may be flagged as selection
      // geometry; faces and edges are part of the visible picture.
      EXPECT_EQ(item.traits.isSelectionGeometry, item.kind == VxGiRecord::Points);
      // Markers and points run in parallel: marker i belongs to point i of the same record.
      for (size_t i = 0; i < item.markers.size(); ++i)
      {
        const Int64 marker = item.markers[i];
        EXPECT_EQ(SolidGsMarker::primitiveIndexFromGsMarker(marker), 7);
        // The marker must identify the entity that lies at this point.
        const ENTITY* part = ids.kelSubentPtr(
          VxDbSubentId(SolidGsMarker::gsMarkerType(marker), Int64(SolidGsMarker::faceMarkerToIndex(marker))));
        // Stops the test here, since the next check dereferences the entity.
        ASSERT_TRUE(part);
        double distance;
        VxGePoint3d closest;
        ASSERT_TRUE(Geom::distance(*part, item.points[i], distance, closest));
        EXPECT_LT(distance, 1e-6);
      }
    }
    EXPECT_TRUE(picture.complaints().empty());
  }

  // The switch returns its former state and takes no body or cache, so it outlives this picture.
  // It is false at first, and putting it back must return true. The check between is an EXPECT, so
  // the switch is restored even if the count is wrong.
  const bool before = Draw::disableDrawingVertexMarkers(true);
  EXPECT_FALSE(before);
  EXPECT_EQ(int(drawn(body.get(), VxGi::kWireframe).markers(SolidGsMarker::kVertex).size()), 0);
  EXPECT_TRUE(Draw::disableDrawingVertexMarkers(before));

  VxArray<VxGePoint3d> points;
  VxArray<Int64> markers;
  // Asks for the vertices of a single subentity. Four points with a marker each are the corners of
  // one side of the box.
  ASSERT_EQ(getKelVertexData(nullptr, body.get(), VxDbSubentId(1, 1), points, markers), Velt::Ok);
  EXPECT_EQ(points.length(), 4);
  EXPECT_EQ(markers.length(), 4);
}

// One face has a colour of its own and the others none. The recorder's traits are set by hand
// before drawing, because the drawing code changes them for each part and must put them back.
TEST(KernelDrawing, facesHaveTheirColourAndTraitsAreRestored)
{
  const BodyPtr body = box(1, 1, 1);
  const Topo::VxKelFace red = Topo::VxKelBody(body.get()).getFaceAt(2);
  ASSERT_EQ(VxDbKel::setColor(red.entity(), VxCmEntityColor(255, 0, 0), false), Velt::Ok);
  VxGiRecorder picture;
  // This is a reference to the recorder's own traits, so the checks at the end see the state that
  // drawing left behind.
  VxGiSubEntityTraits& traits = picture.regenType(VxGi::kShaded).worldDraw().subEntityTraits();
  // The colour and marker differ from those used for the body, so a value left over from drawing
  // would show up.
  traits.setTrueColor(VxCmEntityColor(9, 9, 9));
  traits.setSelectionMarker(77);
  // Calls the drawing function directly, since the helper makes its own recorder and would leave
  // no chance to set the traits first.
  ASSERT_TRUE(Draw::worldDrawBody(body.get(), &picture.worldDraw(), VxCmEntityColor(1, 2, 3), VxDbObjectId(), nullptr,
                                  nullptr, false, 0, false, 0, nullptr, VxDbObjectId(), 5));
  // Faces are counted from 0 in the body but from 1 in markers, so the face got with index 2 has
  // the marker index 3. Records with another marker, the edges of the red face among them, keep
  // the body colour.
  for (const VxGiRecord& item : picture.records())
    EXPECT_EQ(item.traits.color, item.traits.marker == SolidGsMarker::indexToFaceMarker(3, 0)
                                   ? VxCmEntityColor(255, 0, 0)
                                   : VxCmEntityColor(1, 2, 3));
  EXPECT_EQ(traits.trueColor(), VxCmEntityColor(9, 9, 9));
  EXPECT_EQ(traits.selectionMarker(), 77);
  EXPECT_EQ(traits.drawFlags(), 0u);
}

// Checks both signs of outwardness on a sphere about the origin: the normals at the vertices and
// the turning sense of the triangles.
TEST(KernelDrawing, shellsFaceOutward)
{
  const BodyPtr body = ball(2);
  const VxGiRecorder picture = drawn(body.get(), VxGi::kShaded);
  ASSERT_EQ(picture.records().size(), 1u);   // no edges, no vertices
  const VxGiRecord& shell = picture.records()[0];
  // On a sphere of radius 2 about the origin the outward normal at point p is p / 2. Twice the
  // normal less p must therefore vanish; an inward normal would leave a vector of length 4.
  for (size_t i = 0; i < shell.points.size(); ++i)
    EXPECT_LT((shell.vertices.normals[int(i)] * 2 - (shell.points[i] - VxGePoint3d())).length(), 1e-6);
  // The list is read in groups of four, a corner count followed by three indices, so the step of 4
  // holds only while the shell consists of triangles.
  for (size_t i = 0; i < shell.faceList.size(); i += 4)
  {
    // Corners are numbered 1 to 3 here, since position 0 of a group is the count.
    const auto at = [&](size_t corner) { return shell.points[size_t(shell.faceList[i + corner])]; };
    // The cross product of two sides points to where the triangle turns anticlockwise. With the
    // centre at the origin, a positive product with a corner means that this is outward.
    EXPECT_GT((at(2) - at(1)).crossProduct(at(3) - at(1)).dotProduct(at(1) - VxGePoint3d()), 0);
  }
}

// A sphere has no edges, so its wireframe consists of isolines only, and counting records counts
// those lines.
TEST(KernelDrawing, linesOnCurvedFaces)
{
  const BodyPtr body = ball(2);
  Cache cache;
  EXPECT_EQ(drawn(body.get(), VxGi::kWireframe, cache.cache).records().size(), 8u);
  // The same cache has just served the picture with eight lines, so the override must also replace
  // what was drawn before. Three lines in one direction and none in the other make 3 records.
  Draw::BodyGraphicsCacheManager::setIsOverridingIsolines(cache.cache, true, 3, 0);
  EXPECT_EQ(drawn(body.get(), VxGi::kWireframe, cache.cache).records().size(), 3u);

  const VxGiViewport from = VxGiViewport::along(VxGeVector3d(1, 2, 3), VxGeVector3d(0, 0, 1));
  VxGiRecorder view;
  // What depends on the view is drawn separately. For a sphere this is one curve, its outline.
  ASSERT_TRUE(Draw::vportDrawBody(body.get(), &view.viewport(&from).viewportDraw(), VxCmEntityColor(1, 2, 3),
                                  cache.cache, false, 0, false, nullptr, VxDbObjectId()));
  ASSERT_EQ(view.records().size(), 1u);
  // The outline belongs to no edge, so it carries the marker of the sphere's only face.
  EXPECT_EQ(view.records()[0].traits.marker, SolidGsMarker::indexToFaceMarker(1, 0));
  // Seen along a direction, the outline of a sphere is the great circle at right angles to it.
  // With the centre at the origin, the product of each point with the direction must be 0.
  for (const VxGePoint3d& point : view.records()[0].points)
    EXPECT_NEAR((point - VxGePoint3d()).dotProduct(VxGeVector3d(1, 2, 3)), 0, 1e-6);
}

// Uses the middle of the picture to tell where the body was drawn. The steps build on each other:
// each one starts from the cache and the place of the body that the step before left.
TEST(KernelDrawing, theCacheFollowsTheBody)
{
  for (int type : {VxGi::kWireframe, VxGi::kShaded})
  {
    const BodyPtr body = box(2, 2, 2);
    Cache cache, copied;
    EXPECT_LT(middleOf(drawn(body.get(), type, cache.cache)).distanceTo({0, 0, 0}), 1e-9);

    // The rotation is applied first, about the origin, and then the shift, so the centre ends at
    // (5, 0, 0). In the other order it would end near (2.7, 4.2, 0).
    const VxGeMatrix3d move = VxGeMatrix3d::translation({5, 0, 0}) * VxGeMatrix3d::rotation(1, {0, 0, 1});
    ASSERT_TRUE(Base::transformBody(body.get(), move));
    // The body has moved already; this tells the cache to move its graphics by the same matrix.
    Draw::BodyGraphicsCacheManager::transform(cache.cache, move);
    EXPECT_LT(middleOf(drawn(body.get(), type, cache.cache)).distanceTo({5, 0, 0}), 1e-9);

    Draw::BodyGraphicsCacheManager::copyFrom(copied.cache, cache.cache, body.get(), body.get());
    EXPECT_LT(middleOf(drawn(body.get(), type, copied.cache)).distanceTo({5, 0, 0}), 1e-9);

    // Even if the cache is not notified of a transformation, or is notified of a different one, the body must be drawn
    // where it is.
    ASSERT_TRUE(Base::transformBody(body.get(), VxGeMatrix3d::translation({0, 3, 0})));
    EXPECT_LT(middleOf(drawn(body.get(), type, cache.cache)).distanceTo({5, 3, 0}), 1e-9);
    ASSERT_TRUE(Base::transformBody(body.get(), VxGeMatrix3d::translation({0, -3, 0})));
    // The body is back at (5, 0, 0), while the cache is told of a shift by 9 along z. The picture
    // must follow the body and not the notice.
    Draw::BodyGraphicsCacheManager::transform(cache.cache, VxGeMatrix3d::translation({0, 0, 9}));
    EXPECT_LT(middleOf(drawn(body.get(), type, cache.cache)).distanceTo({5, 0, 0}), 1e-9);
  }
}

// The colour list stays empty while no face has a colour. As soon as one has, it holds an entry
// for each of the six faces, in the order of the body's faces.
TEST(KernelDrawing, facetsHaveTheColoursOfFaces)
{
  const BodyPtr body = box(1, 1, 1);
  VxArray<VxGePoint3d> points;
  VxArray<int> list;
  VxGiFaceData* faces = nullptr;
  VxGiEdgeData* edges = nullptr;
  VxGiVertexData* vertices = nullptr;
  ASSERT_EQ(Facet::getBodyFacets(body.get(), nullptr, {}, points, list, faces, edges, vertices), Velt::Ok);
  EXPECT_EQ(points.length(), 8);
  // Each of the six sides is a count of 4 followed by four indices, so 5 numbers per side make 30.
  // The 8 points are shared between the sides.
  EXPECT_EQ(list.length(), 6 * 5);
  EXPECT_TRUE(faces->trueColors.isEmpty());
  // The caller owns the face data, and the next call overwrites the pointer, so it is deleted
  // first.
  delete faces;

  ASSERT_EQ(VxDbKel::setColor(Topo::VxKelBody(body.get()).getFaceAt(0).entity(), VxCmEntityColor(255, 0, 0), false),
            Velt::Ok);
  ASSERT_EQ(Facet::getBodyFacets(body.get(), nullptr, {}, points, list, faces, edges, vertices), Velt::Ok);
  ASSERT_EQ(faces->trueColors.length(), 6);
  EXPECT_EQ(faces->trueColors[0], VxCmEntityColor(255, 0, 0));
  EXPECT_TRUE(faces->trueColors[1].isNone());
  delete faces;
  EXPECT_EQ(Facet::getBodyFacets(nullptr, nullptr, {}, points, list, faces, edges, vertices), Velt::NullBody);
}

// One body is drawn and queried on many threads, while copies that share its shapes are changed on others.
TEST(KernelThreads, drawingAndAskingBesideEditing)
{
  // The sphere's radius 6 exceeds the box's half width 5 but not the 7.07 from the centre to the
  // middle of an edge. The cut therefore opens a round hole in each side and leaves the frame of
  // the box in one piece.
  const BodyPtr tool = ball(6);
  // The subtraction uses up its cutter, so it gets a copy; the editing threads still need the
  // tool.
  BODY *blank = box(10, 10, 10).release(), *cutter = Topo::VxKelBody(tool.get()).copy();
  ASSERT_EQ(VxApp::booleanBodies(2, cutter, blank), Velt::Ok);
  const BodyPtr body(blank);
  // The volume and the number of records are taken on one thread, before the others start, as the
  // values that must come out under load.
  const double volume = Topo::VxKelBody(body.get()).getVolume(0.001);
  const size_t shaded = drawn(body.get(), VxGi::kShaded).records().size();
  Cache cache;
  // The threads add up their mismatches here, and the total is checked once, after all have ended.
  std::atomic<int> faults{0};
  const auto watch = [&](int type) {
    for (int round = 0; round < 20; ++round)
    {
      // Throws the graphics away in each round, so the watching threads keep rebuilding the one
      // cache they share while others draw from it.
      Draw::BodyGraphicsCacheManager::invalidate(cache.cache);
      const VxGiRecorder picture = drawn(body.get(), type, cache.cache);
      // Only the shaded pictures are compared, since the reference count was taken from a shaded
      // one.
      faults += type == VxGi::kShaded && picture.records().size() != shaded;
      faults += std::abs(Topo::VxKelBody(body.get()).getVolume(0.001) - volume) > 1e-9 * volume;
      std::vector<ENTITY*> hits;
      std::vector<double> params;
      // The ray runs along x at y = z = 4.5, which is 6.36 from the axis and so clear of the
      // spherical hollow of radius 6. It meets the body only at x = -5 and x = 5, hence two hits.
      faults += Analyze::entityRayTest({-20, 4.5, 4.5}, {1, 0, 0}, 0.01, body.get(), hits, params) != Velt::Ok ||
                hits.size() != 2;
    }
  };
  const auto edit = [&] {
    for (int round = 0; round < 4; ++round)
    {
      BODY *blank = Topo::VxKelBody(body.get()).copy(), *cutter = Topo::VxKelBody(tool.get()).copy();
      // A different shift in each round gives a different cut, so the editing does real work each
      // time.
      faults += !Base::transformBody(cutter, VxGeMatrix3d::translation({double(round), 1, 2}));
      faults += VxApp::booleanBodies(2, cutter, blank) != Velt::Ok;
      // Runs whether or not the subtraction succeeded, since a failed one leaves the cutter with
      // the caller.
      Base::deleteEntity(cutter);
      Base::deleteEntity(blank);
    }
  };
  std::vector<std::thread> threads;
  // Odd numbers draw shaded and even ones in wireframe, four threads of each.
  for (int i = 0; i < 8; ++i)
    threads.emplace_back(watch, i % 2 ? VxGi::kShaded : VxGi::kWireframe);
  for (int i = 0; i < 2; ++i)
    threads.emplace_back(edit);
  // The lambdas hold the local variables by reference, so the threads must end before the total is
  // read and the locals go away.
  for (std::thread& thread : threads)
    thread.join();
  EXPECT_EQ(faults, 0);
}

namespace {

// Owns the curves that flattening returns and deletes them at the end, also when an ASSERT leaves
// the test early. The map refers to the same curves without owning them and gives the index of the
// body each came from.
struct Flat
{
  VxArray<VxDbEntity*> visible, hidden;
  std::map<VxDbEntity*, int> sources;

  ~Flat()
  {
    for (VxArray<VxDbEntity*>* set : {&visible, &hidden})
      for (VxDbEntity* entity : *set)
        delete entity;
  }
};

// Returns the total length of the curves, which must all lie in the plane.
double lengthOf(const VxArray<VxDbEntity*>& entities, const VxGePlane& plane)
{
  double sum = 0;
  for (VxDbEntity* entity : entities)
  {
    // The conversion makes a new curve, which is deleted at the end of each round.
    VxGeCurve3d* curve = nullptr;
    VxGeInterval range;
    EXPECT_EQ(vxdbConvertVxDbCurveToGelibCurve(VxDbCurve::cast(entity), curve), Velt::Ok);
    curve->getInterval(range);
    sum += curve->length(range.lowerBound(), range.upperBound());
    // Checks one point, three tenths of the way along the range, for its distance from the plane.
    EXPECT_NEAR(
      (curve->evalPoint(range.lowerBound() + 0.3 * range.length()) - plane.pointOnPlane()).dotProduct(plane.normal()),
      0, 1e-6);
    delete curve;
  }
  return sum;
}

}   // namespace

// Each case compares the number of visible curves and the total lengths, visible and hidden.
// Lengths reveal lines that are drawn twice or dropped, whatever order the curves come in.
TEST(KernelFlattening, linesOnThePlane)
{
  BODY* round = nullptr;
  ASSERT_EQ(VxApp::frustum(4, 1, 1, 1, round), Velt::Ok);
  const BodyPtr cylinder(round), cube = box(2, 2, 2), beside = box(2, 2, 2);
  ASSERT_TRUE(Base::transformBody(beside.get(), VxGeMatrix3d::translation({2, 0, 0})));

  BODY *lower = nullptr, *half = box(4, 4, 4).release();   // under half of the cylinder
  ASSERT_EQ(VxApp::frustum(4, 1, 1, 1, lower), Velt::Ok);
  // The box now spans x from 0 to 4, so the intersection keeps the half of the cylinder with
  // positive x.
  ASSERT_TRUE(Base::transformBody(half, VxGeMatrix3d::translation({2, 0, 0})));
  ASSERT_EQ(VxApp::booleanBodies(1, half, lower), Velt::Ok);
  ASSERT_TRUE(Base::transformBody(lower, VxGeMatrix3d::translation({0, 0, -20})));
  const BodyPtr below(lower);

  BODY* narrow = nullptr;   // touches the outline of the cylinder from within
  ASSERT_EQ(VxApp::frustum(4, 0.6, 0.6, 0.6, narrow), Velt::Ok);
  // A radius of 0.6 and a shift of 0.4 reach exactly to 1, so the two circles touch at one point.
  ASSERT_TRUE(Base::transformBody(narrow, VxGeMatrix3d::translation({0, 0.4, -20})));
  const BodyPtr touching(narrow);

  BODY *flattened = nullptr, *side = box(4, 4, 8).release();
  ASSERT_EQ(VxApp::frustum(4, 1, 1, 1, flattened), Velt::Ok);
  // The box now begins at y = 0.6, so the cut leaves a flat side there. Its borders lie at x =
  // -0.8 and 0.8, since 0.6 and 0.8 give the radius 1.
  ASSERT_TRUE(Base::transformBody(side, VxGeMatrix3d::translation({0, 2.6, 0})));
  ASSERT_EQ(VxApp::booleanBodies(2, side, flattened), Velt::Ok);
  const BodyPtr withFlatSide(flattened);

  struct Case
  {
    const char* name;
    VxArray<const BODY*> bodies;
    VxGeVector3d view;
    int count;
    double visible, hidden;
  };
  const auto list = [](std::initializer_list<const BODY*> bodies) {
    VxArray<const BODY*> all;
    for (const BODY* body : bodies)
      all.append(body);
    return all;
  };
  // The lengths follow from the shapes. From the side, a cylinder shows two lines of 4 and two of
  // 2, which make 12. The borders of the flat side are two hidden lines of 4. The half cylinder
  // adds only its diameter of 2, since its arc lies on the circle. Two cubes give 8 + 8 - 2 = 14
  // in 4 + 4 - 1 = 7 lines. The view (0, 0, 3) shows that its length does not matter.
  const Case cases[] = {
    {"cube from above", list({cube.get()}), {0, 0, 1}, 4, 8, 0},   // the lower edges are hidden by the upper ones
    {"cylinder from above", list({cylinder.get()}), {0, 0, 3}, 1, 2 * M_PI, 0},
    {"cylinder from the side", list({cylinder.get()}), {0, 1, 0}, 4, 12, 0},
    // The ends of its arcs run back in the projection, hidden by the long lines.
    {"cylinder from behind its flat side", list({withFlatSide.get()}), {0, -1, 0}, 4, 12, 8},
    {"half a cylinder below a whole one", list({cylinder.get(), below.get()}), {0, 0, 1}, 1, 2 * M_PI, 2},
    {"half a cylinder and the whole one below", list({below.get(), cylinder.get()}), {0, 0, -1}, 3, 2 * M_PI + 2, 0},
    {"a narrow cylinder below", list({cylinder.get(), touching.get()}), {0, 0, 1}, 1, 2 * M_PI, 1.2 * M_PI},
    {"two cubes side by side", list({cube.get(), beside.get()}), {0, 0, 1}, 7, 14, 0},   // their common line once
  };
  for (const Case& one : cases)
  {
    SCOPED_TRACE(one.name);
    Flat flat;
    VxArray<int> counts;
    VxArray<VxGeMatrix3d> transforms;
    for (int i = 0; i < one.bodies.length(); ++i)
    {
      counts.append(1);
      transforms.append(VxGeMatrix3d());
    }
    // For the views along z the plane lies at z = 7, away from the bodies, so a curve left at its
    // own height fails the check in lengthOf.
    const VxGePlane plane(VxGePoint3d(0, 0, 7), one.view);
    ASSERT_EQ(VxApp::flattenAHL(nullptr, one.bodies, counts, transforms, one.view, false, true, plane, true, true,
                                flat.visible, true, flat.hidden, &flat.sources),
              Velt::Ok);
    EXPECT_EQ(flat.visible.length(), one.count);
    EXPECT_NEAR(lengthOf(flat.visible, plane), one.visible, 1e-6);
    EXPECT_NEAR(lengthOf(flat.hidden, plane), one.hidden, 1e-6);
    // Each curve, visible or hidden, must have exactly one source.
    EXPECT_EQ(flat.sources.size(), size_t(flat.visible.length() + flat.hidden.length()));
    for (const auto& [entity, body] : flat.sources)
      EXPECT_TRUE(body >= 0 && body < one.bodies.length());
  }

  // A body in two places, and one that cannot be placed.
  Flat flat;
  VxArray<int> counts;
  VxArray<VxGeMatrix3d> transforms;
  // The transforms form one row, split by the counts: the first two place the cube, the third
  // places the cylinder.
  counts.append(2);
  counts.append(1);
  transforms.append(VxGeMatrix3d());
  transforms.append(VxGeMatrix3d::translation({10, 0, 0}));
  VxGeMatrix3d squeezed;
  // Halves x only. Such an uneven scale is what makes the cylinder impossible to place.
  squeezed(0, 0) = 0.5;
  transforms.append(squeezed);
  const VxGePlane ground(VxGePoint3d(), VxGeVector3d(0, 0, 1));
  EXPECT_EQ(VxApp::flattenAHL(nullptr, list({cube.get(), cylinder.get()}), counts, transforms, {0, 0, 1}, false, true,
                              ground, true, true, flat.visible, false, flat.hidden, nullptr),
            Velt::Degenerate);
  // The failure of the cylinder does not undo the cube: its two places give 2 * 4 lines.
  EXPECT_EQ(flat.visible.length(), 8);
  // One body with two counts does not match, so the call is refused as a whole.
  EXPECT_EQ(VxApp::flattenAHL(nullptr, list({cube.get()}), counts, transforms, {0, 0, 1}, false, true, ground, true,
                              true, flat.visible, false, flat.hidden, nullptr),
            Velt::InvalidInput);
}

TEST(KernelFlattening, tangentialEdgesAreTheVisibleSmoothOnes)
{
  // A cylinder with a round end: one smooth edge between them.
  BODY *rod = nullptr, *end = ball(1).release();
  ASSERT_EQ(VxApp::frustum(4, 1, 1, 1, rod), Velt::Ok);
  ASSERT_TRUE(Base::transformBody(end, VxGeMatrix3d::translation({0, 0, 2})));
  ASSERT_EQ(VxApp::booleanBodies(0, end, rod), Velt::Ok);
  const BodyPtr body(rod);
  const VxGePlane plane(VxGePoint3d(0, -9, 0), VxGeVector3d(0, 1, 0));
  // Looks at the rod from both sides. The smooth edge is a circle of radius 1 seen edge on, so its
  // visible half falls on a line of length 2. Counting the far half as well would give 4.
  for (double sense : {1.0, -1.0})
  {
    Flat flat;
    VxArray<BODY*> bodies;
    bodies.append(body.get());
    ASSERT_EQ(VxApp::tangentialEdgesAHL(nullptr, bodies, {0, sense, 0}, false, true, plane, flat.visible), Velt::Ok);
    EXPECT_NEAR(lengthOf(flat.visible, plane), 2, 1e-6);
  }
}
