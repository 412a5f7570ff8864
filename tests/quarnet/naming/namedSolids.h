// Solids of a drawing whose manager names their faces and edges.
#pragma once

#include "../modelledSolids.h"
#include "naming/dbAssocPersSubentManager.h"

using Manager = VxDbAssocPersSubentManager;
using ManagerPtr = VxDbObjectPointer<Manager>;

inline ManagerPtr managerOf(VxDbDatabase& drawing)
{
  return ManagerPtr(Manager::getInstanceFromDatabase(&drawing, true), VxDb::kForWrite);
}

inline UInt32 stepOf(const VxDbObjectId& id)
{
  return Manager::getStepIdForObject(VxDbObjectPointer<VxDbObject>(id).object(), false, true);
}

inline std::vector<UInt32> listed(const VxArray<UInt32>& ids)
{
  return std::vector<UInt32>(ids.begin(), ids.end());
}

// Locks the body of a solid as long as this object lives.
struct BodyOf
{
  explicit BodyOf(const VxDbObjectId& id) : solid(id), body(const_cast<BODY*>(solid->getLockedKELBody())) {}
  ~BodyOf() { solid->unlockKELBody(); }
  VxModeler::Topo::VxKelBody topology() const { return VxModeler::Topo::VxKelBody(body); }

  VxDbObjectPointer<VxDb3dSolid> solid;
  BODY* body;
};

// Returns the midpoints of the edges of the solid that the persistent id stands for.
inline std::vector<VxGePoint3d> midpointsOf(UInt32 id, const VxDbObjectId& solid)
{
  const BodyOf owner(solid);
  VxArray<ENTITY*> entities;
  managerOf(*solid.database())->getEntitiesFromPersSubentId(id, owner.body, owner.solid.object(), entities);
  std::vector<VxGePoint3d> places;
  for (ENTITY* entity : entities)
    for (const auto& edge : owner.topology().getEdges())
      if (edge.entity() == entity)
        places.push_back(edge.getMidPoint());
  EXPECT_EQ(int(places.size()), entities.length());
  return places;
}

// Returns a new persistent id of the edge with this midpoint. The id is not purged.
inline UInt32 idOfEdge(const VxDbObjectId& solid, const VxGePoint3d& middle)
{
  BodyOf owner(solid);
  ENTITY* found = nullptr;
  for (const auto& edge : owner.topology().getEdges())
    if (edge.getMidPoint().isEqualTo(middle))
      found = edge.entity();
  return managerOf(*solid.database())->createNewPersSubent(owner.body, found, owner.solid.object(), false);
}

class NamedSolids : public DrawnSolids
{
protected:
  VxDbObjectId post(VxDb3dSolid* solid) { return ::post(drawing, solid); }

  // Replaces the body by a box of this length, whose faces and edges keep their names.
  void rebuild(const VxDbObjectId& id, double length)
  {
    BODY* body = nullptr;
    ASSERT_EQ(VxModeler::VxApp::box(length, 10, 10, body), 0);
    managerOf(drawing)->reevaluatePrimitive(step, false, body);
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    ASSERT_EQ(solid->setKELBody(body), 0);
  }
  void subtract(const VxDbObjectId& id, const SolidPtr& tool)
  {
    const VxDbObjectPointer<VxDb3dSolid> solid(id, VxDb::kForWrite);
    ASSERT_EQ(solid->booleanOper(VxDb::kBoolSubtract, tool.get()), 0);
  }

  // Frees the bodies of the drawing before the base class counts those that are left.
  void TearDown() override
  {
    m_drawing.reset();
    DrawnSolids::TearDown();
  }

private:
  std::unique_ptr<VxDbDatabase> m_drawing = std::make_unique<VxDbDatabase>();

protected:
  VxDbDatabase& drawing = *m_drawing;
  UInt32 step = managerOf(drawing)->createNewStep(false);
};
