// Faces, solids and traces.

#include "dbFields.h"
#include "dbImpFaces.h"
#include "fieldAccess.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "geUtil.h"
#include "giDraw.h"

namespace {
constexpr int kCornerCount = 4;

bool isCorner(int index)
{
  return index >= 0 && index < kCornerCount;
}

// Holds four corners and a hidden flag for each. The facet, the fields and the grips are all
// derived from these two arrays, so nothing else needs an update when a corner moves.
class ImpFace : public VxDbImpFacets
{
public:
  explicit ImpFace(VxDbEntity* self) : VxDbImpFacets(self) {}

  int facetCount() const override { return 1; }
  // Leaves out a corner that repeats an earlier one, so a face whose last two corners coincide
  // becomes a triangle. Corner and flag are appended together because worldDraw reads both lists
  // with the same index.
  Facet facetAt(int) const override
  {
    Facet facet;
    for (int i = 0; i < kCornerCount; ++i)
      if (!facet.corners.contains(points[i]))
      {
        facet.corners.append(points[i]);
        facet.hidden.append(hidden[i]);
      }
    return facet;
  }

  VxGePoint3d points[kCornerCount];
  bool hidden[kCornerCount] = {};

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbFace");
    for (int i = 0; i < kCornerCount; ++i)
    {
      // Corner i is kept under 10 + i and its flag under 290 + i, so corner 2 uses 12 and 292.
      fields.value(10 + i, points[i]);
      fields.value(290 + i, hidden[i]);
    }
  }
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override
  {
    for (VxGePoint3d& point : points)
      point.transformBy(matrix);
    return Velt::Ok;
  }
  void getGrips(VxArray<Grip>& grips) const override
  {
    for (const VxGePoint3d& point : points)
      grips.append({point, GripRole::vertex});
  }
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override
  {
    // The index must be 0 to 3; it equals the corner index because getGrips appends one grip for
    // each corner in order.
    points[index] += offset;
    return Velt::Ok;
  }
};

ImpFace& impOf(const VxDbFace* face)
{
  return *static_cast<ImpFace*>(face->imp());
}
// Serves both solids and traces through their common base. For a VxDbFace the overload above is
// the closer match, so each call reaches the right implementation type.
VxDbImpSolid& impOf(const VxDbEntity* solid)
{
  return *static_cast<VxDbImpSolid*>(solid->imp());
}
}   // namespace

// --- what faces share

VxDbWires VxDbImpFacets::wires(bool, Int64 marker) const
{
  VxDbWires wires;
  for (int i = 0; i < facetCount(); ++i)
  {
    // Marker 0 selects all facets and marker i + 1 selects facet i alone, the same numbers that
    // worldDraw gives to its wires. A facet not selected has no corners and adds no edges.
    const VxGePoint3dArray corners = marker == 0 || marker == i + 1 ? facetAt(i).corners : VxGePoint3dArray();
    // Three or more corners form a closed outline. Two corners give one segment instead of a way
    // there and back, and one corner gives none.
    const int edges = corners.length() > 2 ? corners.length() : corners.length() - 1;
    for (int k = 0; k < edges; ++k)
      wires.push_back(std::make_unique<VxGeLineSeg3d>(corners[k], corners[(k + 1) % corners.length()]));
  }
  return wires;
}

Velt::ErrorStatus VxDbImpFacets::getPlane(VxGePlane& plane, VxDb::Planarity& planarity)
{
  VxGePoint3dArray corners;
  // The corners of all facets are tested together, so facets that are flat one by one but lie in
  // different planes count as not planar.
  for (int i = 0; i < facetCount(); ++i)
    corners.append(facetAt(i).corners);
  VxGeVector3d normal;
  // The planarity is written before any return, so the caller can read it on failure too.
  planarity = planarityOfPoints(corners, normal);
  if (planarity == VxDb::kNonPlanar)
    return Velt::NotPlanar;
  if (corners.isEmpty() || planarity == VxDb::kLinear)
    return Velt::Degenerate;
  // An extrusion normal takes precedence over the computed one, whose direction need not match the
  // side the entity is seen from.
  plane.set(corners[0], extrusion() ? extrusion()->normal : normal);
  return Velt::Ok;
}

