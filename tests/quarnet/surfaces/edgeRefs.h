// Helpers that find edges of entities in a drawing.
#pragma once

#include "assocGeomRef.h"
#include "dbOpen.h"
#include "kelTopo.h"

#include <gtest/gtest.h>

// Returns the edge with this midpoint.
template<class Entity>
VxDbFullSubentPath edgeAt(const VxDbObjectId& id, const VxGePoint3d& middle)
{
  const VxDbObjectPointer<Entity> entity(id);
  VxDbSubentId found;
  for (const auto& edge : VxModeler::Topo::VxKelBody(entity->getLockedKELBody()).getEdges())
    if (edge.getMidPoint().isEqualTo(middle, VxGeTol(1e-6)))
      found = entity->internalSubentId(edge.entity());
  entity->unlockKELBody();
  EXPECT_FALSE(found.isNull());
  return {id, found};
}

inline VxDbPathRef pathRef(const VxDbFullSubentPath& edge)
{
  VxArray<VxDbEdgeRef> edges;
  edges.append(VxDbEdgeRef(edge));
  return VxDbPathRef(edges);
}
