/*
 * Handles thickness, normal, transform, grip and stretch requests for entities, leaving the shape
 * itself to getGrips(), moveGrip() and applyMatrix() of the concrete entity. transformBy() and
 * moveGripPoints() check their input first and call beginChange() before they touch geometry.
 * Stretch points are a selection of the grips, so moveStretchPoints() only translates indices and
 * hands over to moveGripPoints(), which in turn uses transformBy() when everything moves.
 * VxDbExtrusion supplies the normal and thickness that extruded entities share.
 */
#include "dbImpFieldsEntity.h"

#include "dbFields.h"
#include "geMatrix.h"

#include <algorithm>

// --- shape

Velt::ErrorStatus VxDbImpFieldsEntity::getThickness(double& thickness, VxGeVector3d& normal)
{
  const VxDbExtrusion* own = extrusion();
  if (!own)
    return VxDbImpEntity::getThickness(thickness, normal);
  thickness = own->thickness;
  normal = own->normal;
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpFieldsEntity::setThickness(double thickness)
{
  VxDbExtrusion* own = extrusion();
  return own ? change(own->thickness, thickness) : VxDbImpEntity::setThickness(thickness);
}

Velt::ErrorStatus VxDbImpFieldsEntity::setNormal(const VxGeVector3d& normal)
{
  // Normalizes in a scratch extrusion, so a rejected vector leaves the entity untouched. An input
  // of (0, 0, 5) is stored as (0, 0, 1).
  VxDbExtrusion changed;
  if (!extrusion() || !changed.setNormal(normal))
    return Velt::InvalidInput;
  return change(extrusion()->normal, changed.normal);
}

void VxDbImpFieldsEntity::beginChange()
{
  assertWriteEnabled();
  setFlags(kGeometryModified);
}

Velt::ErrorStatus VxDbImpFieldsEntity::transformBy(const VxGeMatrix3d& matrix)
{
  if (matrix.isSingular())
    return Velt::InvalidInput;
  beginChange();
  if (const Velt::ErrorStatus status = applyMatrix(matrix))
    return status;
  setFlags(kTransformed);
  return xData() ? xDataTransformBy(matrix) : Velt::Ok;
}

// --- grips

Velt::ErrorStatus VxDbImpFieldsEntity::getGripPoints(VxGePoint3dArray& points, VxArray<int>&, VxArray<int>&)
{
  VxArray<Grip> grips;
  getGrips(grips);
  for (const Grip& grip : grips)
    points.append(grip.point);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpFieldsEntity::moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  VxArray<Grip> grips;
  getGrips(grips);
  bool movesAll = false;
  int vertices = 0;
  for (const int index : indices)
  {
    // Every index is checked here, before the first change, so a bad one cannot leave some grips
    // moved.
    if (index < 0 || index >= grips.length())
      return Velt::OutOfRange;
    movesAll |= grips[index].role == GripRole::whole;
    vertices += grips[index].role == GripRole::vertex;
  }
  // If all vertices move, the whole entity does, also out of its plane.
  movesAll |= vertices > 1 && vertices == std::count_if(grips.begin(), grips.end(),
                                                        [](const Grip& grip) { return grip.role == GripRole::vertex; });
  if (indices.isEmpty())
    return Velt::Ok;
  if (movesAll)
    return transformBy(VxGeMatrix3d::translation(offset));

  beginChange();
  if (indices.length() == 1)
    return moveGrip(indices[0], offset);
  // moveGrip() can fail after earlier grips have already moved, so this copy restores them all. A
  // single grip has no earlier moves to undo and skips the cloning.
  const std::unique_ptr<VxRxObject> before(self()->clone());
  for (const int index : indices)
    if (const Velt::ErrorStatus status = moveGrip(index, offset))
    {
      self()->copyFrom(before.get());
      return status;
    }
  return Velt::Ok;
}

// Returns positions in the getGrips() list: the vertex grips, or the whole-entity grips if there
// are no vertices. With the roles whole, vertex, vertex the result is {1, 2}, so stretch index 0
// means grip 1.
VxArray<int> VxDbImpFieldsEntity::stretchGrips() const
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

Velt::ErrorStatus VxDbImpFieldsEntity::getStretchPoints(VxGePoint3dArray& points)
{
  VxArray<Grip> grips;
  getGrips(grips);
  for (const int index : stretchGrips())
    points.append(grips[index].point);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpFieldsEntity::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset)
{
  const VxArray<int> grips = stretchGrips();
  VxArray<int> moved;
  for (const int index : indices)
  {
    if (index < 0 || index >= grips.length())
      return Velt::OutOfRange;
    moved.append(grips[index]);
  }
  return moveGripPoints(moved, offset);
}

// --- extrusion

void VxDbExtrusion::listFields(VxDbFields& fields)
{
  fields.value(210, normal);
  fields.value(40, thickness);
}

void VxDbExtrusion::applyMatrix(const VxGeMatrix3d& matrix)
{
  // The length of the transformed unit normal is the scale along it: doubling turns a thickness of
  // 3 into 6.
  const VxGeVector3d up = matrix * normal;
  thickness *= up.length();
  setNormal(up);
}

bool VxDbExtrusion::setNormal(const VxGeVector3d& vector)
{
  const VxGeVector3d unit = vector.normal();
  // One sum tests all three coordinates, since a NaN or an infinity in any of them makes it
  // non-finite.
  if (unit.isZeroLength() || !std::isfinite(unit.x + unit.y + unit.z))
    return false;
  normal = unit;
  return true;
}
