// Unions of solids that do not touch. If many are united one after the other, the last union takes no longer than the first,
// because nothing depends on the size of the whole body: the undo log gets only the former number of lumps, the redo log only the
// lumps that are taken out again, and the extents follow from those of both solids.

#include "bodyMerging.h"
#include "dbFiler.h"
#include "dbImpModelerGeometry.h"
#include "hostHelpers.h"
#include "kelSolid.h"
#include "kernel/gatewayTopology.h"
#include "moveRecord.h"
#include "naming/dbAssocPersSubentManager.h"
#include "opmx/bodyStream.h"
#include "opmx/oneBody.h"

using Velt::ErrorStatus;

namespace {

void writeBox(VxDbDwgFiler& filer, const VxDbExtents& box)
{
  filer.writePoint3d(box.minPoint());
  filer.writePoint3d(box.maxPoint());
}

ErrorStatus readBox(VxDbDwgFiler& filer, VxDbExtents& box)
{
  VxGePoint3d low, high;
  filer.readPoint3d(low);
  if (const ErrorStatus status = filer.readPoint3d(high))
    return status;
  box.set(low, high);
  return Velt::Ok;
}

}   // namespace

// True if all parts of the body have names. Parts without a name could get one after the union, and undoing the union would not
// take it back.
bool VxDbImpModelerGeometry::hasNamedParts(const BODY* body)
{
  if (m_namedAt != m_changeCount && !associativePersistenceIsOff() &&
      !VxDbAssocPersSubentManager::doesBodyHaveAllMandatoryPersSubentNamingData(body))
    return false;
  m_namedAt = m_changeCount;
  return true;
}

bool VxDbImpModelerGeometry::uniteDisjoint(VxDbImpModelerGeometry& other)
{
  const CurrentLook look(*this);
  if (color() != look.color || materialId() != look.material)
    return false;   // all its faces would need this colour or material as their own
  VxDbExtents before, after;
  {
    const VxDbKelBodyLockGuard own(*this), theirs(other);
    if (!own.body() || !theirs.body() || !hasNamedParts(own.body()) || !other.hasNamedParts(theirs.body()) ||
        !VxModeler::VxApp::haveDisjointBoxes(const_cast<BODY*>(own.body()), const_cast<BODY*>(theirs.body())) ||
        geomExtents(before) || other.geomExtents(after))
      return false;
  }
  after.addExt(before);
  const ErrorStatus status = applyUnion({before, after}, true, [&](BODY*& body) {
    return other.changeBody([&](BODY*& tool) {
      giveLookToFaces(tool, other, look);
      return VxModeler::VxApp::booleanBodies(VxDb::kBoolUnite, tool, body);
    });
  });
  if (status)
    return false;
  keepEdit();
  other.keepEdit();
  return true;
}

ErrorStatus VxDbImpModelerGeometry::applyUnion(const BoxChange& box, bool newRevision, const BodyChange& unite)
{
  assertWriteEnabled(false, true);
  // Ask for the undo filer first. The log then has the union as a change of this solid that includes the change of the other one.
  VxDbDwgFiler* const filer = undoFiler();
  BODY* body = getLockedWritableKELBody();
  const int count = VxDbKel::getLumpsCount(body);
  if (const ErrorStatus status = unite(body))
  {
    unlockWritableKELBody();
    return status;
  }
  commitWritableKELBody();
  if (filer)
  {
    filer->writeAddress(self()->isA());
    filer->writeInt16(kUnionRecordCode);
    filer->writeInt32(count);
    writeBox(*filer, box.before);
  }
  updateAfterUnion(box.after, newRevision);
  return Velt::Ok;
}

void VxDbImpModelerGeometry::updateAfterUnion(const VxDbExtents& extents, bool newRevision)
{
  modified(true, false, newRevision);
  m_extents = extents;
  m_namedAt = m_changeCount;
}

// undoUnion and redoUnion do not make a new revision, because the undo log restores the former one.

ErrorStatus VxDbImpModelerGeometry::undoUnion(VxDbDwgFiler* filer)
{
  Int32 count = 0;
  filer->readInt32(count);
  VxDbExtents before, after;
  if (const ErrorStatus status = readBox(*filer, before))
    return status;
  if (const ErrorStatus status = geomExtents(after))
    return status;
  assertWriteEnabled(false, true);
  KelOwner<BODY> rest;
  const ErrorStatus status = VxModeler::VxApp::splitOffLumpsAfter(getLockedWritableKELBody(), count, inOut(rest));
  commitWritableKELBody();
  if (status)
    return status;
  if (VxDbDwgFiler* const redoFiler = undoFiler())
  {
    redoFiler->writeAddress(self()->isA());
    redoFiler->writeInt16(kUnionRedoRecordCode);
    writeBox(*redoFiler, after);
    if (const ErrorStatus saved = vxdbModelerSaveEntityToDwgFiler(redoFiler, rest.get(), database(), 0))
      return saved;
  }
  updateAfterUnion(before, false);
  return Velt::Ok;
}

ErrorStatus VxDbImpModelerGeometry::redoUnion(VxDbDwgFiler* filer)
{
  BoxChange box;
  if (const ErrorStatus status = readBox(*filer, box.after))
    return status;
  KelOwner<BODY> rest;
  if (const ErrorStatus status = readOneBody(filer, rest))
    return status;
  if (const ErrorStatus status = geomExtents(box.before))
    return status;
  return applyUnion(box, false,
                    [&](BODY*& body) { return VxModeler::VxApp::booleanBodies(VxDb::kBoolUnite, inOut(rest), body); });
}
