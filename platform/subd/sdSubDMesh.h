// sdSubDMesh.h
//
// A mesh that was smoothed by a number of levels of Catmull-Clark subdivision, and the relations between its parts and those of the
// polygon mesh. Each level divides every face into one quadrilateral per corner, and moves the vertices towards the limit surface.
// Borders stay sharp, but their corners are rounded.
//
// Callers may rely on two things. The vertices of the polygon mesh are the first vertices of the smoothed one, in the same order.
// And the smoothed faces that come from one face are consecutive, and in the order of these faces.
//
// Queries change nothing, so several threads may draw from one object.
#pragma once

#include "sdPolygonMesh.h"

class ZqSdSubDMesh
{
public:
  virtual ~ZqSdSubDMesh() = default;

  virtual void setSubdivisionFlag(bool flag) = 0;   // this and the next two settings are only stored
  virtual void setProcessFlag(bool flag) = 0;
  virtual void setInterruptible(bool interruptible) = 0;

  // Computes the smoothed mesh, and updates normals and orientation of the polygon mesh. At level 0 the result is the polygon mesh
  // itself. InvalidInput for a negative level, SizeOutOfRange for more than 2^24 faces. If only positions have changed since the
  // last call, this takes a fraction of the time.
  virtual Velt::ErrorStatus subdivide(ZqSdPolygonMesh& mesh, int level) = 0;

  // Smooths a mesh that is then to be replaced by the result. Afterwards this object has the vertices and faces, and the two arrays
  // the edges that still have a crease. The caller passes all this to setMesh and setEdgeCreaseArray of the mesh, which does not
  // change here, but prepares to pass its values per face on to the new faces. Creases are reduced by one for each level.
  //
  // If faces of the mesh are selected, only these are replaced by smoothed faces. Adjacent faces get the new vertices in their
  // outlines.
  virtual Velt::ErrorStatus refine(ZqSdPolygonMesh& mesh, int level, VxArray<ZqSdEdge>& edges,
                                   VxArray<double>& creases) = 0;

  virtual const VxArray<VxGePoint3d>& vertices() const = 0;
  virtual const VxArray<int>& faceList() const = 0;
  virtual const VxArray<VxGeVector3d>& normals() const = 0;   // one for each vertex
  virtual int faceCount() const = 0;
  virtual int vertexCount() const = 0;

  // --- from the polygon mesh to the smoothed one and back. InvalidInput for an index out of range.

  virtual Velt::ErrorStatus facesOf(int face, VxArray<int>& smoothFaces) const = 0;   // ascending
  virtual Velt::ErrorStatus level0FaceOf(int smoothFace, int& face) const = 0;
  virtual Velt::ErrorStatus verticesOfFace(int smoothFace, VxArray<int>& vertices) const = 0;
  virtual Velt::ErrorStatus positionsOf(const VxArray<int>& vertices, VxArray<VxGePoint3d>& positions) const = 0;
  // The vertices along an edge of the polygon mesh, from its first vertex to its second.
  virtual Velt::ErrorStatus edgeChain(int edge, VxArray<int>& vertices) const = 0;
  // A point in the middle of the part, on the smoothed mesh.
  virtual Velt::ErrorStatus pointOfFace(int face, VxGePoint3d& point) const = 0;
  virtual Velt::ErrorStatus pointOfEdge(int edge, VxGePoint3d& point) const = 0;
};

// The caller deletes it. The only algorithm is 1; null for any other.
ZqSdSubDMesh* ZqSdCreateSubDMesh(int algorithm);
