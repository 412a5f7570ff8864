// Implements the interface through which the host's associative framework uses actions on surfaces and solids. The
// object registers itself with the host as soon as the module is loaded.

#include "assoc/actions/dbAssocImpliedSurfaceOrSolidActionBody.h"
#include "assoc/actions/dbAssocRestoreEntityStateActionBody.h"
#include "assoc/dbAssocSurfaceActionBody.h"
#include "assoc/surfaceActionExtensions.h"
#include "body/dbImpModelerGeometry.h"
#include "dbAdaptors.h"
#include "dbOpen.h"
#include "region/dbRegion.h"
#include "solid/db3dSolid.h"
#include "solid/legacyBodies.h"
#include "surfaces/dbSurface.h"
#include "surfaces/plainSurface.h"

namespace {

using Velt::ErrorStatus;
using StateBackup = VxDbAssocRestoreEntityStateActionBody;

// Hands the framework's calls to the classes that do the work and keeps no data itself. Its single
// static object sets itself as the host in the constructor and clears that entry in the
// destructor, so the framework is not left with a pointer to a destroyed object.
class VxDbCore2dAssocSurfaceHost final : public IVxDbCore2dAssocSurfaceHost
{
public:
  VxDbCore2dAssocSurfaceHost() { VxDbCore2dAssocSurfaceServices::setHost(this); }
  ~VxDbCore2dAssocSurfaceHost() override { VxDbCore2dAssocSurfaceServices::setHost(nullptr); }

  VxRxClass* restoreEntityStateActionBodyClass() override { return StateBackup::desc(); }
  VxRxClass* impliedSurfaceOrSolidActionBodyClass() override
  {
    return VxDbAssocImpliedSurfaceOrSolidActionBody::desc();
  }
  VxRxClass* surfaceActionBodyClass() override { return VxDbAssocSurfaceActionBody::desc(); }

  // Only actions that make surfaces have grips.
  ErrorStatus moveGripPoints(VxDbObject* object, const VxArray<void*>& grips, const VxGeVector3d& offset,
                             int flags) override
  {
    // The cast gives null for an action body of another class, which is answered with
    // NotApplicable. The two methods below follow the same pattern.
    VxDbAssocSurfaceActionBody* const body = VxDbAssocSurfaceActionBody::cast(object);
    return body ? body->moveGripPoints(grips, offset, flags) : Velt::NotApplicable;
  }
  ErrorStatus moveGripPoints(VxDbObject* object, const VxArray<int>& indices, const VxGeVector3d& offset) override
  {
    VxDbAssocSurfaceActionBody* const body = VxDbAssocSurfaceActionBody::cast(object);
    return body ? body->moveGripPoints(indices, offset) : Velt::NotApplicable;
  }
  ErrorStatus moveStretchPoints(VxDbObject* object, const VxArray<int>& indices, const VxGeVector3d& offset) override
  {
    VxDbAssocSurfaceActionBody* const body = VxDbAssocSurfaceActionBody::cast(object);
    return body ? body->moveStretchPoints(indices, offset) : Velt::NotApplicable;
  }

  ErrorStatus insureLegacyBodiesHaveNamingData(VxDbDatabase* database) override
  {
    // The leading :: selects the free function. Without it the method would find its own name
    // first and call itself without end.
    return ::insureLegacyBodiesHaveNamingData(database);
  }
  bool isLegacySurface(const VxDbObjectId& id) override
  {
    return VxDbAssocImpliedSurfaceOrSolidActionBody::isLegacySurface(id);
  }
  ErrorStatus convertToPlainSurface(const VxDbObjectId& id) override { return vxdbiConvertToPlainSurface(id); }
  void initializeVxDbAssocKelBasedEntityDragPE() override
  {
    // The static makes the registration happen once, however often the method is called.
    static const bool once = [] {
      static auto& extension = *new VxDbAssocKelBasedEntityDragPE;
      // One extension object serves all three classes. It is never deleted, since the classes
      // refer to it from then on.
      for (VxRxClass* cls : {VxDb3dSolid::desc(), VxDbSurface::desc(), VxDbRegion::desc()})
        cls->addX(VxDbAssocEntityDragPE::desc(), &extension);
      return true;
    }();
    (void)once;
  }
  VxDbObjectId originalObjectId(const VxDbEntity* entity) override
  {
    // An entity without modeler geometry has no holder, and the answer is then a null id.
    const VxDbImpModelerGeometry* const holder = VxDbImpModelerGeometry::getImpModelerGeometry(entity);
    return holder ? holder->originalObject() : VxDbObjectId();
  }

  // --- backup entities: copies that keep the state before an edit

  ErrorStatus transformBackupEntity(VxDbObject* actionBody, const VxGeMatrix3d& matrix) override
  {
    // The action body is opened again for writing through its id, so the caller's pointer needs no
    // write access. A null pointer turns into a null id, and the status of the failed opening is
    // returned. The body is closed when the method returns.
    const VxDbObjectPointer<StateBackup> body(actionBody ? actionBody->objectId() : VxDbObjectId(), VxDb::kForWrite);
    return body ? body->transformBackupEntity(matrix) : body.status();
  }
  bool isBackupEntity(const VxDbEntity* entity) override { return StateBackup::isBackupEntity(entity); }
  bool isTransformingBackupEntity() override { return StateBackup::isTransformingBackupEntity(); }
} host;

}   // namespace
