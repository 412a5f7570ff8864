/*
 * Walks all handles of an old drawing and has the naming manager name the bodies of profile
 * surfaces, and of solids with an extrusion, revolve, sweep or wedge in their history. Entities
 * that cannot be opened are passed over; the result is the status of the walk itself.
 */
#include "legacyBodies.h"

#include "dbDatabase.h"
#include "dbImp3dSolid.h"
#include "hostHelpers.h"
#include "naming/dbAssocPersSubentManager.h"
#include "solhist/dbImpShHistory.h"
#include "surfaces/fromProfiles/profileSurfaces.h"

using Velt::ErrorStatus;

namespace {

// Later releases name every body when they save it.
bool mayLackNames(const VxDbDatabase& drawing)
{
  constexpr int kLastVersion = 31, kLastMaintenance = 75;
  return drawing.originalFileVersion() <= kLastVersion && drawing.originalFileMaintenanceVersion() <= kLastMaintenance;
}

bool isBuiltFromProfiles(const VxDbObjectId& id)
{
  const VxDbObjectPointer<VxDb3dSolid> solid(id);
  if (!solid)
    return false;
  bool found = false;
  // A solid without a readable history counts as not built from profiles. The visit ends at the
  // first match, because returning true stops it.
  if (const OpenedHistory history(solid->imp()->historyLink(), VxDb::kForRead); history)
    history->imp()->visitNodes(VxDb::kForRead, [&](VxDbShHistoryNode& node, int) {
      for (const wchar_t* name : {L"VxDbShExtrusion", L"VxDbShRevolve", L"VxDbShSweep", L"VxDbShWedge"})
        found = found || node.isKindOf(vxrxFindVxRxClass(name));
      return found;
    });
  return found;
}

}   // namespace

ErrorStatus insureLegacyBodiesHaveNamingData(VxDbDatabase* drawing)
{
  if (!drawing)
    return Velt::NoDatabase;
  // A missing setting counts as 0, so the bodies are named unless the setting is present and not
  // zero.
  if (!mayLackNames(*drawing) || hostSetting(L"RECOVERSOLIDSWEEPS").value_or(0))
    return Velt::Ok;
  VxDbHandleTableIterator walk(drawing);
  for (; !walk.done(); walk.step())
  {
    const VxDbObjectId id = walk.id();
    const VxRxClass* const cls = id.objectClass();
    // The cheap tests on the id come first; a solid and its history are opened only if these pass.
    if (id.isErased() || !id.isResident() || !cls ||
        !(isProfileSurface(cls) || (cls->isDerivedFrom(VxDb3dSolid::desc()) && isBuiltFromProfiles(id))))
      continue;
    if (const VxDbObjectPointer<VxDbEntity> entity(id); entity)
      VxDbAssocPersSubentManager::insureBodyHasMandatoryPersSubentNamingData(drawing, entity.object(), false);
  }
  return walk.status();
}
