/*
 * Keeps one planar sheet as a region: replaces or combines its body, moves its edges, and reports
 * its plane, box, copy and printed properties. Most of the reading methods go through ask, which
 * succeeds without calling its function if there is no body, so they set the values for an empty
 * region beforehand. The methods that change the body call keepEdit once the change has succeeded.
 * A status is 0 on success, so `if (!status)` is the branch for success.
 */
#include "dbImpRegion.h"

#include "body/bodyMerging.h"
#include "body/partMoves.h"
#include "dbHeader.h"
#include "hostHelpers.h"
#include "kelMeasure.h"
#include "kelSolid.h"
#include "kernel/gatewayGeometry.h"
#include "kernel/gatewaySolid.h"
#include "vxText.h"

#include <algorithm>

using Velt::ErrorStatus;

VxDbImpRegion::VxDbImpRegion(VxDbEntity* self) : VxDbImpModelerGeometry(self)
{
  setDrawOption(1);
}

ErrorStatus VxDbImpRegion::setKELBody(BODY* body)
{
  const bool hasBody = !isNull();
  assertWriteEnabled(hasBody, hasBody);
  // A body that is refused here has been neither converted nor taken over.
  if (!body || !VxModeler::Query::isEntityRegion(body))
    return Velt::InvalidInput;
  VxModeler::Topo::convertToDoubleSidedSheet(body);
  const ErrorStatus status = takeOver(body);
  if (!status)
    keepEdit();
  return status;
}

ErrorStatus VxDbImpRegion::booleanOper(VxDb::BoolOperType operation, VxDbRegion* other)
{
  // The operation empties the other region, so a region cannot be combined with itself.
  if (!other || other == self())
    return Velt::InvalidInput;
  const ErrorStatus status = combineBodies(*this, *other->imp(), [operation](BODY*& own, BODY*& used) {
    return VxDbKel::booleanRegions(operation, own, used);
  });
  if (!status)
    keepEdit();
  return status;
}

ErrorStatus VxDbImpRegion::subClose()
{
  if (const ErrorStatus status = VxDbImpModelerGeometry::subClose())
    return status;
  // Closing without a modifying write, or outside a database, leaves the revision GUID as it was.
  if (isModifyingWriteClose() && database())
  {
    revisionGuid().enable(self(), true);
    revisionGuid().generateDifferent(self());
  }
  return Velt::Ok;
}

// --- place

ErrorStatus VxDbImpRegion::getPlane(VxGePlane& plane)
{
  VxGePoint3d origin;
  // With the origin, this default is the plane of an empty region, because ask then returns Ok
  // without calling the function.
  VxGeVector3d normal = VxGeVector3d::kZAxis;
  const ErrorStatus status =
    ask([&](const BODY* body) { return VxModeler::Geom::getRegionOriginAndNormal(body, origin, normal); });
  if (!status)
    plane.set(origin, normal);
  return status;
}

ErrorStatus VxDbImpRegion::getNormal(VxGeVector3d& normal)
{
  VxGePlane plane;
  const ErrorStatus status = getPlane(plane);
  if (!status)
    normal = plane.normal();
  return status;
}

std::optional<VxGeVector3d> VxDbImpRegion::curveNormal()
{
  VxGeVector3d normal;
  getNormal(normal);
  return normal;
}

bool VxDbImpRegion::getPlane(double origin[3], double normal[3])
{
  VxGePlane plane;
  // The test for an empty region must be made here, because the other getPlane succeeds for one
  // and returns the xy plane.
  if (isNull() || getPlane(plane))
    return false;
  for (int axis = 0; axis < 3; ++axis)
  {
    origin[axis] = plane.pointOnPlane()[axis];
    normal[axis] = plane.normal()[axis];
  }
  return true;
}

void VxDbImpRegion::coordinateSystem(const double*, double origin[3], double normal[3], double& angle)
{
  if (getPlane(origin, normal))
    angle = 0;
}

