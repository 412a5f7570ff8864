// Saves and loads entities with a body. The table shows what the different filers store.
//
//                            | the entity's data | body                     | styles of faces | revision
//   file, from 30 on         | yes               | in a record beside it    | yes             | yes
//   file, before 30          | yes               | stream (opmx/bodyStream) | materials       | extended data
//   undo, page               | yes               | stream                   | no              | yes
//   copy                     | yes               | from the source itself   | no              | yes
//   deep clone, wblock clone | yes               | from the source itself   | yes             | yes
//   translation, collectors  | yes               | stays                    | yes             | yes

#include "dbImpModelerGeometry.h"

#include "dbDatabase.h"
#include "dbDxf.h"
#include "fileRelease.h"
#include "opmx/bodyStream.h"
#include "opmx/bodyText.h"
#include "opmx/oneBody.h"
#include "revisionXData.h"

using Velt::ErrorStatus;

namespace {

// First release with body records, and with revision numbers and visual styles in the object's data.
constexpr int kFirstWithRecords = 30;
constexpr int kLastWithoutMaterials = 25;
const wchar_t* const kSubclassMarker = L"VxDbModelerGeometry";

bool loadsWhileReading = false;

enum class BodyForm { Stream, Source, Elsewhere };

BodyForm bodyForm(VxDb::FilerType type)
{
  switch (type)
  {
  case VxDb::kFileFiler:
  case VxDb::kUndoFiler:
  case VxDb::kPageFiler: return BodyForm::Stream;
  case VxDb::kCopyFiler:
  case VxDb::kDeepCloneFiler:
  case VxDb::kWblockCloneFiler: return BodyForm::Source;
  default: return BodyForm::Elsewhere;
  }
}

// False for filers that stay within a drawing, where the handles of styles remain valid.
bool carriesStyles(VxDb::FilerType type)
{
  return type != VxDb::kUndoFiler && type != VxDb::kPageFiler && type != VxDb::kCopyFiler;
}

}   // namespace

bool vxdbSetForceKELResolveOnOpen(bool on)
{
  return std::exchange(loadsWhileReading, on);
}

// --- the record

bool VxDbImpModelerGeometry::keepsBodyInRecord(int filerType, int version) const
{
  return filerType == VxDb::kFileFiler && version >= kFirstWithRecords && (!m_embedded || isResident());
}

// --- DWG

ErrorStatus VxDbImpModelerGeometry::writePicture(VxDbDwgFiler& filer)
{
  VxDbDatabase* const drawing = database();
  const bool keepsIsolines =
    filer.filerType() == VxDb::kFileFiler && drawing && (drawing->isolines() != 0 || drawing->dispSilh());
  return m_stored.inMemory().writePicture(filer, keepsIsolines, drawing);
}

ErrorStatus VxDbImpModelerGeometry::dwgOutFields(VxDbDwgFiler* filer)
{
  if (m_copyingOwnFields && filer->filerType() == VxDb::kCopyFiler)
    return filer->filerStatus();
  const FileRelease release(*filer);
  const VxDb::FilerType type = filer->filerType();
  const bool inRecord = keepsBodyInRecord(type, release.version);
  if (inRecord)
    if (const ErrorStatus status = m_stored.save(release.version, release.maintenance))
    {
      filer->setFilerStatus(status);
      return status;
    }
  if (const ErrorStatus status = VxDbImpEntity::dwgOutFields(filer))
    return status;

  switch (bodyForm(type))
  {
  case BodyForm::Stream:
    if (!inRecord)
    {
      const VxDbKelBodyLockGuard lock(*this);
      // An undo filer has no release. It must also work without a kernel, which is needed to look up the version.
      const int saveVersion = type == VxDb::kUndoFiler ? 0 : vxdbGetModelerDwgVer(release.version, self());
      if (!lock.body())
        m_stored.writtenAsEmpty();
      // The const_cast is safe: saving does not change the body.
      if (const ErrorStatus status =
            vxdbModelerSaveEntityToDwgFiler(filer, const_cast<BODY*>(lock.body()), database(), saveVersion))
        return status;
    }
    if (const ErrorStatus status = writePicture(*filer))
      return status;
    break;
  case BodyForm::Source:
    filer->writeSoftPointerId(isResident() ? objectId() : m_originalObject);
    filer->writeAddress(this);
    filer->writeUInt32(m_analysisType);
    break;
  case BodyForm::Elsewhere: break;
  }

  const bool isOldFile = type == VxDb::kFileFiler && release.version < kFirstWithRecords;
  if (carriesStyles(type) && release.version > kLastWithoutMaterials)
    writeFaceStyles(StyleKind::Material, filer);
  if (isOldFile)
    return filer->filerStatus();
  m_revisionGuid.dwgOutFields(filer);
  if (carriesStyles(type))
    writeFaceStyles(StyleKind::VisualStyle, filer);
  return filer->filerStatus();
}

ErrorStatus VxDbImpModelerGeometry::readBody(VxDbDwgFiler* filer)
{
  KelOwner<BODY> body;
  const ErrorStatus status = readOneBody(filer, body);
  // An entity whose record cannot be read is written as empty. Keep its record, because only that still has the body.
  const bool keepsRecord = !status && !body && (m_stored.isUnreadable() || filer->filerType() == VxDb::kPageFiler);
  if (status)
    filer->setFilerStatus(status);   // the present body stays
  else if (keepsRecord)
    m_stored.leaveToRecord();
  else
    takeBody(ShownBody(std::move(body)));
  return status;
}

