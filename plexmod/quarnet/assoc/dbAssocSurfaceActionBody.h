// dbAssocSurfaceActionBody.h
//
// The base of the actions that make or change a surface. Each writes one surface or solid, the resulting surface. If the action is
// semi-associative, the surface does not follow its inputs, but loses its actions when an input gets another shape.
//
// Everything is done by the implementation (dbImpAssocSurfaceActionBody.h).
#pragma once

#include "assocActionBody.h"
#include "assocClass.h"

class VxDbEntity;
class VxDbGripData;
class VxDbImpAssocSurfaceActionBody;

class QUARNET_API VxDbAssocSurfaceActionBody : public VxDbAssocParamBasedActionBody
{
  QUARNET_BASE_CLASS(VxDbAssocSurfaceActionBody, VxDbAssocParamBasedActionBody, VxDbImpAssocSurfaceActionBody)
public:
  explicit VxDbAssocSurfaceActionBody(VxDbAssocCreateImpObject create);

  virtual bool isSemiAssociativitySatisfiedOverride();
  // Grips that belong to the action and not to the surface.
  virtual Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                          const VxGeVector3d& viewDir, int flags);
  virtual Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds);
  virtual Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags);
  virtual Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset);
  virtual Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset);
  virtual void gripStatus(VxDb::GripStat status);
  virtual Velt::ErrorStatus getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                             VxGeVector3d& xAxis);
  virtual void list();

  VxDbObjectId resultingSurfaceDep(bool createIfNone, bool writeOnly);
  VxDbObjectId resultingSurface() const;
  Velt::ErrorStatus setResultingSurface(const VxDbObjectId& surface, bool writeOnly);
  bool isSemiAssociative() const;

  // --- the actions on an entity (surfaceActionQueries.cpp)

  // Lists the actions to which the names of the face, edge or vertex belong.
  static Velt::ErrorStatus findActionsThatAffectedTopologicalSubentity(const VxDbEntity* entity,
                                                                       const VxDbSubentId& subent,
                                                                       VxArray<VxDbObjectId>& actions);
  // Lists the actions on the entity, and for each of them the parts whose names belong to it. With `around`, edges and vertices
  // also count as named by the names of adjacent faces.
  static Velt::ErrorStatus getTopologicalSubentitiesForActionsOnEntity(const VxDbEntity* entity, bool around,
                                                                       VxArray<VxDbObjectId>& actions,
                                                                       VxArray<VxArray<VxDbSubentId>>& subents);
  static Velt::ErrorStatus getSurfacesDirectlyDependentOnObject(const VxDbObject* object,
                                                                VxArray<VxDbObjectId>& surfaces);
};

struct QUARNET_API VxDbAssocSurfaceActionBodyUtils
{
  // Tells the action that made the entity that the user is changing the entity by grips. The action then takes over the change;
  // otherwise, the change could end the associativity.
  static Velt::ErrorStatus setAllowGripEditingResultingEntity(const VxDbEntity* entity);
};
