// Surfaces for tests: a square of side 10 in the xy plane with a vertex at the origin, walls and tubes.
#pragma once

#include "../drawnSolids.h"
#include "dbPolyline.h"
#include "kelSurf.h"
#include "surfaces/dbPlaneSurface.h"

#include <memory>

using SurfacePtr = std::unique_ptr<VxDbSurface>;

template<class Surface = VxDbSurface>
std::unique_ptr<Surface> surfaceAround(std::initializer_list<VxGePoint3d> corners)
{
  auto surface = std::make_unique<Surface>();
  VxArray<VxGePoint3d> outline = pointsOf(corners);
  outline.append(outline.first());
  EXPECT_EQ(surface->setKELBody(VxModeler::Create::planarSheet(outline)), 0);
  return surface;
}

template<class Surface = VxDbSurface>
std::unique_ptr<Surface> square(double shift = 0, double z = 0)
{
  return surfaceAround<Surface>({{shift, 0, z}, {shift + 10, 0, z}, {shift + 10, 10, z}, {shift, 10, z}});
}

// Returns a wall across the square with normal +x.
template<class Surface = VxDbSurface>
std::unique_ptr<Surface> wall(double x)
{
  return surfaceAround<Surface>({{x, 0, -5}, {x, 10, -5}, {x, 10, 5}, {x, 0, 5}});
}

// Returns a wall on the edge of the square that lies on the y axis.
inline SurfacePtr sideWall()
{
  return surfaceAround({{0, 0, 0}, {0, 10, 0}, {0, 10, 10}, {0, 0, 10}});
}

constexpr VxGePoint3d innerEdge(0, 5, 0);   // midpoint of the edge between the square and the side wall
inline SurfacePtr squareWithWall()
{
  SurfacePtr surface = square();
  VxDbSurface* made = nullptr;
  EXPECT_EQ(surface->unionWith(sideWall().get(), made), 0);
  return surface;
}

// Returns a vertical tube of radius 2 and height 5 whose base is centred at the point.
inline SurfacePtr tube(const VxGePoint3d& base = {})
{
  VxDb3dSolid cylinder;
  EXPECT_EQ(cylinder.createFrustum(5, 2, 2, 2), 0);
  EXPECT_EQ(cylinder.transformBy(VxGeMatrix3d::translation(base - VxGePoint3d(0, 0, -2.5))), 0);
  auto surface = std::make_unique<VxDbSurface>();
  for (const auto& face : VxModeler::Topo::VxKelBody(cylinder.getLockedKELBody()).getFaces())
    if (!face.isPlanar())
    {
      BODY* side = nullptr;
      FACE* const only = face.entity();
      EXPECT_EQ(VxModeler::VxApp::createBodyFromFaces(side, &only, 1), 0);
      EXPECT_EQ(surface->setKELBody(side), 0);
    }
  cylinder.unlockKELBody();
  return surface;
}

inline double areaOf(const VxDbSurface& surface)
{
  double area = -1;
  EXPECT_EQ(surface.getArea(area), 0);
  return area;
}

inline double areaAt(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDbSurface> surface(id);
  return surface ? areaOf(*surface.object()) : -1;
}

// Owns the entities that an operation returns in an array.
class Results
{
public:
  ~Results() { clear(); }
  operator VxArray<VxDbEntity*>&() { return m_entities; }
  int count() const { return m_entities.length(); }
  template<class T>
  T* at(int i) const
  {
    return i < count() ? vxrxCast<T>(m_entities[i]) : nullptr;
  }
  void clear()
  {
    for (const VxDbEntity* entity : m_entities)
      delete entity;
    m_entities.removeAll();
  }

private:
  VxArray<VxDbEntity*> m_entities;
};
