/*
 * Converts geometry curves to database entities and back, and offers helpers for thickness, for
 * posting an entity to a drawing and for mapping between world and user coordinates. Both
 * converters to entities share makeCurve, which chooses the entity by the type of the curve and
 * leaves arcs, chains and other curves to fromArc, fromChain and fromSpline. What they build is
 * owned by a unique_ptr until handOut releases it to the caller. The coordinate helpers rest on
 * getWcsToUcsMatrix, which reads the working database anew at each call.
 */
#include "dbConvert.h"

#include "dbDatabase.h"
#include "dbImpEllipse.h"
#include "dbImpPolyline.h"
#include "dbServices.h"
#include "dbSpline.h"
#include "dbSymbolTables.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "wires.h"

#include <algorithm>

// --- from geometry to entities

namespace {
// Returns the normal or its opposite: the one on the side asked for, otherwise the one that points up.
VxGeVector3d seenFrom(const VxGeVector3d& normal, const VxGeVector3d* asked)
{
  constexpr double kLevel = 1e-9;
  // Without a side asked for, the first of z, y and x that is clearly not zero decides, so
  // rounding noise cannot flip the result. For (-1, 0, 1e-12) z and y count as zero, x is
  // negative, and the normal is reversed. A side of exactly 0 keeps the normal as it is.
  const double side = asked                          ? normal.dotProduct(*asked)
                      : std::fabs(normal.z) > kLevel ? normal.z
                      : std::fabs(normal.y) > kLevel ? normal.y
                                                     : normal.x;
  return side < 0 ? -normal : normal;
}

std::unique_ptr<VxDbCurve> fromArc(const VxGeCircArc3d& arc, const VxGeVector3d* normal)
{
  if (arc.isClosed())
    return std::make_unique<VxDbCircle>(arc.center(), normal ? seenFrom(arc.normal(), normal) : arc.normal(),
                                        arc.radius());
  VxGeInterval range;
  arc.getInterval(range);
  // An arc runs counterclockwise about its normal, so reversing the normal reverses the direction.
  // The turned arc therefore starts at the old end: a quarter from 0 to 90 degrees begins at the
  // old 90 degree point and runs back to the old start.
  const bool isTurned = normal && arc.normal().dotProduct(*normal) < 0;
  const VxGeVector3d up = isTurned ? -arc.normal() : arc.normal();
  const VxGePoint3d start = arc.evalPoint(isTurned ? range.upperBound() : range.lowerBound());
  const double angle = up.perpVector().angleTo(start - arc.center(), up);
  // The end is the start angle plus the sweep and may pass a full turn: a start at 350 degrees
  // with a sweep of 20 ends at 370.
  return std::make_unique<VxDbArc>(arc.center(), up, arc.radius(), angle, angle + range.length());
}

bool isOfTracks(const VxGeCurve3d& curve)
{
  // Line segments and circular arcs are the only pieces that fromChain puts into a polyline.
  const auto pieces = vxdbPiecesOf(curve);
  return std::all_of(pieces.begin(), pieces.end(), [](const VxGeCurve3d* piece) {
    return piece->isKindOf(VxGe::kLineSeg3d) || piece->isKindOf(VxGe::kCircArc3d);
  });
}

std::unique_ptr<VxDbCurve> fromSpline(const VxGeCurve3d& curve, const VxGeTol& tol)
{
  const VxGeNurbCurve3d spline(curve, tol.equalPoint());
  return spline.isValid() ? std::make_unique<VxDbSpline>(spline) : nullptr;
}

Velt::ErrorStatus fromChain(const VxGeCurve3d& chain, const VxGeVector3d* normal, const VxGeTol& tol,
                            std::unique_ptr<VxDbCurve>& out)
{
  VxGePlane plane;
  VxGeLine3d line;
  // This status must stay distinct from InvalidInput, because vxdbConvertGelibCurveToVxDbCurve
  // takes it as the sign to try other entities.
  if (!chain.isPlanar(plane, tol))
    return Velt::NotPlanar;
  if (!isOfTracks(chain))
  {
    out = fromSpline(chain, tol);
    return out ? Velt::Ok : Velt::InvalidInput;
  }
  VxGeVector3d up = seenFrom(plane.normal(), normal);
  // A straight chain lies in many planes, and the one found need not be the one wanted. The normal
  // asked for is used if it is perpendicular to the line.
  if (chain.isLinear(line, tol) && normal && normal->isPerpendicularTo(line.direction()))
    up = normal->normal();
  auto polyline = std::make_unique<VxDbPolyline>();
  if (!polyline->impPolyline()->setGeometry(chain, up))
    return Velt::InvalidInput;
  out = std::move(polyline);
  return Velt::Ok;
}

Velt::ErrorStatus makeCurve(const VxGeCurve3d* curve, const VxGeVector3d* normal, const VxGeTol& tol,
                            std::unique_ptr<VxDbCurve>& out)
{
  if (!curve || !curve->isValid())
    return Velt::InvalidInput;
  switch (curve->type())
  {
  case VxGe::kLineSeg3d: {
    const auto& segment = static_cast<const VxGeLineSeg3d&>(*curve);
    auto line = std::make_unique<VxDbLine>(segment.startPoint(), segment.endPoint());
    if (normal)
      line->setNormal(*normal);
    out = std::move(line);
    return Velt::Ok;
  }
  case VxGe::kRay3d: {
    auto ray = std::make_unique<VxDbRay>();
    ray->setBasePoint(static_cast<const VxGeRay3d&>(*curve).pointOnLine());
    ray->setUnitDir(static_cast<const VxGeRay3d&>(*curve).direction());
    out = std::move(ray);
    return Velt::Ok;
  }
  case VxGe::kLine3d: {
    auto line = std::make_unique<VxDbXline>();
    line->setBasePoint(static_cast<const VxGeLine3d&>(*curve).pointOnLine());
    line->setUnitDir(static_cast<const VxGeLine3d&>(*curve).direction());
    out = std::move(line);
    return Velt::Ok;
  }
  case VxGe::kCircArc3d: out = fromArc(static_cast<const VxGeCircArc3d&>(*curve), normal); return Velt::Ok;
  case VxGe::kEllipArc3d: {
    const auto& arc = static_cast<const VxGeEllipArc3d&>(*curve);
    auto ellipse = std::make_unique<VxDbEllipse>();
    const auto status = static_cast<VxDbImpEllipse*>(ellipse->imp())->setShape(arc, normal ? *normal : arc.normal());
    // The ellipse is handed on even if setShape failed; handOut then keeps it from the caller and
    // it is destroyed.
    out = std::move(ellipse);
    return status;
  }
  case VxGe::kCompositeCurve3d: return fromChain(*curve, normal, tol, out);
  default: out = fromSpline(*curve, tol); return out ? Velt::Ok : Velt::InvalidInput;
  }
}

Velt::ErrorStatus handOut(Velt::ErrorStatus status, std::unique_ptr<VxDbCurve>& made, VxDbCurve*& out)
{
  // On an error the caller gets null, and anything already built stays with `made`, which destroys
  // it.
  out = status ? nullptr : made.release();
  return status;
}
}   // namespace

