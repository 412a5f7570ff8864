// dbAssocSurfaceActionBody.h
//
// The actions that make or change a surface, as others see them. They write one surface or solid, the resulting surface.
// One that only guards what it was made from is semi-associative: it leaves the surface when an input has another shape.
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

  // Whose names the face, edge or vertex bears.
  static Velt::ErrorStatus findActionsThatAffectedTopologicalSubentity(const VxDbEntity* entity,
                                                                       const VxDbSubentId& subent,
                                                                       VxArray<VxDbObjectId>& actions);
  // The other way round: for each action on the entity the parts that bear its name. `around` counts for an edge or vertex
  // the names of the faces around it too.
  static Velt::ErrorStatus getTopologicalSubentitiesForActionsOnEntity(const VxDbEntity* entity, bool around,
                                                                       VxArray<VxDbObjectId>& actions,
                                                                       VxArray<VxArray<VxDbSubentId>>& subents);
  static Velt::ErrorStatus getSurfacesDirectlyDependentOnObject(const VxDbObject* object,
                                                                VxArray<VxDbObjectId>& surfaces);
};

struct QUARNET_API VxDbAssocSurfaceActionBodyUtils
{
  // The surface that the action makes is moved by its own grips, and what they change is meant for the action.
  static Velt::ErrorStatus setAllowGripEditingResultingEntity(const VxDbEntity* entity);
};
