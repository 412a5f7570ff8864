// subDMeshDrawables.h
//
// Draws a large mesh in ranges of faces while it is dragged. The display is told which ranges a change has affected,
// and redraws only these.
#pragma once

#include "dbTypes.h"
#include "giDrawable.h"

#include <memory>
#include <vector>

class VxDbSubDMesh;
class ZqSdSubDMesh;

// A drawable that stands for a part of a mesh. The mesh itself does the drawing.
class VxDbSubentDrawable : public VxGiDrawable
{
public:
  explicit VxDbSubentDrawable(const VxDbSubDMesh& parent) : m_parent(parent) {}

  // Returns how many of the given faces belong to this drawable.
  virtual int countOf(const VxArray<int>& faces) const = 0;

protected:
  const VxDbSubDMesh& m_parent;
};

// Consecutive faces of the plain mesh, with the smooth faces that belong to them. Stores indices and no positions, so
// it stays valid while vertices only move.
class VxDbSubDMeshFacesDrawable : public VxDbSubentDrawable
{
public:
  VxDbSubDMeshFacesDrawable(const VxDbSubDMesh& parent, const ZqSdSubDMesh& smoothMesh, int firstFace, int faceCount);

  int firstFace() const { return m_firstFace; }
  int faceCount() const { return m_faceCount; }
  const VxArray<int>& vertices() const { return m_vertices; }   // indices in the smooth mesh
  const VxArray<int>& faceList() const { return m_faceList; }   // with indices into vertices()
  const VxArray<Int64>& markers() const { return m_markers; }

  int countOf(const VxArray<int>& faces) const override;

protected:
  bool subWorldDraw(VxGiWorldDraw* draw) override;

private:
  int m_firstFace;
  int m_faceCount;
  VxArray<int> m_vertices;
  VxArray<int> m_faceList;
  VxArray<Int64> m_markers;
};

// Owns all ranges of a mesh.
class VxDbSubentDrawableManager
{
public:
  VxDbSubentDrawableManager(const VxDbSubDMesh& parent, const ZqSdSubDMesh& smoothMesh, int faceCount);
  ~VxDbSubentDrawableManager();   // reports the ranges as erased to the display
  VxDbSubentDrawableManager(const VxDbSubentDrawableManager&) = delete;
  VxDbSubentDrawableManager& operator=(const VxDbSubentDrawableManager&) = delete;

  static bool isWorthwhile(const ZqSdSubDMesh& smoothMesh);

  void draw(VxGiWorldDraw& draw) const;
  // Reports the ranges that contain one of the faces as modified. False if a face is in no range.
  bool reportModified(const VxArray<int>& faces) const;

private:
  const VxDbSubDMesh& m_parent;
  std::vector<std::unique_ptr<VxDbSubentDrawable>> m_drawables;
};