Velt::ErrorStatus VxDbImpEntity::vxGeToVxDbCurve(const VxGeCurve3d* curve, VxDbCurve*& out, const VxGeVector3d* normal,
                                                 const VxGeTol& tol)
{
  std::unique_ptr<VxDbCurve> made;
  // Unlike vxdbConvertGelibCurveToVxDbCurve, this passes NotPlanar on to the caller.
  return handOut(makeCurve(curve, normal, tol, made), made, out);
}

Velt::ErrorStatus vxdbConvertGelibCurveToVxDbCurve(const VxGeCurve3d* curve, VxDbCurve*& out,
                                                   const VxGeVector3d* normal, const VxGeTol& tol)
{
  std::unique_ptr<VxDbCurve> made;
  Velt::ErrorStatus status = makeCurve(curve, normal, tol, made);
  if (status == Velt::NotPlanar)
  {
    // The curve cannot be null here, since makeCurve answers null with InvalidInput. A polyline of
    // segments is preferred, and a spline is the last resort for a chain that does not lie in a
    // plane.
    made = vxdbPolylineOfSegments(*curve);
    if (!made)
      made = fromSpline(*curve, tol);
    status = made ? Velt::Ok : Velt::InvalidInput;
  }
  return handOut(status, made, out);
}

// --- from entities to geometry

Velt::ErrorStatus vxdbConvertVxDbCurveToGelibCurve(const VxDbCurve* curve, VxGeCurve3d*& out, const VxGeTol& tol)
{
  out = nullptr;
  return curve ? curve->getGelibCurve(out, tol) : Velt::InvalidInput;
}

