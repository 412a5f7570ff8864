// Transfers materials and visual styles of faces between drawings. The kernel keeps them by handle, but only ids are translated, so
// they are filed by id.

#include "dbImpModelerGeometry.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbFile.h"
#include "dbFiler.h"
#include "dbOpen.h"
#include "dbStyle.h"
#include "faceStyles.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelTopo.h"

using Velt::ErrorStatus;

namespace {

// Returns the flags that tell DbUtil::validateId what to check.
int styleChecks(bool alsoErased)
{
  return alsoErased ? 3 : 11;
}

// The functions that differ between materials and visual styles. They wrap kernel functions, whose addresses must not be used
// because the kernel is loaded on demand.
struct Access
{
  VxRxClass* (*desc)();
  VxDbObjectId (*dictionary)(const VxDbDatabase&);
  ErrorStatus (*get)(const ENTITY*, VxDbHandle&);
  void (*set)(ENTITY*, const VxDbHandle&);   // a null handle removes the style
};
const Access kMaterial = {VxDbMaterial::desc,
                          [](const VxDbDatabase& drawing) { return drawing.materialDictionaryId(); },
                          [](const ENTITY* face, VxDbHandle& handle) { return VxDbKel::getMaterial(face, handle); },
                          [](ENTITY* face, const VxDbHandle& handle) { VxDbKel::setMaterial(face, handle); }};
const Access kVisualStyle = {
  VxDbVisualStyle::desc, [](const VxDbDatabase& drawing) { return drawing.visualStyleDictionaryId(); },
  [](const ENTITY* face, VxDbHandle& handle) { return VxDbKel::getVisualStyle(face, handle); },
  [](ENTITY* face, const VxDbHandle& handle) {
    handle.isNull() ? VxDbKel::removeVisualStyle(face) : VxDbKel::setVisualStyle(face, handle);
  }};

VxArray<FACE*> facesOf(const BODY* body)
{
  VxArray<FACE*> faces;
  if (body)   // null if there is no kernel
    VxModeler::Query::getAllFaces(body, faces, false);
  return faces;
}

}   // namespace

ErrorStatus findFaceStyle(VxDbDatabase* drawing, const VxRxClass* kind, const VxDbHandle& handle, bool alsoErased,
                          VxDbObjectId& id)
{
  id.setNull();
  if (!drawing)
    return Velt::NoDatabase;
  VxDbObjectId found;
  if (const ErrorStatus status = drawing->getVxDbObjectId(found, false, handle))
    return status;
  const ErrorStatus status = DbUtil::validateId(found, kind, styleChecks(alsoErased));
  if (!status)
    id = found;
  return status;
}

// Returns the drawing to which the handles on the faces refer.
VxDbDatabase* VxDbImpModelerGeometry::styleDrawing() const
{
  VxDbDatabase* const own = originalObjectDatabase();
  return own ? own : workingDatabase();
}

// Returns Ok if the id belongs to an existing style of this kind.
ErrorStatus VxDbImpModelerGeometry::checkStyle(StyleKind kind, const VxDbObjectId& id) const
{
  const VxRxClass* const cls = (kind == StyleKind::Material ? kMaterial : kVisualStyle).desc();
  return DbUtil::validateId(id, cls, styleChecks(isUndoing()));
}

ErrorStatus VxDbImpModelerGeometry::findStyle(StyleKind kind, const VxDbHandle& handle, VxDbObjectId& id) const
{
  return findFaceStyle(styleDrawing(), (kind == StyleKind::Material ? kMaterial : kVisualStyle).desc(), handle,
                       isUndoing(), id);
}

// Returns null if the drawing has no style with this handle.
VxDbObjectId VxDbImpModelerGeometry::styleUnder(StyleKind kind, const VxDbHandle& handle) const
{
  VxDbObjectId id;
  findStyle(kind, handle, id);
  return id;
}

std::map<UInt64, VxDbObjectId> VxDbImpModelerGeometry::collectFaceStyles(StyleKind kind)
{
  const Access& access = kind == StyleKind::Material ? kMaterial : kVisualStyle;
  std::map<UInt64, VxDbObjectId> ids;
  const VxDbKelBodyLockGuard lock(*this);
  for (const FACE* face : facesOf(lock.body()))
  {
    VxDbHandle handle;
    if (access.get(face, handle))
      continue;
    if (const VxDbObjectId id = styleUnder(kind, handle); !id.isNull())
      ids[handle] = id;
  }
  return ids;
}

