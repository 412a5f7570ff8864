// subDMeshSubentGrip.h
//
// What a mesh hangs on the grip of one of its faces, edges or vertices: which part it is, and how its mark is turned. The
// mesh owns these records until it is told that the grip is gone.
#pragma once

#include "giGrip.h"
#include "moduleClass.h"

class VxDbSubDMeshSubentGrip : public VxRxObject
{
  QUARNET_CLASS(VxDbSubDMeshSubentGrip);

public:
  // The direction: of a face its normal, of an edge from end to end.
  VxDbSubDMeshSubentGrip(VxDbGripData& grip, const VxDbSubentId& id, const VxGeVector3d& direction);

  const VxDbSubentId& subentId() const { return m_id; }
  const VxGeVector3d& direction() const { return m_direction; }

private:
  VxDbSubentId m_id;
  VxGeVector3d m_direction;
};
