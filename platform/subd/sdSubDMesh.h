// sdSubDMesh.h
//
// The smoothed mesh of one level, by the rules of Catmull and Clark, and the ways between it and the polygon mesh it was
// made from. Each level cuts every face into one quadrilateral per corner and moves everything towards the surface that
// endless smoothing would give. Borders stay sharp, their corners become round.
//
// Two things may be relied on: the vertices of the polygon mesh are the first vertices of the smoothed one, in the same
// order; and the faces that come from one of its faces lie together, in its order.
//
// Queries write nothing, so several threads may draw from one object.
#pragma once

#include "sdPolygonMesh.h"

class ZqSdSubDMesh
{
public:
  virtual ~ZqSdSubDMesh() = default;

  virtual void setSubdivisionFlag(bool flag) = 0;   // the two flags and the next are kept and change nothing
  virtual void setProcessFlag(bool flag) = 0;
  virtual void setInterruptible(bool interruptible) = 0;

  // Also brings normals and orientation of the polygon mesh up to date. At level 0 the result is the polygon mesh
  // itself. InvalidInput for a negative level, SizeOutOfRange for more than 2^24 faces. When only positions have
  // changed since the last call, this takes a fraction of the time.
  virtual Velt::ErrorStatus subdivide(ZqSdPolygonMesh& mesh, int level) = 0;

  // Smooths the mesh in order to replace it: vertices and faces stand here afterwards, the edges that still have a
  // crease in the two arrays, all to be handed to the mesh's setMesh and setEdgeCreaseArray. The mesh itself stays as
  // it is and remembers its values per face for that setMesh. Creases lose one for each level.
  // With faces selected in the mesh only those are replaced by their smooth faces. Their neighbours take the new
  // vertices into their outlines.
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
