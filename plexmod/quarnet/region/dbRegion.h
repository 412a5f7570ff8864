// dbRegion.h
//
// The public class of regions. A region is a flat area: a kernel sheet whose faces all lie in one plane. An empty
// region lies in the world's xy plane.
//
// The functions that copy, set and lock the body work like those of VxDb3dSolid (db3dSolid.h).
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

  // Appends new regions for all areas that the curves enclose, not in the order of the curves. Elements can be null.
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
  // All values refer to the coordinate system of `origin` and the axes.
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
  // Combines this region with the other one, which is empty afterwards.
  virtual Velt::ErrorStatus booleanOper(VxDb::BoolOperType operation, VxDbRegion* other);
  virtual UInt32 numChanges() const;   // number of changes of the body since the region was made or read
};

// Measures all regions together, in the same way as solids (solid/solidMeasures.h). Skips empty regions.
namespace VxDbKel {
QUARNET_API Velt::ErrorStatus computeMassProps(const VxDbRegion* const* regions, size_t count,
                                               const VxGeMatrix3d& transform, double& area, double& perimeter,
                                               VxDbExtents& extents, VxGePoint3d& centroid, VxGeVector3d& momInertia,
                                               VxGeVector3d& prodInertia, VxGeVector3d& prinMoments,
                                               VxGeVector3d* prinAxes, VxGeVector3d* radiiGyration);
}
// The same, but if the kernel cannot measure a region, joins the curves of its outline exactly and tries again.
QUARNET_API Velt::ErrorStatus computeRegionMassProps(const VxDbRegion* const* regions, size_t count,
                                                     const VxGeMatrix3d& transform, double& area, double& perimeter,
                                                     VxDbExtents& extents, VxGePoint3d& centroid,
                                                     VxGeVector3d& momInertia, VxGeVector3d& prodInertia,
                                                     VxGeVector3d& prinMoments, VxGeVector3d* prinAxes,
                                                     VxGeVector3d* radiiGyration);
