/*
 * Implements a mesh of faces that share a common list of vertices, along with the small entities
 * through which vertices and faces are passed in and out. Faces refer to vertices by number,
 * counted from 1; a negative number hides the edge that starts there and 0 marks an unused corner.
 * The mesh copies the plain data out of the entities appended to it, and vertexIterator builds new
 * entities from that data. facetAt resolves the numbers to positions, and explode and the centre
 * snap work from its result.
 */
#include "dbFields.h"
#include "dbImpFaces.h"
#include "fieldAccess.h"
#include "geMatrix.h"
#include "geUtil.h"
#include "impPoint.h"
#include "wires.h"

#include <array>
#include <cstdlib>

namespace {
using Face = std::array<Int16, 4>;

// The four corners take the codes 71 to 74.
void listFace(VxDbFields& fields, Face& face)
{
  for (int i = 0; i < int(face.size()); ++i)
    fields.value(71 + i, face[i]);
}

// A face that is an entity of its own. It has the numbers of its vertices, but not their positions.
class ImpFaceRecord : public VxDbImpPoint
{
public:
  using VxDbImpPoint::VxDbImpPoint;

  Face face = {};

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbFaceRecord");
    listFace(fields, face);
  }
};

class ImpPolyFaceMesh : public VxDbImpFacets
{
public:
  explicit ImpPolyFaceMesh(VxDbEntity* self) : VxDbImpFacets(self) {}

  VxGePoint3dArray vertices;
  VxArray<Face> faces;

  int facetCount() const override { return faces.length(); }
  // Zeros and numbers beyond the vertex list are skipped, so a facet may have fewer than four
  // corners. {1, -2, 3, 0} gives the first three vertices, with the second edge hidden.
  Facet facetAt(int index) const override
  {
    Facet facet;
    for (const Int16 number : faces[index])
      if (number != 0 && std::abs(number) <= vertices.length())
      {
        facet.corners.append(vertices[std::abs(number) - 1]);
        facet.hidden.append(number < 0);
      }
    return facet;
  }

  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override
  {
    for (int i = 0; i < facetCount(); ++i)
    {
      const Facet facet = facetAt(i);
      const int count = facet.corners.length();
      // Fewer than three usable corners make no face.
      if (count < 3)
        continue;
      // A triangle repeats its last corner, since the face entity takes four: corner(3) is then
      // the same as corner(2).
      const auto corner = [&](int k) { return facet.corners[std::min(k, count - 1)]; };
      auto* face = new VxDbFace(corner(0), corner(1), corner(2), corner(3));
      for (int k = 0; k < count; ++k)
        if (facet.hidden[k])
          face->makeEdgeInvisibleAt(k);
      face->setPropertiesFrom(self());
      entities.append(face);
    }
    return Velt::Ok;
  }

  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override
  {
    // Only the centre is particular to this mesh; other modes go to the base class. The marker is
    // the number of a facet counted from 1, and 0 stands for all of them.
    if (mode != VxDbSnap::kCenter)
      return VxDbImpFacets::getOsnapPoints(mode, marker, pick, last, view, points, geomIds, insertion);
    for (int i = 0; i < facetCount(); ++i)
      if (marker == 0 || marker == i + 1)
        points.append(insertion * VxGeUtil::centroidOf(facetAt(i).corners));
    return Velt::Ok;
  }

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbPolyFaceMesh");
    fields.list(90, 10, vertices);
    fields.list(91, faces, [&](Face& face) { listFace(fields, face); });
  }
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override
  {
    // Faces hold numbers and not positions, so moving the vertices is enough.
    for (VxGePoint3d& vertex : vertices)
      vertex.transformBy(matrix);
    return Velt::Ok;
  }
  void getGrips(VxArray<Grip>& grips) const override
  {
    for (const VxGePoint3d& vertex : vertices)
      grips.append({vertex, GripRole::vertex});
  }
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override
  {
    // Every face that refers to this vertex moves with it.
    vertices[index] += offset;
    return Velt::Ok;
  }
};

