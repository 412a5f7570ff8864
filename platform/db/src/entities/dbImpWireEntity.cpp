#include "dbImpWireEntity.h"

#include "dbFields.h"
#include "geEntities.h"
#include "giDraw.h"
#include "wires.h"

// --- filing

Velt::ErrorStatus VxDbImpWireEntity::dwgOutFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpEntity::dwgOutFields(filer))
    return status;
  listFields(*VxDbFields::writer(filer));
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpWireEntity::dwgInFields(VxDbDwgFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpEntity::dwgInFields(filer))
    return status;
  listFields(*VxDbFields::reader(filer));
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpWireEntity::dxfOutFields(VxDbDxfFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpEntity::dxfOutFields(filer))
    return status;
  listFields(*VxDbFields::writer(filer));
  return filer->filerStatus();
}

Velt::ErrorStatus VxDbImpWireEntity::dxfInFields(VxDbDxfFiler* filer)
{
  if (const Velt::ErrorStatus status = VxDbImpEntity::dxfInFields(filer))
    return status;
  listFields(*VxDbFields::reader(filer));
  return filer->filerStatus();
}

// --- shape

Velt::ErrorStatus VxDbImpWireEntity::getThickness(double& thickness, VxGeVector3d& normal)
{
  const VxDbExtrusion* own = extrusion();
  if (!own)
    return VxDbImpEntity::getThickness(thickness, normal);
  thickness = own->thickness;
  normal = own->normal;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpWireEntity::setThickness(double thickness)
{
  VxDbExtrusion* own = extrusion();
  return own ? change(own->thickness, thickness) : VxDbImpEntity::setThickness(thickness);
}

Velt::ErrorStatus VxDbImpWireEntity::setNormal(const VxGeVector3d& normal)
{
  VxDbExtrusion changed;
  if (!extrusion() || !changed.setNormal(normal))
    return Velt::InvalidInput;
  return change(extrusion()->normal, changed.normal);
}

void VxDbImpWireEntity::beginChange()
{
  assertWriteEnabled();
  setFlags(kGeometryModified);
}

Velt::ErrorStatus VxDbImpWireEntity::transformBy(const VxGeMatrix3d& matrix)
{
  if (matrix.isSingular())
    return Velt::InvalidInput;
  beginChange();
  if (const Velt::ErrorStatus status = applyMatrix(matrix))
    return status;
  setFlags(kTransformed);
  return xData() ? xDataTransformBy(matrix) : Velt::Ok;
}

Velt::ErrorStatus VxDbImpWireEntity::geomExtents(VxDbExtents& extents)
{
  VxDbExtents own;
  for (const auto& wire : wires())
  {
    VxGePoint3d low, high;
    wire->boundBlock().getMinMaxPoints(low, high);
    if (!std::isfinite(low.x + low.y + low.z + high.x + high.y + high.z))
      return Velt::NotApplicable; // it has no end
    own.addExt(VxDbExtents(low, high));
  }
  if (own.isEmpty())
    return Velt::NotApplicable;
  double       thickness = 0.0;
  VxGeVector3d normal;
  if (getThickness(thickness, normal) == Velt::Ok && thickness != 0.0)
  {
    const VxGeVector3d up = normal * thickness;
    own.addExt(VxDbExtents(own.minPoint() + up, own.maxPoint() + up));
  }
  extents = own;
  return Velt::Ok;
}

bool VxDbImpWireEntity::worldDraw(VxGiWorldDraw* draw)
{
  VxDbImpEntity::worldDraw(draw);
  double       thickness = 0.0;
  VxGeVector3d normal;
  getThickness(thickness, normal);
  for (const auto& wire : wires())
  {
    VxGePoint3dArray points;
    vxdbAppendOutline(*wire, points);
    if (points.length() < 2)
      continue;
    draw->geometry().polyline(points.length(), points.asArrayPtr());
    if (thickness == 0.0)
      continue;
    for (VxGePoint3d& point : points)
      point += normal * thickness;
    draw->geometry().polyline(points.length(), points.asArrayPtr());
  }
  return true;
}

// --- meeting others

Velt::ErrorStatus VxDbImpWireEntity::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                                   VxGePoint3dArray& points, Int64 thisMarker, Int64 otherMarker)
{
  return intersectWith(other, type, points, nullptr, thisMarker, otherMarker);
}

Velt::ErrorStatus VxDbImpWireEntity::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                                   const VxGePlane& projectionPlane, VxGePoint3dArray& points,
                                                   Int64 thisMarker, Int64 otherMarker)
{
  return intersectWith(other, type, points, &projectionPlane, thisMarker, otherMarker);
}

