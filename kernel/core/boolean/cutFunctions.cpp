// Exported functions that cut bodies, find their common curves, imprint lines and take bodies apart.
#include "booleans.h"
#include "cuts.h"
#include "flushFaces.h"
#include "geOcct.h"
#include "gePlane.h"
#include "guarded.h"
#include "kelSolid.h"
#include "planar.h"
#include "tree/topology.h"

#include "../shape/shapes.h"
#include "../tolerances.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_Circ.hxx>

#include <algorithm>

namespace kel {
namespace {

// Commits the front half to the body and makes `back` a new body from the other half; null if that is empty.
Status takeHalves(Body& body, BODY*& back, Halves halves)
{
  back = nullptr;
  if (halves.front.status == Velt::Ok)
  {
    // An empty back half means that the body was not divided. The front half is then the unchanged
    // body, so there is nothing to commit.
    if (kindOf(halves.back.shape) == BodyKind::empty)
      return Velt::Ok;
    // The new body is created before the old one is changed, so a failure here leaves `body` as it
    // was.
    if (const Status status = create(back, std::move(halves.back), {&body}); status != Velt::Ok)
      return status;
  }
  const Status status = commit(body, std::move(halves.front));
  if (status != Velt::Ok)
    consume(back);
  return status;
}

// Runs `f` under the guard, which handles a single Outcome. The halves therefore leave through the
// captured variable, and the empty Outcome only says that `f` returned. If the guard reports a
// failure, both halves carry it; a failure that `f` itself wrote into its halves comes back
// unchanged.
template<class F>
Halves guardedHalves(const char* operation, F&& f)
{
  Halves halves;
  const Outcome done = guarded(operation, [&] {
    halves = f();
    return Outcome();
  });
  return done.status == Velt::Ok ? halves : Halves{done, done};
}

// Treats the faces added by the cut as the second body of a boolean, so that flushEdges finds
// where they continue old faces. Lines drawn on the body stay.
std::vector<TopoDS_Shape> flushWithCut(const Outcome& half, const TopoDS_Shape& body)
{
  return guarded("cut", std::vector<TopoDS_Shape>(), [&] {
    std::vector<TopoDS_Shape> made;
    for (const Made& one : half.made)
      made.push_back(one.what);
    return flushEdges(half, body, compoundOf(made), true);
  });
}

// `kept` becomes the half on the side to which the normal points, `other` the rest. If the plane
// misses the body, the result is still true and `other` is null.
bool cutInTwo(BODY*& kept, const VxGePlane& plane, BODY*& other, bool forGood)
{
  other = nullptr;
  Body* body = asBody(kept);
  const VxGePoint3d point = plane.pointOnPlane();
  const double normal = plane.normal().length();
  // One sum tests all values, since a NaN or an infinity in one term makes the whole sum
  // non-finite. A zero normal gives the plane no direction.
  if (!body || normal == 0 || !std::isfinite(point.x + point.y + point.z + normal))
    return false;
  const TopoDS_Shape whole = shapeOf(*body);
  Halves halves =
    guardedHalves("section by plane", [&] { return cutByPlane(whole, gp_Pln(toGp(point), toGp(plane.normal()))); });
  // These edges must be collected before takeHalves moves the halves away.
  std::vector<TopoDS_Shape> front, back;
  if (forGood && halves.front.status == Velt::Ok)
  {
    front = flushWithCut(halves.front, whole);
    back = flushWithCut(halves.back, whole);
  }
  if (takeHalves(*body, other, std::move(halves)) != Velt::Ok)
    return false;
  reportingExceptions([&] {
    joinFlushFaces(*body, front);
    if (other)
      joinFlushFaces(*asBody(other), back);
    return Velt::Ok;   // the body is cut already
  });
  return true;
}

// Copies an edge of a flat face and projects its spline onto the plane. The spline may deviate from the plane by the tolerance of
// the edge, so that without its face the edge would not count as flat.
Outcome copyInPlane(const TopoDS_Edge& edge, const gp_Pln& plane)
{
  double first, last;
  const Handle(Geom_BSplineCurve) given = Handle(Geom_BSplineCurve)::DownCast(BRep_Tool::Curve(edge, first, last));
  if (given.IsNull())
    return sameEntities(edge);
  // The curve may be shared with the edge of the source body, so the poles are moved in a copy.
  const Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(given->Copy());
  // Dropping each pole's height over the plane is enough, because the curve is a weighted mean of
  // its poles. With the plane z = 0, the pole (3, 4, 0.002) becomes (3, 4, 0).
  for (int i = 1; i <= spline->NbPoles(); ++i)
  {
    double u, v;
    ElSLib::Parameters(plane, spline->Pole(i), u, v);
    spline->SetPole(i, ElSLib::Value(u, v, plane));
  }
  const BRep_Builder builder;
  // The vertices are added to a forward edge and read from a forward edge. Otherwise the start and
  // end of a reversed edge would be swapped. The orientation is put back afterwards.
  TopoDS_Edge flat = TopoDS::Edge(edge.EmptyCopied().Oriented(TopAbs_FORWARD));
  builder.UpdateEdge(flat, spline, BRep_Tool::Tolerance(edge));
  for (TopoDS_Iterator vertex(edge.Oriented(TopAbs_FORWARD)); vertex.More(); vertex.Next())
    builder.Add(flat, vertex.Value());
  Outcome copy = sameEntities(flat.Oriented(edge.Orientation()), new BRepTools_History);
  copy.history->AddModified(edge, copy.shape);
  return copy;
}

// Makes a new body of each part. If one of them fails, none is left.
Status createAll(std::vector<Outcome> parts, const Body& source, std::vector<BODY*>& bodies)
{
  // `bodies` has to be empty on entry, because a failure consumes everything in it. With the room
  // reserved, push_back cannot fail and lose a body just created.
  bodies.reserve(parts.size());
  for (Outcome& part : parts)
  {
    BODY* body = nullptr;
    if (const Status status = create(body, std::move(part), {&source}); status != Velt::Ok)
    {
      std::for_each(bodies.begin(), bodies.end(), consume);
      bodies.clear();
      return status;
    }
    bodies.push_back(body);
  }
  return Velt::Ok;
}

}   // namespace
}   // namespace kel

