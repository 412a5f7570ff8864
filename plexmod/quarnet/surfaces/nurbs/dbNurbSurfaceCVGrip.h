// dbNurbSurfaceCVGrip.h
//
// The record that a NURBS surface attaches to the grip of a control point, to know which point the grip moves. The surface keeps
// these records until it is told that the grips are gone.
#pragma once

#include "giGrip.h"
#include "moduleClass.h"

class VxDbNurbSurfaceCVGrip : public VxRxObject
{
  QUARNET_CLASS(VxDbNurbSurfaceCVGrip);

public:
  // `id`, u and v identify the control point at which the grip lies.
  VxDbNurbSurfaceCVGrip(VxDbGripData& grip, const VxDbSubentId& id, int u, int v);

  const VxDbSubentId& subentId() const { return m_id; }
  int u() const { return m_u; }   // index of the control point; unlike ids, indices do not repeat on large surfaces
  int v() const { return m_v; }
  const VxGePoint3d& point() const { return m_point; }   // position before the drag

private:
  VxDbSubentId m_id;
  int m_u;
  int m_v;
  VxGePoint3d m_point;
};