bool VxDbImpFacets::worldDraw(VxGiWorldDraw* draw)
{
  VxDbImpEntity::worldDraw(draw);
  const bool isFilled = draw->regenType() == VxGi::kHiddenLines || draw->regenType() == VxGi::kShaded;
  const VxDbExtrusion* upright = extrusion();
  for (int i = 0; i < facetCount(); ++i)
  {
    // This must be a copy, because its corners are shifted further down to draw the second shell.
    Facet facet = facetAt(i);
    const int count = facet.corners.length();
    // Fewer than three corners enclose no area, so such a facet is drawn as wires even in the
    // filled modes. The hidden flags affect only this branch.
    if (!isFilled || count < 3)
    {
      for (int k = 0; k < count && count > 1; ++k)
        if (!facet.hidden[k])
          drawWire(draw, VxGeLineSeg3d(facet.corners[k], facet.corners[(k + 1) % count]), i + 1);
      continue;
    }
    // The face list starts with the number of corners, followed by their indices: four corners
    // give 4, 0, 1, 2, 3.
    VxArray<int> face;
    face.append(count);
    for (int k = 0; k < count; ++k)
      face.append(k);
    draw->geometry().shell(count, facet.corners.asArrayPtr(), face.length(), face.asArrayPtr());
    if (!upright || upright->thickness == 0.0)
      continue;
    // With a thickness the same outline is drawn again, moved by the extrusion height; the face
    // list still fits because only the positions change.
    for (VxGePoint3d& corner : facet.corners)
      corner += upright->height();
    draw->geometry().shell(count, facet.corners.asArrayPtr(), face.length(), face.asArrayPtr());
  }
  return true;
}

// --- face

VXDB_DEFINE_CLASS_WITH_IMP(VxDbFace, ImpFace)

VxDbFace::VxDbFace()
{
  makeImp<ImpFace>(this);
}

VxDbFace::VxDbFace(const VxGePoint3d& p0, const VxGePoint3d& p1, const VxGePoint3d& p2, const VxGePoint3d& p3)
  : VxDbFace()
{
  const VxGePoint3d points[] = {p0, p1, p2, p3};
  // Fills the array directly, one entry for each corner, in the order of the parameters.
  std::copy(points, points + kCornerCount, impOf(this).points);
}

Velt::ErrorStatus VxDbFace::getVertexAt(int index, VxGePoint3d& point) const
{
  // On a wrong index the output point keeps its value.
  if (!isCorner(index))
    return Velt::OutOfRange;
  point = impOf(this).points[index];
  return Velt::Ok;
}

Velt::ErrorStatus VxDbFace::setVertexAt(int index, const VxGePoint3d& point)
{
  return isCorner(index) ? impOf(this).change(impOf(this).points[index], point) : Velt::OutOfRange;
}

Velt::ErrorStatus VxDbFace::isEdgeVisibleAt(int index, bool& visible) const
{
  if (!isCorner(index))
    return Velt::OutOfRange;
  // The flag stores the opposite of what is asked, so a new face, whose flags start as false, has
  // visible edges.
  visible = !impOf(this).hidden[index];
  return Velt::Ok;
}

Velt::ErrorStatus VxDbFace::makeEdgeVisibleAt(int index)
{
  return isCorner(index) ? impOf(this).change(impOf(this).hidden[index], false) : Velt::OutOfRange;
}

Velt::ErrorStatus VxDbFace::makeEdgeInvisibleAt(int index)
{
  return isCorner(index) ? impOf(this).change(impOf(this).hidden[index], true) : Velt::OutOfRange;
}

// --- solid and trace

#define VXDB_SOLID(Class)                                                                                              \
  VXDB_DEFINE_CLASS_WITH_IMP(Class, VxDbImpSolid)                                                                      \
  Class::Class()                                                                                                       \
  {                                                                                                                    \
    makeImp<VxDbImpSolid>(this);                                                                                       \
  }                                                                                                                    \
  Class::Class(const VxGePoint3d& p0, const VxGePoint3d& p1, const VxGePoint3d& p2, const VxGePoint3d& p3) : Class()   \
  {                                                                                                                    \
    impOf(this).setElevation(p0.z); /* corners that follow stay in the plane, and the normal keeps its side */         \
    int index = 0;                                                                                                     \
    for (const VxGePoint3d& point : {p0, p1, p2, p3})                                                                  \
      setPointAt(index++, point);                                                                                      \
  }                                                                                                                    \
  Velt::ErrorStatus Class::getPointAt(int index, VxGePoint3d& point) const                                             \
  {                                                                                                                    \
    return impOf(this).getPointAt(index, point);                                                                       \
  }                                                                                                                    \
  Velt::ErrorStatus Class::setPointAt(int index, const VxGePoint3d& point)                                             \
  {                                                                                                                    \
    return impOf(this).setPointAt(index, point);                                                                       \
  }                                                                                                                    \
  VXDB_EXTRUSION(Class)