// Copies the body from the source object, whose address is in the filer. The source still exists, since such filers
// live only while an object is copied.
void VxDbImpModelerGeometry::readBodyOfSource(VxDbDwgFiler* filer)
{
  void* address = nullptr;
  VxDbObjectId original;
  filer->readSoftPointerId(original);
  filer->readAddress(address);
  filer->readUInt32(m_analysisType);
  if (filer->filerType() == VxDb::kCopyFiler)
    m_originalObject = original;
  auto* const source = static_cast<VxDbImpModelerGeometry*>(address);
  ShownBody body = source ? source->m_stored.copy() : ShownBody();
  if (!body && source && source->m_stored.inMemory())   // the copy has failed, and must not pass for an empty entity
  {
    filer->setFilerStatus(Velt::OutOfMemory);
    return;
  }
  takeBody(std::move(body));
  if (source && !m_stored.inMemory() && source->m_stored.isUnreadable())
    copyVxDsRecordsFrom(*source);   // the record is all that is left of the body
}

ErrorStatus VxDbImpModelerGeometry::dwgInFields(VxDbDwgFiler* filer)
{
  if (m_copyingOwnFields && filer->filerType() == VxDb::kCopyFiler)
    return filer->filerStatus();
  m_originalObject.setNull();
  m_namingCheck = false;
  if (const ErrorStatus status = VxDbImpEntity::dwgInFields(filer))
    return status;
  const FileRelease release(*filer);
  const VxDb::FilerType type = filer->filerType();
  const bool inRecord = keepsBodyInRecord(type, release.version);
  const BodyForm form = bodyForm(type);
  if (form != BodyForm::Elsewhere)
    modified(true, false, false);
  if (form == BodyForm::Source)
    readBodyOfSource(filer);
  if (form == BodyForm::Stream)
  {
    if (!inRecord)
      if (const ErrorStatus status = readBody(filer))
        return status;
    m_stored.inMemory().readPicture(*filer);
  }

  if (carriesStyles(type) && release.version > kLastWithoutMaterials)
    readFaceStyles(StyleKind::Material, filer);
  if (type == VxDb::kFileFiler && release.version < kFirstWithRecords)
    takeRevisionFromXData(*this, m_revisionGuid);
  else
  {
    m_revisionGuid.dwgInFields(filer);
    if (carriesStyles(type))
      readFaceStyles(StyleKind::VisualStyle, filer);
  }
  if (inRecord && loadsWhileReading)
    isNull();
  return filer->filerStatus();
}

// --- DXF

ErrorStatus VxDbImpModelerGeometry::dxfOutFields(VxDbDxfFiler* filer)
{
  VxDbImpEntity::dxfOutFields(filer);
  filer->writeItem(100, kSubclassMarker);
  const FileRelease release(*filer);
  if (keepsBodyInRecord(filer->filerType(), release.version))
  {
    if (const ErrorStatus status = m_stored.save(release.version, release.maintenance))
      return filer->setError(status, L"%s", veltErrorStatusText(status));
  }
  else
  {
    const VxDbKelBodyLockGuard lock(*this);
    const int saveVersion = vxdbGetModelerDwgVer(release.version, self());
    if (lock.body())
      if (const ErrorStatus status =
            vxdbModelerSaveEntityToDxfFiler(filer, const_cast<BODY*>(lock.body()), database(), saveVersion))
        return status;
  }
  if (filer->filerType() != VxDb::kFileFiler || release.version >= kFirstWithRecords)
    m_revisionGuid.dxfOutFields(filer);
  return filer->filerStatus();
}

ErrorStatus VxDbImpModelerGeometry::dxfInFields(VxDbDxfFiler* filer)
{
  const VxCmColor colorBefore = color();
  if (VxDbImpEntity::dxfInFields(filer))
    return filer->filerStatus();
  if (!filer->atSubclassData(kSubclassMarker))
    return filer->filerStatus();
  m_namingCheck = false;
  const FileRelease release(*filer);
  if (!keepsBodyInRecord(filer->filerType(), release.version))
  {
    KelOwner<BODY> body;
    const ErrorStatus status = readOneBody(filer, body);
    // Report an error: otherwise the body would be missing when the drawing is saved again.
    if (status && filer->filerType() == VxDb::kFileFiler)
      return filer->setError(status, L"%s", veltErrorStatusText(status));
    if (status)
      return status == Velt::RestoreFailed && !isResident() ? Velt::Ok : status;
    setBody(std::move(body));
    if (isResident() && !(color() == colorBefore))
      setColor(color(), true, nullptr);
  }
  if (filer->filerType() == VxDb::kFileFiler && release.version < kFirstWithRecords)
    return filer->filerStatus();   // the revision is in the extended data
  if (filer->filerType() != VxDb::kBagFiler || !filer->atEndOfFile())
    m_revisionGuid.dxfInFields(filer);
  return filer->filerStatus();
}

ErrorStatus VxDbImpModelerGeometry::postDxfInObjectsFromVersion(VxDbDxfFiler* filer)
{
  if (FileRelease(*filer).version < kFirstWithRecords)
    takeRevisionFromXData(*this, m_revisionGuid);
  return VxDbImpEntity::postDxfInObjectsFromVersion(filer);
}

ErrorStatus VxDbImpModelerGeometry::decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                                     VxDbObjectId& replacementId, bool& exchangeXData)
{
  if (version < kFirstWithRecords)
    putRevisionIntoXData(*this, m_revisionGuid);
  return VxDbImpEntity::decomposeForSave(version, replacement, replacementId, exchangeXData);
}
