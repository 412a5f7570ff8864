/*
 * Turns a polyline of constant width into the region it covers. The width is analysed first, then
 * the centre line is offset by half the width to both sides. For an open polyline two lines close
 * the gaps at the ends. For a closed one the two offsets form separate regions, and the smaller is
 * subtracted from the larger. The curves made on the way belong to local lists, and the finished
 * region passes to the caller.
 */
#include "widePolylines.h"

#include "dbImpPolyline.h"
#include "kelBase.h"
#include "kernel/kernelRuntime.h"
#include "region/dbRegion.h"
#include "region/regionsFromCurves.h"
#include "surfaces/options/dbImpSweepOptions.h"

#include <memory>

using Velt::ErrorStatus;

namespace {

using CurveList = std::vector<std::unique_ptr<VxDbCurve>>;

// Null if the curve is no polyline with widths.
VxDbImpPolyline* polylineOf(const VxDbCurve* curve)
{
  const bool isWide = VxDbPolyline::cast(curve) || VxDb2dPolyline::cast(curve);
  return isWide ? static_cast<VxDbImpPolyline*>(curve->imp()) : nullptr;
}

bool sameWidth(double a, double b)
{
  // Widths of 0.5 and 0.5000005 count as equal, 0.5 and 0.50001 do not.
  return std::abs(a - b) < 1e-6;
}

// Returns a polyline that ends where it starts as a closed one, without the duplicate vertex. Otherwise its offsets would not meet
// there.
std::unique_ptr<VxDbCurve> closedCopy(const VxDbCurve* curve)
{
  VxRxObject* const clone = curve->clone();
  std::unique_ptr<VxDbCurve> copy(VxDbCurve::cast(clone));
  VxDbImpPolyline* const polyline = polylineOf(copy.get());
  // A triangle drawn as A, B, C, A keeps A, B, C, and the closed flag supplies the segment from C
  // back to A.
  polyline->removeVertex(polyline->vertexCount() - 1);
  polyline->setClosed(true);
  return copy;
}

CurveList offsetOf(const VxDbCurve* curve, double distance)
{
  CurveList side;
  VxDbVoidPtrArray entities;
  // The list takes over the offset curves and deletes them with itself. After a failure it stays
  // empty, which has to be checked before front() or back() is used.
  if (!curve->getOffsetCurves(distance, entities))
    for (void* entity : entities)
      side.emplace_back(static_cast<VxDbCurve*>(entity));
  return side;
}

std::unique_ptr<VxDbCurve> endLine(const VxGePoint3d& from, const VxGePoint3d& to, const VxGeVector3d& normal)
{
  auto line = std::make_unique<VxDbLine>(from, to);
  line->setNormal(normal);
  return line;
}

// Appends the lines that close both open ends between the two sides.
void addEnds(const CurveList& right, const CurveList& left, const VxGeVector3d& normal, CurveList& outline)
{
  // Neither list may be empty. Both sides run in the direction of the polyline, so start belongs
  // to start and end to end.
  VxGePoint3d from, to;
  right.front()->getStartPoint(from);
  left.front()->getStartPoint(to);
  outline.push_back(endLine(from, to, normal));
  right.back()->getEndPoint(from);
  left.back()->getEndPoint(to);
  outline.push_back(endLine(from, to, normal));
}

// Both outlines of a ring are regions; the smaller one is the hole.
ErrorStatus cutHole(std::unique_ptr<VxDbRegion>& ring, std::unique_ptr<VxDbRegion>& hole)
{
  double ringArea = 0, holeArea = 0;
  ring->getArea(ringArea);
  hole->getArea(holeArea);
  // The order in which the regions arrive does not matter. For a square centre line of side 10 and
  // width 1, the outlines have areas 121 and 81. If `ring` holds 81 the owners are swapped, and 40
  // remains after the subtraction.
  if (ringArea < holeArea)
    std::swap(ring, hole);
  return ring->booleanOper(VxDb::kBoolSubtract, hole.get());
}

}   // namespace

