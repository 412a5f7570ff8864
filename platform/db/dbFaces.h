// dbFaces.h
//
// Entities of flat faces: the 3D face, the filled 2D solid and trace, the polyface mesh; and the multiline, a band of
// parallel lines.
#pragma once

#include "dbPolyline.h"

// Three or four corners in space; a triangle repeats one. Edge i runs from corner i to the next, and may be hidden.
class VxDbFace : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbFace)
public:
  VxDbFace();
  VxDbFace(const VxGePoint3d& p0, const VxGePoint3d& p1, const VxGePoint3d& p2, const VxGePoint3d& p3);

  Velt::ErrorStatus getVertexAt(int index, VxGePoint3d& point) const;   // OutOfRange
  Velt::ErrorStatus setVertexAt(int index, const VxGePoint3d& point);
  Velt::ErrorStatus isEdgeVisibleAt(int index, bool& visible) const;
  Velt::ErrorStatus makeEdgeVisibleAt(int index);
  Velt::ErrorStatus makeEdgeInvisibleAt(int index);
};

// A filled face. Its outline runs through the corners in the order 0, 1, 3, 2.
class VxDbSolid : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbSolid)
public:
  VxDbSolid();
  VxDbSolid(const VxGePoint3d& p0, const VxGePoint3d& p1, const VxGePoint3d& p2, const VxGePoint3d& p3);

  Velt::ErrorStatus getPointAt(int index, VxGePoint3d& point) const;   // OutOfRange
  Velt::ErrorStatus setPointAt(int index, const VxGePoint3d& point);
  double thickness() const;
  Velt::ErrorStatus setThickness(double thickness);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
};

// One piece of a wide line. Its corners have the same order as those of the solid.
class VxDbTrace : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbTrace)
public:
  VxDbTrace();
  VxDbTrace(const VxGePoint3d& p0, const VxGePoint3d& p1, const VxGePoint3d& p2, const VxGePoint3d& p3);

  Velt::ErrorStatus getPointAt(int index, VxGePoint3d& point) const;   // OutOfRange
  Velt::ErrorStatus setPointAt(int index, const VxGePoint3d& point);
  double thickness() const;
  Velt::ErrorStatus setThickness(double thickness);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
};

// --- polyface mesh

class VxDbPolyFaceMeshVertex : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbPolyFaceMeshVertex)
public:
  VxDbPolyFaceMeshVertex();
  explicit VxDbPolyFaceMeshVertex(const VxGePoint3d& position);

  VxGePoint3d position() const;
  Velt::ErrorStatus setPosition(const VxGePoint3d& position);
};

// A face of a mesh: up to four of the mesh's vertices, counted from 1. A negative number hides the edge that starts
// there, 0 is no corner.
class VxDbFaceRecord : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbFaceRecord)
public:
  VxDbFaceRecord();
  VxDbFaceRecord(Int16 v0, Int16 v1, Int16 v2, Int16 v3 = 0);

  Velt::ErrorStatus getVertexAt(int corner, Int16& vertex) const;
  Velt::ErrorStatus setVertexAt(int corner, int vertex);   // OutOfRange for a number that takes more than 16 bits
};

// A mesh of vertices and faces between them. As in polylines, these are not objects of their own but part of the mesh.
// The iterator returns first all vertices, then all faces.
class VxDbPolyFaceMesh : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbPolyFaceMesh)
public:
  VxDbPolyFaceMesh();

  int numVertices() const;
  Velt::ErrorStatus appendVertex(const VxDbPolyFaceMeshVertex& vertex);
  Velt::ErrorStatus appendFaceRecord(const VxDbFaceRecord& face);
  std::unique_ptr<VxDbPartIterator> vertexIterator() const;
};

// --- multiline

// A band of parallel lines along a planar row of vertices. An offset is the distance of a line from that row, to the
// left if seen against the normal.
class VxDbMline : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbMline)
public:
  VxDbMline();

  int numVertices() const;
  Velt::ErrorStatus appendVertex(const VxGePoint3d& vertex);
  Velt::ErrorStatus getVertexAt(int index, VxGePoint3d& vertex) const;
  bool isClosed() const;
  Velt::ErrorStatus setClosed(bool closed);
  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
  VxArray<double> offsets() const;   // initially half a unit to either side
  Velt::ErrorStatus setOffsets(const VxArray<double>& offsets);
};
