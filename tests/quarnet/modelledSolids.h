// Boxes for tests, and functions that return ids of their faces and edges by position.
#pragma once

#include "drawnSolids.h"

#include <memory>

using SolidPtr = std::unique_ptr<VxDb3dSolid>;

inline SolidPtr box(double length, double width, double height, const VxGeVector3d& offset = {})
{
  auto solid = std::make_unique<VxDb3dSolid>();
  EXPECT_EQ(solid->createBox(length, width, height), 0);
  EXPECT_EQ(solid->transformBy(VxGeMatrix3d::translation(offset)), 0);
  return solid;
}

inline SolidPtr cube(const VxGeVector3d& offset = {})
{
  return box(10, 10, 10, offset);
}

template<class Entity>
double volumeOf(Entity& entity)
{
  return shapeOf(entity).volume;
}

// Owns subentity ids, and passes them to operations as an array of pointers.
class SubentIds
{
public:
  void add(const VxDbSubentId& id)
  {
    m_ids.push_back(std::make_unique<VxDbSubentId>(id));
    m_pointers.append(m_ids.back().get());
  }
  operator const VxArray<VxDbSubentId*>&() const { return m_pointers; }
  const VxDbSubentId& operator[](int i) const { return *m_pointers[i]; }
  int count() const { return m_pointers.length(); }

private:
  std::vector<std::unique_ptr<VxDbSubentId>> m_ids;
  VxArray<VxDbSubentId*> m_pointers;
};

// Returns the planar faces whose normal has this direction, or all faces if none is given.
inline SubentIds facesTowards(VxDb3dSolid& solid, const VxGeVector3d& direction = {})
{
  SubentIds ids;
  const VxModeler::Topo::VxKelBody body(solid.getLockedKELBody());
  for (const auto& face : body.getFaces())
  {
    VxGeVector3d normal;
    if (direction.isZeroLength() || (face.isPlanar(nullptr, &normal) && normal.isEqualTo(direction)))
      ids.add(solid.internalSubentId(face.entity()));
  }
  solid.unlockKELBody();
  return ids;
}

inline VxDbSubentId faceAt(VxDb3dSolid& solid, const VxGePoint3d& point)
{
  VxDbSubentId id;
  const VxModeler::Topo::VxKelBody body(solid.getLockedKELBody());
  for (const auto& face : body.getFaces())
    if (face.contains(point))
      id = solid.internalSubentId(face.entity());
  solid.unlockKELBody();
  return id;
}

inline SubentIds curvedFaces(VxDb3dSolid& solid)
{
  SubentIds ids;
  const VxModeler::Topo::VxKelBody body(solid.getLockedKELBody());
  for (const auto& face : body.getFaces())
    if (!face.isPlanar())
      ids.add(solid.internalSubentId(face.entity()));
  solid.unlockKELBody();
  return ids;
}

// Returns the edges of a solid or surface whose midpoint is this one, or all edges if none is given.
template<class Entity>
SubentIds edgesAt(Entity& entity, const VxGePoint3d* middle = nullptr)
{
  SubentIds ids;
  const VxModeler::Topo::VxKelBody body(entity.getLockedKELBody());
  for (const auto& edge : body.getEdges())
    if (!middle || edge.getMidPoint().isEqualTo(*middle, VxGeTol(1e-6)))
      ids.add(entity.internalSubentId(edge.entity()));
  entity.unlockKELBody();
  return ids;
}

// Returns an edge that passes through the point, or a null id.
inline VxDbSubentId edgeThrough(VxDb3dSolid& solid, const VxGePoint3d& point)
{
  VxDbSubentId id;
  const VxModeler::Topo::VxKelBody body(solid.getLockedKELBody());
  for (const auto& edge : body.getEdges())
  {
    double distance = 0;
    VxGePoint3d closest;
    if (edge.distance(point, distance, closest) && distance < 1e-5)
      id = solid.internalSubentId(edge.entity());
  }
  solid.unlockKELBody();
  return id;
}

// Returns one solid of three cubes: two that intersect each other, and one apart. No operation would make such a solid.
inline SolidPtr crossingCubes()
{
  const SolidPtr cubes[] = {cube(), cube({5, 5, 5}), cube({40, 0, 0})};
  std::vector<FACE*> faces;
  for (const SolidPtr& one : cubes)
    for (const auto& face : VxModeler::Topo::VxKelBody(one->getLockedKELBody()).getFaces())
      faces.push_back(face.entity());
  BODY* body = nullptr;
  EXPECT_EQ(VxModeler::VxApp::createBodyFromFaces(body, faces.data(), faces.size()), 0);
  EXPECT_TRUE(VxModeler::Topo::convertSheetToSolid(body));
  for (const SolidPtr& one : cubes)
    one->unlockKELBody();
  auto solid = std::make_unique<VxDb3dSolid>();
  EXPECT_EQ(solid->setKELBody(body), 0);
  return solid;
}
