// dbAdaptors.h
//
// What the database asks of libraries that it must not link: the kernel side of 2D work, spline edits, sections,
// persistent naming and associative surfaces. Each of these services is an abstract interface, which a library
// implements and registers in the registry declared below it. A registry holds one pointer and does not own the object.
// Null unregisters it, so callers must test for null. The order of the operations is binding, because modules call them
// by slot.
#pragma once

#include "dbTypes.h"
#include "veltStatus.h"
#include "vxArray.h"

class BODY;
class VxDbAssocActionParam;
class VxDbAssocFileReadPersIdsCollector;
class VxDbAssocPersSubentId;
class VxDbCurve;
class VxDbDatabase;
class VxDbDwgFiler;
class VxDbDxfFiler;
class VxDbEntity;
class VxDbFaceRef;
class VxDbGeomRef;
class VxDbIdMapping;
class VxDbObject;
class VxDbRegion;
class VxDbSectionManager;
class VxDbSpline;
class VxGeCurve3d;
class VxGeKnotVector;
class VxGePlane;
class VxRxClass;
namespace VxModeler {
namespace CurveUtils {
enum class ExtensionType;
}
}   // namespace VxModeler

// Holds the one registered implementation of an interface. The pointer is constant-initialised, because implementations
// may be registered and removed during static initialisation and destruction.
template<class Host>
class VxDbAdaptorRegistry
{
public:
  static Host* host() { return slot(); }
  static void setHost(Host* host) { slot() = host; }

private:
  static Host*& slot();   // defined in the database library only, so that every library sees the same one
};

// Implementations are freed as plain storage: no virtual destructor.
class IVxDbCore2dKelHost
{
public:
  virtual bool isCurveSelfIntersecting(const VxGeCurve3d& curve, VxDbCurve* dbCurve, bool& selfIntersecting) = 0;
  virtual Velt::ErrorStatus getRegionLoopCurves(VxDbEntity* entity, VxArray<int>& loopsPerFace,
                                                VxArray<int>& edgesPerLoop, VxArray<int>& edgesPerFace,
                                                VxArray<void*>& curves) = 0;
  virtual Velt::ErrorStatus createRegionsFromCurves(const VxArray<void*>& curves, VxArray<void*>& regions) = 0;
  virtual VxDbSubentId getBoundaryEdgeFace(VxDbEntity* entity, const VxDbSubentId& edge) = 0;
  virtual VxDbRegion* createRegionFromCurve(VxDbEntity* curve) = 0;
  virtual Velt::ErrorStatus getFaceNormalAtPoint(const VxGePoint3d& point, const VxDbFaceRef& face,
                                                 VxGeVector3d& normal, VxGePoint3d& pointOnFace) = 0;
  virtual Velt::ErrorStatus createActionParamForGeomRef(const VxDbGeomRef* ref, VxDbAssocActionParam*& param) = 0;
  virtual Velt::ErrorStatus getGeomRefFromActionParam(VxDbAssocActionParam* param, VxDbGeomRef*& ref) = 0;
  virtual Velt::ErrorStatus setGeomRefOnActionParam(VxDbAssocActionParam* param, const VxDbGeomRef* ref) = 0;
  virtual Velt::ErrorStatus filletCurves(const VxGeCurve3d* first, double firstParam, const VxGeCurve3d* second,
                                         double secondParam, const VxGeVector3d& normal, double radius,
                                         VxGeCurve3d*& fillet, double& firstParamOut, double& secondParamOut,
                                         bool& splineFallback) = 0;
  virtual Velt::ErrorStatus setPrimitiveNodeMaterialId(VxDbObjectId primitive, VxDbObjectId material) = 0;
  virtual Velt::ErrorStatus convertKestrinEdgeId(BODY* body, int edgeId, VxDbSubentId& subentId) = 0;
  virtual Velt::ErrorStatus convertToKestrinEdgeId(BODY* body, VxDbSubentId subentId, int& edgeId) = 0;

protected:
  ~IVxDbCore2dKelHost() = default;
};
using VxDbCore2dKelServices = VxDbAdaptorRegistry<IVxDbCore2dKelHost>;

// Edits of a spline that need the kernel. Implementations are freed as plain storage, as above.
class IVxDbSplineHost
{
public:
  virtual Velt::ErrorStatus setPeriodicFit(VxDbSpline* spline, const VxArray<VxGePoint3d>& points, int degree,
                                           double fitTolerance, int knotParameterization) = 0;
  virtual Velt::ErrorStatus rebuild(VxDbSpline* spline, int degree, const VxGeKnotVector& knots) = 0;
  virtual Velt::ErrorStatus editPoint(VxDbSpline* spline, double param, const VxGePoint3d& point,
                                      const VxGeVector3d* tangent) = 0;
  virtual Velt::ErrorStatus extendByLength(VxDbSpline* spline, double length, int end,
                                           VxModeler::CurveUtils::ExtensionType type, bool flag) = 0;
  virtual Velt::ErrorStatus extendToBoundaries(VxDbSpline* spline, const VxArray<VxDbEntity*>& boundaries,
                                               const VxGePlane* plane, VxModeler::CurveUtils::ExtensionType type,
                                               bool first, bool second) = 0;

protected:
  ~IVxDbSplineHost() = default;
};
using VxDbSplineServices = VxDbAdaptorRegistry<IVxDbSplineHost>;

