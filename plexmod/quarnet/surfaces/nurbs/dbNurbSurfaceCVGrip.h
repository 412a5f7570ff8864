// dbNurbSurfaceCVGrip.h
//
// What a NURBS surface hangs on the grip of a control point: which one it is. The surface keeps these records until it is
// told that the grips are gone.
#pragma once

#include "giGrip.h"
#include "moduleClass.h"

class VxDbNurbSurfaceCVGrip : public VxRxObject
{
  QUARNET_CLASS(VxDbNurbSurfaceCVGrip);

public:
  // Of the control point that the grip lies on.
  VxDbNurbSurfaceCVGrip(VxDbGripData& grip, const VxDbSubentId& id, int u, int v);

  const VxDbSubentId& subentId() const { return m_id; }
  int u() const { return m_u; }   // ids repeat on large surfaces, these do not
  int v() const { return m_v; }
  const VxGePoint3d& point() const { return m_point; }   // before it is dragged

private:
  VxDbSubentId m_id;
  int m_u;
  int m_v;
  VxGePoint3d m_point;
};
