// Exported functions that make wires, edges and sheets, mostly from curves of the host.
#include "geOcct.h"
#include "guarded.h"
#include "hostCurves.h"
#include "kelSurf.h"
#include "region.h"
#include "tree/topology.h"

#include "../shape/wires.h"

#include <TopoDS.hxx>

using namespace kel;

namespace {

Outcome wireThrough(const VxArray<VxGePoint3d>& points)
{
  std::vector<gp_Pnt> corners;
  for (const VxGePoint3d& point : points)
    corners.push_back(toGp(point));
  // The qualifier is needed, because the local function of the same name hides the one in kel.
  return kel::wireThrough(corners);
}

// A failed outline is handed on unchanged, so regionOf() only gets wires from an outline that
// succeeded.
Outcome sheetInside(const Outcome& outline)
{
  return outline.status == Velt::Ok ? regionOf(wiresOf(outline.shape)) : outline;
}

// Returns the new body; null if the outcome is a failure.
BODY* bodyOrNull(Outcome&& outcome, std::initializer_list<const Body*> sources = {})
{
  // The status from create() is dropped here, as the callers can report a failure only by
  // returning null.
  BODY* body = nullptr;
  create(body, std::move(outcome), sources);
  return body;
}

}   // namespace

namespace VxModeler::Create {

BODY* wireFromVxGeCurve(const VxGeCurve3d& curve, bool, bool, bool, bool)
{
  // wireAlong() takes an array of pointers, so a single curve is passed as an array of one. The
  // unnamed flags have no effect.
  const VxGeCurve3d* one = &curve;
  return bodyOrNull(guarded("wireFromVxGeCurve", [&] { return wireAlong(&one, 1); }));
}

BODY* wireFromVxGeCurves(const VxGeCurve3d* const* curves, int count, bool, bool)
{
  if (!curves || count < 1)
    return nullptr;
  return bodyOrNull(guarded("wireFromVxGeCurves", [&] { return wireAlong(curves, count); }));
}

BODY* wireFromPoints(const VxArray<VxGePoint3d>& points, bool)
{
  return bodyOrNull(guarded("wireFromPoints", [&] { return wireThrough(points); }));
}

BODY* wireFromEdges(const VxArray<EDGE*>& edges)
{
  std::vector<TopoDS_Edge> shapes;
  for (const EDGE* edge : edges)
    shapes.push_back(TopoDS::Edge(shapeOf(edge)));
  return bodyOrNull(guarded("wireFromEdges", [&] { return wireOf(shapes); }));
}

EDGE* edgeFromVxGeCurve(const VxGeCurve3d& curve)
{
  return asEdge(createPiece(guarded("edgeFromVxGeCurve", TopoDS_Edge(), [&] { return edgeAlong(curve); })));
}

ENTITY* ellipse(const VxGePoint3d& center, const VxGeVector3d& normal, const VxGeVector3d& majorAxis, double ratio,
                double startAngle, double endAngle, bool)
{
  const TopoDS_Edge edge = guarded("ellipse", TopoDS_Edge(), [&] {
    // Removes the part of the major axis that points along the normal, which need not have unit
    // length. For an axis (3, 0, 4) and a normal (0, 0, 2), the factor is 8 / 4 = 2, which leaves
    // (3, 0, 0).
    const VxGeVector3d major = majorAxis - normal * (majorAxis.dotProduct(normal) / normal.lengthSqrd());
    // Both radii come from the axis after this projection: in that example, a ratio of 0.5 gives
    // radii of 3 and 1.5, although the given axis was 5 long. The cross product is perpendicular
    // to both the normal and the major axis.
    const VxGeEllipArc3d arc(center, major, normal.crossProduct(major), major.length(), major.length() * ratio,
                             startAngle, endAngle);
    return edgeAlong(arc);
  });
  return createPiece(edge);
}

BODY* sheetFromVxGeCurve(const VxGeCurve3d& curve)
{
  const VxGeCurve3d* one = &curve;
  // The wire is only an intermediate outcome; no body is made of it.
  return bodyOrNull(guarded("sheetFromVxGeCurve", [&] { return sheetInside(wireAlong(&one, 1)); }));
}

BODY* sheetFromWire(const BODY* wire, bool, bool)
{
  const Body* body = asBody(wire);
  if (!body)
    return nullptr;
  const TopoDS_Shape shape = shapeOf(*body);
  // Names the body of the wire as the source of the new one; the other functions here pass no
  // sources to create().
  return bodyOrNull(guarded("sheetFromWire", [&] { return regionOf(wiresOf(shape)); }), {body});
}

BODY* planarSheet(const VxArray<VxGePoint3d>& points, bool)
{
  return bodyOrNull(guarded("planarSheet", [&] { return sheetInside(wireThrough(points)); }));
}

}   // namespace VxModeler::Create
