// subDMeshDrawables.h
//
// A large mesh is drawn in ranges of faces while it is dragged: what shows the drawing hears which of them a change has
// touched, and draws only those anew.
#pragma once

#include "dbTypes.h"
#include "giDrawable.h"

#include <memory>
#include <vector>

class VxDbSubDMesh;
class ZqSdSubDMesh;

// Stands for a part of an entity, which draws it.
class VxDbSubentDrawable : public VxGiDrawable
{
public:
  explicit VxDbSubentDrawable(const VxDbSubDMesh& parent) : m_parent(parent) {}

  // How many of the faces are of this drawable.
  virtual int countOf(const VxArray<int>& faces) const = 0;

protected:
  const VxDbSubDMesh& m_parent;
};

// Faces that follow each other, with the smooth faces that come from them. Positions are looked up at each drawing, so
// the range is good as long as faces keep their corners.
class VxDbSubDMeshFacesDrawable : public VxDbSubentDrawable
{
public:
  VxDbSubDMeshFacesDrawable(const VxDbSubDMesh& parent, const ZqSdSubDMesh& smoothMesh, int firstFace, int faceCount);

  int firstFace() const { return m_firstFace; }
  int faceCount() const { return m_faceCount; }
  const VxArray<int>& vertices() const { return m_vertices; }   // of the smooth mesh
  const VxArray<int>& faceList() const { return m_faceList; }   // with places in that list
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

// All ranges of a mesh.
class VxDbSubentDrawableManager
{
public:
  VxDbSubentDrawableManager(const VxDbSubDMesh& parent, const ZqSdSubDMesh& smoothMesh, int faceCount);
  ~VxDbSubentDrawableManager();   // reports them as erased
  VxDbSubentDrawableManager(const VxDbSubentDrawableManager&) = delete;
  VxDbSubentDrawableManager& operator=(const VxDbSubentDrawableManager&) = delete;

  static bool isWorthwhile(const ZqSdSubDMesh& smoothMesh);

  void draw(VxGiWorldDraw& draw) const;
  // Reports the ranges that hold one of the faces; false when a face is in none.
  bool reportModified(const VxArray<int>& faces) const;

private:
  const VxDbSubDMesh& m_parent;
  std::vector<std::unique_ptr<VxDbSubentDrawable>> m_drawables;
};