bool VxDbImpRegion::isCoplanarWith(VxDbImpRegion* other)
{
  if (!other)
    return false;
  // Both locks are held until the comparison is done, since it works on the bodies themselves. An
  // empty region is coplanar with nothing, not even with another empty one.
  const VxDbKelBodyLockGuard own(*this), theirs(*other);
  const auto isRegion = [](const BODY* body) { return body && VxModeler::Query::isEntityRegion(body); };
  return isRegion(own.body()) && isRegion(theirs.body()) &&
         VxModeler::Query::coplanarRegions(own.body(), theirs.body());
}

void VxDbImpRegion::getBoundingBox(VxGePoint3d& low, VxGePoint3d& high)
{
  VxDbExtents box(VxGePoint3d::kOrigin, VxGePoint3d::kOrigin);
  // The function must return true on success, hence the negation. Without a body, the box remains
  // a point at the origin.
  ask([&](const BODY* body) { return !VxDbKel::getBodyExtents(body, box, false); });
  low = box.minPoint();
  high = box.maxPoint();
}

BODY* VxDbImpRegion::copyRegionBody()
{
  // Remains null if the region is empty, so a null result does not by itself mean a failure.
  ENTITY* copy = nullptr;
  const ErrorStatus status = ask([&](const BODY* body) { return VxModeler::Base::copyWithOwner(body, copy); });
  return status ? nullptr : static_cast<BODY*>(copy);
}

// --- edges

ErrorStatus VxDbImpRegion::transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths, const VxGeMatrix3d& matrix)
{
  // Paths to faces and vertices are passed over, but a single edge that cannot be found ends the
  // operation before anything is moved.
  const ErrorStatus status = changeBody([&](BODY*&) {
    VxArray<ENTITY*> edges;
    for (const VxDbFullSubentPath& path : paths)
      if (path.subentId().type() == VxDb::kEdgeSubentType)
        edges.append(kelSubentPtr(path.subentId()));
    return edges.contains(nullptr) ? Velt::NoObject : moveParts(edges, {matrix});
  });
  if (!status)
    keepEdit();
  return status;
}

ErrorStatus VxDbImpRegion::getSubentPathsAtGsMarker(int type, Int64 marker, const VxGePoint3d& pick,
                                                    const VxGeMatrix3d& view, int& count, VxDbFullSubentPath*& paths,
                                                    int insertCount, const VxDbObjectId* inserts)
{
  count = 0;
  paths = nullptr;
  return type != VxDb::kEdgeSubentType ? Velt::WrongSubentType
                                       : VxDbImpModelerGeometry::getSubentPathsAtGsMarker(
                                           type, marker, pick, view, count, paths, insertCount, inserts);
}

ErrorStatus VxDbImpRegion::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers)
{
  if (path.subentId().type() == VxDb::kEdgeSubentType)
    return VxDbImpModelerGeometry::getGsMarkersAtSubentPath(path, markers);
  markers.removeAll();
  return Velt::WrongSubentType;
}

// --- the text window

void VxDbImpRegion::list()
{
  // The unnumbered ids follow on from the one before: PerimeterLabel is 8054, SquareFeet 8060 and
  // Area 8061.
  enum TextId { AreaLabel = 8053, PerimeterLabel, Perimeter = 8059, SquareFeet, Area };
  enum Units { Engineering = 3, Architectural = 4 };
  constexpr double kSquareInchesInFoot = 144;
  constexpr int kMostDecimals = 8;

  VxDbImpModelerGeometry::list();
  double size = 0;
  area(size);
  const VxDbHeader* const header = databaseHeaderOf(this);
  // A region without a database header is listed with 4 decimals and no square feet. A precision
  // of 12 would be cut to 8.
  const int units = header ? header->lunits() : 0,
            decimals = header ? std::clamp<int>(header->luprec(), 0, kMostDecimals) : 4;
  printText(Area, L"", loadResourceString(AreaLabel), decimals, size);
  // An area of 288 is also listed as 2 square feet. With 4 decimals set, that value gets 6 in
  // engineering units and 10 in architectural ones.
  if (units == Engineering || units == Architectural)
    printText(SquareFeet, decimals + (units == Engineering ? 2 : 6), size / kSquareInchesInFoot);
  else
    aprintf(L"\n");
  printText(Perimeter, L"", loadResourceString(PerimeterLabel), length());
  listBox({8055, 8056, 8057, 8058, 8052});
}