Velt::ErrorStatus VxDbImpWireEntity::intersectWith(const VxDbEntity* other, VxDb::Intersect type,
                                                   VxGePoint3dArray& points, const VxGePlane* plane, Int64 thisMarker,
                                                   Int64 otherMarker)
{
  if (!other)
    return Velt::InvalidInput;
  const bool  extendThis = type & VxDb::kExtendThis, extendOther = type & VxDb::kExtendArg;
  const auto* wired = dynamic_cast<const VxDbImpWireEntity*>(other->impEntity());
  if (!wired)
  {
    // It knows its own shape best, and takes this entity apart into wires.
    const auto turned = VxDb::Intersect((extendThis ? VxDb::kExtendArg : 0) | (extendOther ? VxDb::kExtendThis : 0));
    return plane ? other->intersectWith(self(), turned, *plane, points, otherMarker, thisMarker)
                 : other->intersectWith(self(), turned, points, otherMarker, thisMarker);
  }
  const VxDbWires own = wires(extendThis, thisMarker);
  if (wired == this && thisMarker == otherMarker)
  {
    // Every wire with itself and with those after it.
    for (auto wire = own.begin(); wire != own.end(); ++wire)
      for (auto next = wire; next != own.end(); ++next)
        vxdbMeet(**wire, **next, plane, points);
    return Velt::Ok;
  }
  const VxDbWires theirs = wired->wires(extendOther, otherMarker);
  for (const auto& wire : own)
    for (const auto& theirWire : theirs)
      vxdbMeet(*wire, *theirWire, plane, points);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpWireEntity::getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick,
                                                    const VxGePoint3d& last, const VxGeMatrix3d& view,
                                                    VxGePoint3dArray& points, VxArray<int>&,
                                                    const VxGeMatrix3d& insertion)
{
  // The insertion leads from the entity's space, where the search takes place, to that of the points.
  const VxGeMatrix3d back = insertion.inverse();
  const VxGeVector3d viewDir(view(2, 0), view(2, 1), view(2, 2));
  const VxDbSnap     snap{mode, back * pick, back * last, back * viewDir};
  VxGePoint3dArray   found;
  for (const auto& wire : wires(false, marker))
    vxdbSnapTo(*wire, snap, found);
  for (const VxGePoint3d& point : found)
    points.append(insertion * point);
  return Velt::Ok;
}

// --- grips

Velt::ErrorStatus VxDbImpWireEntity::getGripPoints(VxGePoint3dArray& points, VxArray<int>&, VxArray<int>&)
{
  VxArray<Grip> grips;
  getGrips(grips);
  for (const Grip& grip : grips)
    points.append(grip.point);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpWireEntity::moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  VxArray<Grip> grips;
  getGrips(grips);
  bool movesAll = false;
  for (const int index : indices)
  {
    if (index < 0 || index >= grips.length())
      return Velt::OutOfRange;
    movesAll |= grips[index].role == GripRole::whole;
  }
  if (indices.isEmpty())
    return Velt::Ok;
  if (movesAll)
    return transformBy(VxGeMatrix3d::translation(offset));

  beginChange();
  if (indices.length() == 1)
    return moveGrip(indices[0], offset);
  const std::unique_ptr<VxRxObject> before(self()->clone());
  for (const int index : indices)
    if (const Velt::ErrorStatus status = moveGrip(index, offset))
    {
      self()->copyFrom(before.get());
      return status;
    }
  return Velt::Ok;
}

VxArray<int> VxDbImpWireEntity::stretchGrips() const
{
  VxArray<Grip> grips;
  getGrips(grips);
  for (const GripRole role : {GripRole::vertex, GripRole::whole})
  {
    VxArray<int> found;
    for (int i = 0; i < grips.length(); ++i)
      if (grips[i].role == role)
        found.append(i);
    if (!found.isEmpty())
      return found;
  }
  return VxArray<int>();
}

Velt::ErrorStatus VxDbImpWireEntity::getStretchPoints(VxGePoint3dArray& points)
{
  VxArray<Grip> grips;
  getGrips(grips);
  for (const int index : stretchGrips())
    points.append(grips[index].point);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpWireEntity::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  const VxArray<int> grips = stretchGrips();
  VxArray<int>       moved;
  for (const int index : indices)
  {
    if (index < 0 || index >= grips.length())
      return Velt::OutOfRange;
    moved.append(grips[index]);
  }
  return moveGripPoints(moved, offset);
}

// --- standing up from a plane

void VxDbExtrusion::listFields(VxDbFields& fields)
{
  fields.value(210, normal);
  fields.value(40, thickness);
}

void VxDbExtrusion::applyMatrix(const VxGeMatrix3d& matrix)
{
  const VxGeVector3d up = matrix * normal;
  thickness *= up.length();
  setNormal(up);
}

bool VxDbExtrusion::setNormal(const VxGeVector3d& vector)
{
  const VxGeVector3d unit = vector.normal();
  if (unit.isZeroLength() || !std::isfinite(unit.x + unit.y + unit.z))
    return false;
  normal = unit;
  return true;
}