class IVxDbSectionHost
{
public:
  virtual Velt::ErrorStatus sectionsCloned(VxDbDatabase* db, VxDbIdMapping& mapping) = 0;
  virtual Velt::ErrorStatus getSectionManager(VxDbDatabase* db, VxDbSectionManager*& manager, VxDb::OpenMode mode,
                                              bool create) = 0;
  virtual void getSectionManagerId(VxDbObjectId& id, VxDbDatabase* db, bool create) = 0;
  virtual void rebuildSectionManager(VxDbDatabase* db, bool create) = 0;
  virtual void rebuildSectionManagerIfFlagged(VxDbDatabase* db) = 0;
  virtual Velt::ErrorStatus layerChanged(VxDbDatabase* db, const VxDbObjectId& layer) = 0;
  virtual VxRxClass* sectionClass() = 0;
  virtual ~IVxDbSectionHost() = default;
};
using VxDbSectionServices = VxDbAdaptorRegistry<IVxDbSectionHost>;

// Returned by disableDeepCloning: keeps the function switched off until the caller deletes the handle.
class VxDbCore2dAssocStateHandle
{
public:
  virtual ~VxDbCore2dAssocStateHandle() = default;
};

class IVxDbCore2dAssocPersSubentManagerHost
{
public:
  virtual ~IVxDbCore2dAssocPersSubentManagerHost() = default;
  virtual bool hasManager(const VxDbDatabase* db) = 0;
  virtual VxDbCore2dAssocStateHandle* disableDeepCloning() = 0;
  virtual void detachDatabaseReactor() = 0;
  virtual Velt::ErrorStatus recomposeAfterFileRead(VxDbDatabase* db) = 0;
  virtual void fileReadCompleted(VxDbDatabase* db, bool purge) = 0;
  virtual VxDbAssocFileReadPersIdsCollector* createFileReadPersIdsCollector() = 0;
  virtual void deleteFileReadPersIdsCollector(VxDbAssocFileReadPersIdsCollector*& collector) = 0;
  virtual void initializePersSubentIdPE() = 0;
  virtual Velt::ErrorStatus insureBodyHasMandatoryPersSubentNamingData(VxDbDatabase* db, VxDbEntity* entity,
                                                                       bool flag) = 0;
  virtual void collectMirroredStepIdsFromEntity(const VxDbObjectId& id) = 0;
  virtual void notifyAboutObjectWithUsedIdsDuringFileOpen(VxDbDatabase* db, const VxDbObject* object) = 0;
  virtual void notifyAboutReadPersSubentId(VxDbDatabase* db, VxDbDwgFiler* dwg, VxDbDxfFiler* dxf,
                                           VxDbAssocPersSubentId*& id) = 0;
  virtual VxRxClass* externalPersSubentIdHolderClass() = 0;
};

class VxDbCore2dAssocPersSubentManagerServices : public VxDbAdaptorRegistry<IVxDbCore2dAssocPersSubentManagerHost>
{
public:
  static void initializePersSubentIdPE()
  {
    if (host())
      host()->initializePersSubentIdPE();
  }
};

class IVxDbCore2dAssocSurfaceHost
{
public:
  virtual ~IVxDbCore2dAssocSurfaceHost() = default;
  virtual VxRxClass* restoreEntityStateActionBodyClass() = 0;
  virtual VxRxClass* impliedSurfaceOrSolidActionBodyClass() = 0;
  virtual VxRxClass* surfaceActionBodyClass() = 0;
  virtual Velt::ErrorStatus moveGripPoints(VxDbObject* body, const VxArray<void*>& grips, const VxGeVector3d& offset,
                                           int flags) = 0;
  virtual Velt::ErrorStatus moveGripPoints(VxDbObject* body, const VxArray<int>& indices,
                                           const VxGeVector3d& offset) = 0;
  virtual Velt::ErrorStatus moveStretchPoints(VxDbObject* body, const VxArray<int>& indices,
                                              const VxGeVector3d& offset) = 0;
  virtual Velt::ErrorStatus insureLegacyBodiesHaveNamingData(VxDbDatabase* db) = 0;
  virtual bool isLegacySurface(const VxDbObjectId& id) = 0;
  virtual Velt::ErrorStatus convertToPlainSurface(const VxDbObjectId& id) = 0;
  virtual Velt::ErrorStatus transformBackupEntity(VxDbObject* actionBody, const VxGeMatrix3d& matrix) = 0;
  virtual void initializeVxDbAssocKelBasedEntityDragPE() = 0;
  virtual VxDbObjectId originalObjectId(const VxDbEntity* entity) = 0;
  virtual bool isBackupEntity(const VxDbEntity* entity) = 0;
  virtual bool isTransformingBackupEntity() = 0;
};

class VxDbCore2dAssocSurfaceServices : public VxDbAdaptorRegistry<IVxDbCore2dAssocSurfaceHost>
{
public:
  static void initializeVxDbAssocKelBasedEntityDragPE()
  {
    if (host())
      host()->initializeVxDbAssocKelBasedEntityDragPE();
  }
};

extern template class VxDbAdaptorRegistry<IVxDbCore2dKelHost>;
extern template class VxDbAdaptorRegistry<IVxDbSplineHost>;
extern template class VxDbAdaptorRegistry<IVxDbSectionHost>;
extern template class VxDbAdaptorRegistry<IVxDbCore2dAssocPersSubentManagerHost>;
extern template class VxDbAdaptorRegistry<IVxDbCore2dAssocSurfaceHost>;

// Gives a number to a class that another library registers, so that the database can recognise the class.
namespace DbMain {
void setClassPtr(VxRxClass* rxClass, int number);   // 37 region, 38 3D solid, 39 body
}