Velt::ErrorStatus vxdbConvertEntityToSpline(const VxDbEntity* entity, VxDbSpline*& spline)
{
  spline = nullptr;
  const VxDbCurve* curve = VxDbCurve::cast(entity);
  return curve ? curve->getSpline(spline) : Velt::InvalidInput;
}

Velt::ErrorStatus vxdbGetEntityThickness(const VxDbEntity* entity, double& thickness, VxGeVector3d& normal)
{
  return entity ? entity->impEntity()->getThickness(thickness, normal) : Velt::InvalidInput;
}

Velt::ErrorStatus vxdbSetEntityThickness(VxDbEntity* entity, double thickness)
{
  return entity ? entity->impEntity()->setThickness(thickness) : Velt::InvalidInput;
}

namespace {
VxDbDatabase* workingDatabase()
{
  VxDbHostApplicationServices* services = *VxDbHostApplicationServices::getRefPtr();
  return services ? services->workingDatabase() : nullptr;
}
}   // namespace

Velt::ErrorStatus vxdbPostToDb(VxDbEntity* entity, VxDbDatabase* database, bool, const wchar_t*)
{
  if (!entity)
    return Velt::InvalidInput;
  // Without a database the working one is used. The entity goes into whichever space is current
  // there.
  if (!database)
    database = workingDatabase();
  if (!database)
    return Velt::NoDatabase;
  const VxDbObjectPointer<VxDbBlockTableRecord> space(database->currentSpaceId(), VxDb::kForWrite);
  return space ? space->appendVxDbEntity(entity) : space.status();
}

bool vxdbIsObjectSectionable(const VxDbEntity*)
{
  return false;
}

// --- the user's coordinate system

VxGeMatrix3d getWcsToUcsMatrix()
{
  const VxDbDatabase* drawing = workingDatabase();
  if (!drawing)
    return VxGeMatrix3d();
  // The drawing keeps one user coordinate system for model space and one for paper space; tilemode
  // tells which is in use.
  const bool inModel = drawing->tilemode();
  const VxGeVector3d x = inModel ? drawing->ucsxdir() : drawing->pucsxdir();
  const VxGeVector3d y = inModel ? drawing->ucsydir() : drawing->pucsydir();
  VxGeMatrix3d toWorld;
  toWorld.setCoordSystem(inModel ? drawing->ucsorg() : drawing->pucsorg(), x, y, x.crossProduct(y));
  // The matrix built above leads from user to world coordinates, so its inverse is returned. With
  // the origin at (10,0,0) and unturned axes, the world point (12,5,0) becomes (2,5,0). Zero or
  // parallel axes make the matrix singular, and the identity is returned instead.
  return toWorld.isSingular() ? VxGeMatrix3d() : toWorld.inverse();
}

namespace {
VxGePoint3d mapped(const VxGeMatrix3d& matrix, const VxGePoint3d& point, bool asVector)
{
  // A vector is turned but not shifted by the origin. With the origin at (10,0,0), the point
  // (12,0,0) becomes (2,0,0), while the vector (12,0,0) stays the same.
  return asVector ? VxGePoint3d() + matrix * point.asVector() : matrix * point;
}

void mapInPlace(double coordinates[3], bool asVector)
{
  // All three coordinates are read before the first is overwritten.
  const VxGePoint3d point = mapped(getWcsToUcsMatrix(), {coordinates[0], coordinates[1], coordinates[2]}, asVector);
  for (int i = 0; i < 3; ++i)
    coordinates[i] = point[i];
}
}   // namespace

bool vxdbWcs2Ucs(const VxGePoint3d& point, VxGePoint3d& out, bool asVector)
{
  out = mapped(getWcsToUcsMatrix(), point, asVector);
  return true;
}

bool vxdbUcs2Wcs(const VxGePoint3d& point, VxGePoint3d& out, bool asVector)
{
  // Needs no check before inverting, as getWcsToUcsMatrix returns either the identity or the
  // inverse of a regular matrix.
  out = mapped(getWcsToUcsMatrix().inverse(), point, asVector);
  return true;
}

void cvwtu(double point[3])
{
  mapInPlace(point, false);
}

void cvwtuv(double vector[3])
{
  mapInPlace(vector, true);
}