void VxDbImpModelerGeometry::writeFaceStyles(StyleKind kind, VxDbDwgFiler* filer)
{
  // Handles remain valid within a drawing, so the body need not be loaded to save them.
  const FaceStyles& waiting = stylesOf(kind);
  const bool stays = !m_stored.inMemory() && (waiting.isWaiting || filer->filerType() == VxDb::kFileFiler);
  const auto ids = stays ? waiting.ids : collectFaceStyles(kind);
  filer->writeUInt32(static_cast<UInt32>(ids.size()));
  for (const auto& [handle, id] : ids)
  {
    filer->writeUInt64(handle);
    filer->writeHardPointerId(id);
  }
}

void VxDbImpModelerGeometry::readFaceStyles(StyleKind kind, VxDbDwgFiler* filer)
{
  FaceStyles styles;
  const bool intoOtherDrawing = filer->filerType() == VxDb::kWblockCloneFiler;
  styles.clearUnresolved = (kind == StyleKind::Material) != intoOtherDrawing;
  UInt32 count = 0;
  filer->readUInt32(count);
  for (; count > 0 && !filer->filerStatus(); --count)
  {
    UInt64 handle = 0;
    VxDbObjectId id;
    filer->readUInt64(handle);
    if (filer->readHardPointerId(id))
      break;
    // The id of a copied style may exist before the copy itself.
    const bool isExpected = !id.isNull() && !id.objectClass();
    styles.ids[handle] = isExpected || !checkStyle(kind, id) ? id : VxDbObjectId();
  }
  if (m_stored.inMemory())
    return applyFaceStyles(kind, styles);
  styles.isWaiting = true;
  stylesOf(kind) = std::move(styles);
}

void VxDbImpModelerGeometry::applyFaceStyles(StyleKind kind, const FaceStyles& styles)
{
  const Access& access = kind == StyleKind::Material ? kMaterial : kVisualStyle;
  for (FACE* face : facesOf(m_stored.inMemory().body()))
  {
    VxDbHandle handle;
    if (access.get(face, handle))
      continue;
    const auto found = styles.ids.find(handle);
    if (found == styles.ids.end() && !styles.clearUnresolved)
      continue;
    const VxDbObjectId id = found != styles.ids.end() ? found->second : styleUnder(kind, handle);
    if (id.nonForwardedHandle() != handle)
      access.set(face, id.nonForwardedHandle());
  }
}

void VxDbImpModelerGeometry::applyWaitingStyles()
{
  for (const StyleKind kind : {StyleKind::Material, StyleKind::VisualStyle})
  {
    const FaceStyles styles = std::exchange(stylesOf(kind), {});
    if (styles.isWaiting)
      applyFaceStyles(kind, styles);
  }
}

// For faces that come from another drawing: replaces each style by that of the same name in this drawing, or removes it.
void VxDbImpModelerGeometry::findStylesAgain(VxDbDatabase* before)
{
  VxDbDatabase* const now = styleDrawing();
  if (!m_stored.inMemory() || !before || !now || now == before)
    return;
  for (const StyleKind kind : {StyleKind::Material, StyleKind::VisualStyle})
  {
    const Access& access = kind == StyleKind::Material ? kMaterial : kVisualStyle;
    const VxDbObjectPointer<VxDbDictionary> names(access.dictionary(*before)), ours(access.dictionary(*now));
    FaceStyles styles;
    for (const FACE* face : facesOf(m_stored.inMemory().body()))
    {
      VxDbHandle handle;
      if (access.get(face, handle) || styles.ids.count(handle))
        continue;
      VxDbObjectId id;
      VxString name;
      const bool isKnown = names && ours && !before->getVxDbObjectId(id, false, handle) && !names->nameAt(id, name);
      if (!isKnown || ours->getAt(name, id))
        id.setNull();
      styles.ids[handle] = id;
    }
    applyFaceStyles(kind, styles);
  }
}
