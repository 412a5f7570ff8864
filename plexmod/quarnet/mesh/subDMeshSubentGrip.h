// subDMeshSubentGrip.h
//
// The data that a mesh attaches to the grip of one of its faces, edges or vertices: which part it is, and the direction of the
// grip's symbol. The mesh owns this data until it is told that the grip is deleted.
#pragma once

#include "giGrip.h"
#include "moduleClass.h"

class VxDbSubDMeshSubentGrip : public VxRxObject
{
  QUARNET_CLASS(VxDbSubDMeshSubentGrip);

public:
  // `direction` is the normal of a face, or the direction of an edge.
  VxDbSubDMeshSubentGrip(VxDbGripData& grip, const VxDbSubentId& id, const VxGeVector3d& direction);

  const VxDbSubentId& subentId() const { return m_id; }
  const VxGeVector3d& direction() const { return m_direction; }

private:
  VxDbSubentId m_id;
  VxGeVector3d m_direction;
};