ErrorStatus vxdbiAnalyzeWidePolylineForConstantWidth(const VxDbCurve* curve, bool& constant, double& width,
                                                     double& thickness)
{
  // The outputs are set before the first check, so they are defined even when the call fails.
  constant = false;
  width = thickness = 0;
  VxDbImpPolyline* const polyline = polylineOf(curve);
  if (!polyline)
    return Velt::InvalidInput;
  thickness = polyline->extrusion()->thickness;
  if (VxDbPolyline::cast(curve))
  {
    const ErrorStatus status = polyline->getConstantWidth(width);
    constant = !status;
    return status;
  }
  // For a 2D polyline the default widths are the reference. If they differ or are not positive,
  // the result is Ok with `constant` false, and the vertices are not looked at.
  width = polyline->defaultStartWidth;
  if (width <= 0 || !sameWidth(width, polyline->defaultEndWidth))
    return Velt::Ok;
  for (const VxDbVertex2d& vertex : polyline->vertices())
    if (!sameWidth(vertex.startWidth, width) || !sameWidth(vertex.endWidth, width))
      return Velt::InvalidInput;
  constant = true;
  return Velt::Ok;
}

ErrorStatus vxdbiCreateRegionFromWidePolyline(VxDbCurve* curve, VxDbRegion*& region)
{
  region = nullptr;
  if (!polylineOf(curve))
    return Velt::InvalidInput;
  bool constant = false;
  double width = 0, thickness = 0;
  // A varying width shows up either as an error or as Ok with `constant` false. Both become
  // NotApplicable here.
  if (vxdbiAnalyzeWidePolylineForConstantWidth(curve, constant, width, thickness) || !constant)
    return Velt::NotApplicable;
  // Below the kernel's resolution the two sides would coincide and enclose nothing.
  if (!kernelReady() || width < VxModeler::Query::resabs())
    return Velt::InvalidInput;
  if (const ErrorStatus status = VxDbImpSweepOptions().checkPathCurve(curve, false))
    return status;

  VxGePoint3d start, end;
  curve->getStartPoint(start);
  curve->getEndPoint(end);
  const bool endsMeet = !curve->isClosed() && start == end;
  const std::unique_ptr<VxDbCurve> copy = endsMeet ? closedCopy(curve) : nullptr;
  const VxDbCurve* const middle = copy ? copy.get() : curve;
  VxGePlane plane;
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  middle->getPlane(plane, planarity);

  // A width of 2 gives offsets at 1 and -1 from the centre line.
  CurveList outline = offsetOf(middle, width / 2), left = offsetOf(middle, -width / 2);
  // This asks `middle` and not `curve`, because the copy is closed where the original only has
  // meeting ends.
  const bool isRing = middle->isClosed();
  CurveList ends;
  if (!isRing && !outline.empty() && !left.empty())
    addEnds(outline, left, plane.normal(), ends);
  // These pointers are borrowed, so the three lists must live until the regions have been made.
  std::vector<const VxDbEntity*> curves;
  for (CurveList* list : {&outline, &left, &ends})
    for (const auto& one : *list)
      curves.push_back(one.get());
  RegionOwners regions;
  if (createRegionsFromCurves(curves, regions) || regions.empty())
    return Velt::InvalidInput;
  // An outline that crosses itself gives no region, and a ring without its hole would be too large.
  if (isRing && regions.size() != curves.size())
    return Velt::InvalidInput;
  if (isRing && regions.size() > 1)
    if (const ErrorStatus cut = cutHole(regions[0], regions[1]))
      return cut;
  // cutHole swaps the owners inside the vector, so regions[0] is the larger outline with the hole
  // cut out. Regions left in the vector are deleted with it.
  region = regions[0].release();
  return Velt::Ok;
}
