/*
 * Represents a multiline as a path of vertices and a list of offsets, with one parallel line for
 * each offset. The parallel lines are not stored: wires() computes them anew from the path at each
 * call, and the wire base class draws, snaps and intersects with the result. explode() turns the
 * same wires into separate line entities. The setters and the transformation therefore only have
 * to keep vertices, normal and offsets in step.
 */
#include "dbFaces.h"
#include "dbFields.h"
#include "dbImpWireEntity.h"
#include "fieldAccess.h"
#include "geCurve.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "geUtil.h"

namespace {
class ImpMline : public VxDbImpWireEntity
{
public:
  explicit ImpMline(VxDbEntity* self) : VxDbImpWireEntity(self)
  {
    // A new multiline has two lines, half a unit to either side of the path.
    offsets.append(0.5);
    offsets.append(-0.5);
  }

  VxDbWires wires(bool, Int64) const override
  {
    VxDbWires wires;
    VxGePoint3dArray path;
    // Successive equal vertices are dropped, because a segment of no length has no direction to
    // offset.
    for (const VxGePoint3d& vertex : vertices)
      if (path.isEmpty() || path.last() != vertex)
        path.append(vertex);
    // Closing takes at least three points; with two, the closing segment would only run back over
    // the first.
    if (closed && path.length() > 2)
      path.append(path[0]);
    if (path.length() < 2)
      return wires;
    const VxGeCompositeCurve3d middle(path);
    for (const double offset : offsets)
    {
      VxArray<VxGeCurve3d*> line;
      VxGeUtil::offsetChain(middle, normal, -offset, line);
      // Each segment passes into the ownership of the wire list.
      for (VxGeCurve3d* segment : line)
        wires.emplace_back(segment);
    }
    return wires;
  }

  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override
  {
    for (const auto& wire : wires(false, 0))
    {
      VxGePoint3d start, end;
      wire->hasStartPoint(start);
      wire->hasEndPoint(end);
      // The new lines are handed to the caller through the array.
      auto* line = new VxDbLine(start, end);
      line->setNormal(normal);
      line->setPropertiesFrom(self());
      entities.append(line);
    }
    return Velt::Ok;
  }

  VxGePoint3dArray vertices;
  bool closed = false;
  VxGeVector3d normal{0, 0, 1};
  VxArray<double> offsets;

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbMline");
    fields.list(90, 10, vertices);
    fields.value(290, closed);
    fields.value(210, normal);
    fields.list(91, 40, offsets);
  }
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override
  {
    // Under uneven scaling the gaps would depend on the direction of each segment, which one
    // offset per line cannot express. The test comes first, so a refused matrix changes nothing.
    if (!matrix.isUniScaledOrtho())
      return Velt::NotUniform;
    for (VxGePoint3d& vertex : vertices)
      vertex.transformBy(matrix);
    normal = (matrix * normal).normal(VxGeTol(0, 0));
    // The gaps grow with the path: mirroring with a scale of 2 turns 0.5 into -1.
    for (double& offset : offsets)
      offset *= matrix.det() < 0 ? -matrix.scale() : matrix.scale();   // mirroring exchanges left and right
    return Velt::Ok;
  }
  void getGrips(VxArray<Grip>& grips) const override
  {
    for (const VxGePoint3d& vertex : vertices)
      grips.append({vertex, GripRole::vertex});
  }
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override
  {
    // The part of the movement along the normal is removed, so a vertex stays in its plane.
    vertices[index] += offset.orthoProject(normal);
    return Velt::Ok;
  }
};

ImpMline& impOf(const VxDbMline* mline)
{
  return *static_cast<ImpMline*>(mline->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbMline, ImpMline)

VxDbMline::VxDbMline()
{
  makeImp<ImpMline>(this);
}

VXDB_FIELD(VxDbMline, bool, isClosed, setClosed, closed)
VXDB_FIELD(VxDbMline, VxArray<double>, offsets, setOffsets, offsets)

int VxDbMline::numVertices() const
{
  return impOf(this).vertices.length();
}

Velt::ErrorStatus VxDbMline::appendVertex(const VxGePoint3d& vertex)
{
  impOf(this).beginChange();
  impOf(this).vertices.append(vertex);
  return Velt::Ok;
}

Velt::ErrorStatus VxDbMline::getVertexAt(int index, VxGePoint3d& vertex) const
{
  if (index < 0 || index >= numVertices())
    return Velt::OutOfRange;
  vertex = impOf(this).vertices[index];
  return Velt::Ok;
}

VxGeVector3d VxDbMline::normal() const
{
  return impOf(this).normal;
}

Velt::ErrorStatus VxDbMline::setNormal(const VxGeVector3d& normal)
{
  const VxGeVector3d unit = normal.normal();
  // The normal is stored with unit length, and a zero vector is refused before anything changes.
  return unit.isZeroLength() ? Velt::InvalidInput : impOf(this).change(impOf(this).normal, unit);
}