VxDbImpPoint& impOf(const VxDbPolyFaceMeshVertex* vertex)
{
  return *static_cast<VxDbImpPoint*>(vertex->imp());
}
ImpFaceRecord& impOf(const VxDbFaceRecord* face)
{
  return *static_cast<ImpFaceRecord*>(face->imp());
}
ImpPolyFaceMesh& impOf(const VxDbPolyFaceMesh* mesh)
{
  return *static_cast<ImpPolyFaceMesh*>(mesh->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbPolyFaceMeshVertex, VxDbImpPoint)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbFaceRecord, ImpFaceRecord)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbPolyFaceMesh, ImpPolyFaceMesh)

VxDbPolyFaceMeshVertex::VxDbPolyFaceMeshVertex()
{
  makeImp<VxDbImpPoint>(this);
}

VxDbPolyFaceMeshVertex::VxDbPolyFaceMeshVertex(const VxGePoint3d& position) : VxDbPolyFaceMeshVertex()
{
  impOf(this).position = position;
}

VXDB_FIELD(VxDbPolyFaceMeshVertex, VxGePoint3d, position, setPosition, position)

VxDbFaceRecord::VxDbFaceRecord()
{
  makeImp<ImpFaceRecord>(this);
}

VxDbFaceRecord::VxDbFaceRecord(Int16 v0, Int16 v1, Int16 v2, Int16 v3) : VxDbFaceRecord()
{
  impOf(this).face = {v0, v1, v2, v3};
}

Velt::ErrorStatus VxDbFaceRecord::getVertexAt(int corner, Int16& vertex) const
{
  if (corner < 0 || corner >= int(Face().size()))
    return Velt::OutOfRange;
  vertex = impOf(this).face[size_t(corner)];
  return Velt::Ok;
}

Velt::ErrorStatus VxDbFaceRecord::setVertexAt(int corner, int vertex)
{
  // The lowest Int16 value is excluded because its positive counterpart, 32768, does not fit the
  // type, and the sign only marks a hidden edge.
  if (corner < 0 || corner >= int(Face().size()) || vertex < -INT16_MAX || vertex > INT16_MAX)
    return Velt::OutOfRange;
  return impOf(this).change(impOf(this).face[size_t(corner)], Int16(vertex));
}

VxDbPolyFaceMesh::VxDbPolyFaceMesh()
{
  makeImp<ImpPolyFaceMesh>(this);
}

int VxDbPolyFaceMesh::numVertices() const
{
  return impOf(this).vertices.length();
}

Velt::ErrorStatus VxDbPolyFaceMesh::appendVertex(const VxDbPolyFaceMeshVertex& vertex)
{
  impOf(this).beginChange();
  // Only the position is copied. The entity passed in stays with the caller, and later changes to
  // it do not affect the mesh.
  impOf(this).vertices.append(vertex.position());
  return Velt::Ok;
}

Velt::ErrorStatus VxDbPolyFaceMesh::appendFaceRecord(const VxDbFaceRecord& face)
{
  impOf(this).beginChange();
  // The numbers are not compared with the vertex list here, so faces may be added before their
  // vertices; facetAt skips those that have no vertex.
  impOf(this).faces.append(impOf(&face).face);
  return Velt::Ok;
}

std::unique_ptr<VxDbPartIterator> VxDbPolyFaceMesh::vertexIterator() const
{
  const ImpPolyFaceMesh& mesh = impOf(this);
  // Vertices come first, then faces: with 8 vertices and 6 faces there are 14 items, and index 8
  // is the first face. The count is fixed now, while the items are read later through a reference
  // to the mesh, so the mesh must outlive the iterator and keep its lists unchanged meanwhile.
  // Each item is a new entity, and changing it does not change the mesh.
  return std::make_unique<VxDbPartIterator>(
    mesh.vertices.length() + mesh.faces.length(), [&mesh](int index) -> std::unique_ptr<VxDbEntity> {
      if (index < mesh.vertices.length())
        return std::make_unique<VxDbPolyFaceMeshVertex>(mesh.vertices[index]);
      const Face& face = mesh.faces[index - mesh.vertices.length()];
      return std::make_unique<VxDbFaceRecord>(face[0], face[1], face[2], face[3]);
    });
}