using namespace kel;

namespace VxModeler {
namespace VxApp {

// If the solid is divided, `one` takes over the front half, `two` is the back half and `solid`
// becomes null. If it is not divided, `solid` stays and the other two are null. The sheet is only
// read.
ES sliceBodyBySheet(BODY*& sheet, BODY*& solid, BODY*& one, BODY*& two)
{
  one = two = nullptr;
  Body *body = asBody(solid), *cutter = asBody(sheet);
  if (!body || !cutter || body == cutter)
    return Velt::InvalidInput;
  const Status status =
    takeHalves(*body, two, guardedHalves("slice", [&] { return cutBySheet(shapeOf(*body), shapeOf(*cutter)); }));
  if (two)
    std::swap(one, solid);
  return status;
}

// The wires also include edges along which the bodies merely touch, not just those where they
// cross.
ES sectionBody(const BODY* a, const BODY* b, BODY*& wires)
{
  wires = nullptr;
  const Body *one = asBody(a), *other = asBody(b);
  if (!one || !other)
    return Velt::InvalidInput;
  return create(wires, guarded("section", [&] { return sectionCurves(shapeOf(*one), shapeOf(*other)); }));
}

ES imprint(ENTITY* tool, BODY* body, bool)
{
  Body* target = asBody(body);
  const TopoDS_Shape lines = shapeOf(tool);
  if (!target || lines.IsNull() || tool == body)
    return Velt::InvalidInput;
  // The prefix is needed: here the plain name would find this function, not the one that divides
  // the faces. If the tool adds no edge, that one gives NotApplicable.
  return commit(*target, guarded("imprint", [&] { return kel::imprint(shapeOf(*target), lines); }));
}

// `body` keeps the first part and each further part becomes a new body. Of three lumps, two become
// new bodies, and `lumps` lists `body` first. On failure `lumps` is not touched.
ES separateBody(BODY* body, VxArray<ENTITY*>& lumps)
try
{
  Body* whole = asBody(body);
  if (!whole)
    return Velt::InvalidInput;
  const std::vector<TopoDS_Shape> parts = partsOf(shapeOf(*whole));
  std::vector<BODY*> others;
  VxArray<ENTITY*> all(int(parts.size()));
  if (parts.size() > 1)
  {
    std::vector<Outcome> copies;
    for (size_t i = 1; i < parts.size(); ++i)
      copies.push_back(sameEntities(parts[i]));   // entities are found by their shapes and keep their attributes
    if (const Status status = createAll(std::move(copies), *whole, others); status != Velt::Ok)
      return status;
    // The whole body is reduced only after all other parts exist, so that no lump is lost if one
    // cannot be created.
    if (const Status status = commit(*whole, sameEntities(parts[0])); status != Velt::Ok)
    {
      std::for_each(others.begin(), others.end(), consume);
      return status;
    }
  }
  all.append(body);
  for (BODY* other : others)
    all.append(other);
  lumps = std::move(all);
  return Velt::Ok;
}
catch (...)
{
  return reportException();
}

// Takes a body apart by one level and leaves the body itself as it is. A box gives six sheets, and
// a flat square sheet gives its four edges. A single curved face gives no pieces, which still
// counts as success.
ES explodeBody(BODY* body, std::vector<BODY*>& pieces)
try
{
  pieces.clear();
  const Body* whole = asBody(body);
  if (!whole)
    return Velt::InvalidInput;
  std::vector<Outcome> parts;
  if (whole->faces.size() > 1)
    for (const Face* face : whole->faces)
      parts.push_back(sameEntities(face->shape));
  else if (const auto plane = whole->faces.empty() ? std::nullopt : planeOf(whole->faces[0]->shape);
           plane || whole->faces.empty())
    for (const Edge* edge : whole->edges)
      parts.push_back(plane ? copyInPlane(edge->shape, *plane) : sameEntities(edge->shape));
  return createAll(std::move(parts), *whole, pieces);
}
catch (...)
{
  return reportException();
}

ES createBodyFromFaces(BODY*& body, FACE* const* faces, size_t count, bool, bool)
try
{
  body = nullptr;
  std::vector<const Body*> owners;
  for (size_t i = 0; i < count; ++i)
  {
    if (!asFace(faces[i]))
      return Velt::InvalidInput;
    // Faces may come from several bodies; each owner is listed once as a source of the new body.
    if (const Body* owner = bodyOf(faces[i]); std::find(owners.begin(), owners.end(), owner) == owners.end())
      owners.push_back(owner);
  }
  // Without faces there is no owner, so a count of zero ends here.
  if (owners.empty())
    return Velt::InvalidInput;
  return create(body, sameEntities(compoundOf(shapesOf(faces, count))), owners);
}
catch (...)
{
  return reportException();
}

}   // namespace VxApp

// Edges where the cut continues an old face remain; sliceAndMergeFaces removes them.
bool Boolean::sectionBodyByPlane(BODY*& kept, const VxGePlane& plane, BODY*& other)
{
  return cutInTwo(kept, plane, other, false);
}

bool Boolean::sliceAndMergeFaces(BODY*& kept, const VxGePlane& plane, BODY*& other)
{
  return cutInTwo(kept, plane, other, true);
}

// A radius of exactly -1 asks for the whole plane. Other negative radii, and those up to
// kShortestLength, give null.
BODY* Create::planarDiskBody(const VxGePoint3d& center, const VxGeVector3d& normal, double radius)
{
  const bool unbounded = radius == -1;
  if (normal.isZeroLength() || !std::isfinite(radius + center.x + center.y + center.z + normal.length()) ||
      (!unbounded && radius <= kShortestLength))
    return nullptr;
  BODY* body = nullptr;
  // The status is not passed on, so the returned pointer is all the caller learns of a failure.
  create(body, guarded("planar disk", [&] {
           const gp_Pln plane(toGp(center), toGp(normal));
           Outcome disk;
           disk.shape = unbounded ? unboundedFace(plane)
                                  : BRepBuilderAPI_MakeFace(plane, BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(
                                                                     gp_Circ(plane.Position().Ax2(), radius))))
                                      .Face();
           disk.made.push_back({disk.shape, Role::side, 0, 0, {}});
           return disk;
         }));
  return body;
}

}   // namespace VxModeler
