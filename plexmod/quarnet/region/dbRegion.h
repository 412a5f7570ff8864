// dbRegion.h
//
// A flat area as the rest of the host sees it: one kernel sheet whose faces lie in one plane, or none yet. An empty
// region lies in the world's xy plane.
//
// Bodies are copied, handed over and locked as those of solids (db3dSolid.h).
#pragma once

#include "dbEntity.h"
#include "moduleClass.h"

class BODY;
class ENTITY;
class VxDbImpRegion;

class QUARNET_API VxDbRegion : public VxDbEntity
{
  QUARNET_CLASS_WITH_IMP(VxDbRegion, VxDbEntity, VxDbImpRegion)
  QUARNET_CLASS_ID(0x251941F4, 0xEFF8, 0x4E7F, {0x80, 0x4A, 0x23, 0xA1, 0xBE, 0x69, 0x86, 0x56})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // All regions that the curves enclose, as new entities; what is no region leaves a null in its place.
  static Velt::ErrorStatus createFromCurves(const VxArray<void*>& curves, VxArray<void*>& regions);
  static Velt::ErrorStatus createFromCurves(const VxArray<VxDbEntity*>& curves, VxArray<VxDbRegion*>& regions);

  Velt::ErrorStatus getPlane(VxGePlane& plane, VxDb::Planarity& planarity) const override;
  bool usesGraphicsCache() const override { return true; }

  virtual Velt::ErrorStatus getPerimeter(double& perimeter) const;
  virtual Velt::ErrorStatus getArea(double& area) const;
  virtual BODY* KELBodyCopy(bool = false) const;
  virtual const BODY* getLockedKELBody();
  virtual void unlockKELBody();
  virtual BODY* getLockedWritableKELBody();
  virtual void commitWritableKELBody();
  virtual Velt::ErrorStatus setKELBody(const void* body);   // refused unless it is flat
  // Measured in the frame of origin and axes.
  virtual Velt::ErrorStatus getAreaProp(const VxGePoint3d& origin, const VxGeVector3d& xAxis, const VxGeVector3d& yAxis,
                                        double& perimeter, double& area, VxGePoint2d& centroid, double momInertia[2],
                                        double& prodInertia, double prinMoments[2], VxGeVector2d prinAxes[2],
                                        double radiiGyration[2], VxGePoint2d& extentsLow,
                                        VxGePoint2d& extentsHigh) const;
  virtual Velt::ErrorStatus getPlane(VxGePlane& plane) const;
  virtual bool isNull() const;
  virtual Velt::ErrorStatus getNormal(VxGeVector3d& normal) const;
  virtual VxDbSubentId internalSubentId(void* kelEntity);
  virtual ENTITY* internalSubentPtr(const VxDbSubentId& id) const;
  // The other region gives its body away and is empty afterwards.
  virtual Velt::ErrorStatus booleanOper(VxDb::BoolOperType operation, VxDbRegion* other);
  virtual UInt32 numChanges() const;   // of the body, since the region was made or read
};

// All regions together, as solids are measured (solid/solidMeasures.h). Those without a body are passed over.
namespace VxDbKel {
QUARNET_API Velt::ErrorStatus computeMassProps(const VxDbRegion* const* regions, size_t count,
                                               const VxGeMatrix3d& transform, double& area, double& perimeter,
                                               VxDbExtents& extents, VxGePoint3d& centroid, VxGeVector3d& momInertia,
                                               VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                               VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration);
}
// The same, where outlines that the kernel cannot measure are joined anew first.
QUARNET_API Velt::ErrorStatus computeRegionMassProps(const VxDbRegion* const* regions, size_t count,
                                                     const VxGeMatrix3d& transform, double& area, double& perimeter,
                                                     VxDbExtents& extents, VxGePoint3d& centroid,
                                                     VxGeVector3d& momInertia, VxGeVector3d& prodInertia,
                                                     VxGeVector3d& prinMoments, VxGeVector3d* prinAxes,
                                                     VxGeVector3d* radiiGyration);