// Both classes share VxDbImpSolid, so a change there affects solids and traces alike.
VXDB_SOLID(VxDbSolid)
VXDB_SOLID(VxDbTrace)

Velt::ErrorStatus VxDbImpSolid::getPointAt(int index, VxGePoint3d& point) const
{
  if (!isCorner(index))
    return Velt::OutOfRange;
  point = m_points[index];
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpSolid::setPointAt(int index, const VxGePoint3d& point)
{
  if (!isCorner(index))
    return Velt::OutOfRange;
  // The corner is stored before followCorners runs, because the plane is worked out from all
  // corners including the new one.
  change(m_points[index], point);
  followCorners();
  return Velt::Ok;
}

Velt::ErrorStatus VxDbImpSolid::setElevation(double elevation)
{
  beginChange();
  // Each corner moves along the normal by the height it lacks. With normal (0,0,1) and elevation 5
  // the point (1,2,3) moves by 2 to (1,2,5), so corners at different heights all end in one plane.
  for (VxGePoint3d& point : m_points)
    point += m_extrusion.normal * (elevation - point.asVector().dotProduct(m_extrusion.normal));
  return Velt::Ok;
}

// The corners decide in which plane the solid lies; the normal only says from which side it is seen.
void VxDbImpSolid::followCorners()
{
  const VxGePoint3dArray corners = facetAt(0).corners;
  VxGeVector3d normal;
  // The old normal stays while the corners do not define a plane of their own, for example when
  // fewer than three are distinct, and when the plane already has that direction.
  if (corners.length() < 3 || planarityOfPoints(corners, normal) != VxDb::kPlanar ||
      normal.isParallelTo(m_extrusion.normal))
    return;
  // Of the two opposite normals the one nearer to the old is taken: old (0,0,1) and computed
  // (0,0.6,-0.8) give (0,-0.6,0.8).
  m_extrusion.setNormal(normal.dotProduct(m_extrusion.normal) < 0 ? -normal : normal);
}

VxDbImpFacets::Facet VxDbImpSolid::facetAt(int) const
{
  Facet facet;
  // The corners are stored in a zigzag, so the last two are exchanged to walk around the outline.
  // Stored as (0,0), (1,0), (0,1), (1,1), they come out as a square; in stored order two edges
  // would cross.
  for (const int i : {0, 1, 3, 2})
    if (!facet.corners.contains(m_points[i]))
    {
      facet.corners.append(m_points[i]);
      facet.hidden.append(false);
    }
  return facet;
}

void VxDbImpSolid::listFields(VxDbFields& fields)
{
  // The implementation is the same for both classes, so the class name has to come from the entity
  // it belongs to.
  fields.beginClass(VxDbTrace::cast(self()) ? L"VxDbTrace" : L"VxDbSolid");
  for (int i = 0; i < kCornerCount; ++i)
    fields.value(10 + i, m_points[i]);
  m_extrusion.listFields(fields);
}

Velt::ErrorStatus VxDbImpSolid::applyMatrix(const VxGeMatrix3d& matrix)
{
  for (VxGePoint3d& point : m_points)
    point.transformBy(matrix);
  m_extrusion.applyMatrix(matrix);
  // Must come last, since it compares the moved corners with the transformed normal to keep the
  // side.
  followCorners();
  return Velt::Ok;
}

void VxDbImpSolid::getGrips(VxArray<Grip>& grips) const
{
  for (const VxGePoint3d& point : m_points)
    grips.append({point, GripRole::vertex});
}

Velt::ErrorStatus VxDbImpSolid::moveGrip(int index, const VxGeVector3d& offset)
{
  // Only the part of the offset within the plane counts. The corner stays in the plane, so the
  // normal needs no update here, unlike in setPointAt.
  m_points[index] += offset.orthoProject(m_extrusion.normal);
  return Velt::Ok;
}
