// Colours, materials and visual styles of the whole entity and of single faces and edges. Those of faces and edges are stored in
// the body. So every change of them needs a write lock that is committed, because only a changed body is saved again.

#include "dbImpModelerGeometry.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbFile.h"
#include "dbSymbolTables.h"
#include "giMapper.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelTopo.h"
#include "kernel/gatewayGeometry.h"
#include "partKinds.h"
#include "vxText.h"

using Velt::ErrorStatus;

// --- of the whole entity

// Sets a colour or material on the entity by `set`. With doSubents, also calls `remove` if any faces or edges have one of their
// own.
template<class Ask, class Set, class Remove>
ErrorStatus VxDbImpModelerGeometry::setLook(bool doSubents, Ask partsHaveOwn, Set set, Remove remove)
{
  // The question needs only a read lock. It ends with this block, before the entity is opened for
  // change and the body is locked for writing.
  bool hasOwn = false;
  {
    const VxDbKelBodyLockGuard lock(*this);
    hasOwn = lock.body() && partsHaveOwn(lock.body());
  }
  // False only when no part has a look of its own and doSubents is not set. Then the change
  // concerns the entity alone.
  const bool touchesBody = hasOwn || doSubents;
  assertWriteEnabled(touchesBody, touchesBody);
  if (const ErrorStatus status = set())
    return status;
  // Reached only if `set` succeeded, so a refused colour or material does not mark the entity as
  // modified.
  modified(false, false, true);
  if (!doSubents || !hasOwn)
    return Velt::Ok;
  // The body is fetched anew, this time for writing, because the pointer from the first lock is no
  // longer covered. Example: a red face on a body that is set to blue with doSubents loses its red
  // here and then shows the blue of the entity.
  const VxDbKelBodyLockGuard lock(*this, false);
  if (lock.writableBody())
    remove(lock.writableBody());
  return Velt::Ok;
}

// The entity's own colour is set by the base class. Here are added only the test for coloured
// parts and the removal of their colours, in the order that setLook keeps.
ErrorStatus VxDbImpModelerGeometry::setColor(const VxCmColor& color, bool doSubents, VxDbDatabase* drawing)
{
  return setLook(
    doSubents, [](const BODY* body) { return VxDbKel::hasColor(body); },
    [&] { return VxDbImpEntity::setColor(color, doSubents, drawing); }, [](BODY* body) { VxDbKel::removeColor(body); });
}

ErrorStatus VxDbImpModelerGeometry::setColorIndex(UInt16 index, bool doSubents)
{
  // An index that VxCmColor refuses is returned as an error before the entity is touched.
  VxCmColor color;
  const ErrorStatus status = color.setColorIndex(index);
  return status ? status : setColor(color, doSubents, nullptr);
}

ErrorStatus VxDbImpModelerGeometry::setMaterial(const VxDbObjectId& id, bool doSubents)
{
  return setLook(
    doSubents, [](const BODY* body) { return VxDbKel::hasMaterial(body); },
    [&] { return VxDbImpEntity::setMaterial(id, doSubents); }, [](BODY* body) { VxDbKel::removeMaterial(body); });
}

// --- of parts

// Changes an attribute of a face or edge. InvalidInput for a part of another type, NoObject for one that the body does not have.
// Does nothing if the entity is empty.
template<class Change>
ErrorStatus VxDbImpModelerGeometry::changePart(const VxDbSubentId& id, bool isRightType, Change change)
{
  // Comes before the check of the type, so an empty entity answers Ok even for a part of the wrong
  // type.
  if (isNull())
    return Velt::Ok;
  if (!isRightType)
    return Velt::InvalidInput;
  // This lookup is only a test. Within changeBody the part is looked up again, so that `change`
  // does not work with a pointer from before the write access.
  if (!kelSubentPtr(id))
    return Velt::NoObject;
  return changeBody([&](BODY*&) { return change(kelSubentPtr(id)); });
}

// The lock lasts until `read` has returned, since the part is a pointer into the body. Unlike
// changePart, this gives NoObject for an empty entity, because without a body no part is found.
template<class Read>
ErrorStatus VxDbImpModelerGeometry::readPart(const VxDbSubentId& id, bool isRightType, Read read)
{
  if (!isRightType)
    return Velt::InvalidInput;
  const VxDbKelBodyLockGuard lock(*this);
  const ENTITY* const part = kelSubentPtr(id);
  return part ? read(part) : Velt::NoObject;
}

ErrorStatus VxDbImpModelerGeometry::setSubentColor(const VxDbSubentId& id, const VxCmColor& color)
{
  // A face passes its colour on to its edges: for a face with four edges, setColor runs five
  // times. For an edge the list stays empty and only the edge itself is coloured. The first
  // failure ends the loop, and its status goes back to changeBody.
  return changePart(id, hasColors(id), [&](ENTITY* part) {
    VxArray<EDGE*> edges;
    if (isFace(id))
      VxModeler::Query::getAllFaceEdges(static_cast<FACE*>(part), edges, false);
    ErrorStatus status = VxDbKel::setColor(part, color);
    for (int i = 0; i < edges.length() && !status; ++i)
      status = VxDbKel::setColor(edges[i], color);
    return status;
  });
}

ErrorStatus VxDbImpModelerGeometry::getSubentColor(const VxDbSubentId& id, VxCmColor& color)
{
  // Without this, an empty entity would be reported by readPart as InvalidInput or NoObject, and
  // callers could not tell it from a wrong id.
  if (isNull())
    return Velt::EmptyEntity;
  const ErrorStatus status =
    readPart(id, hasColors(id), [&](const ENTITY* part) { return VxDbKel::getColor(part, color); });
  // Callers expect this status for parts without a colour.
  return status == Velt::NoMapper ? Velt::NotApplicable : status;
}

ErrorStatus VxDbImpModelerGeometry::setSubentColorIndex(const VxDbSubentId& id, UInt16 index)
{
  VxCmColor color;
  const ErrorStatus status = color.setColorIndex(index);
  return status ? status : setSubentColor(id, color);
}

ErrorStatus VxDbImpModelerGeometry::getSubentColorIndex(const VxDbSubentId& id, UInt16& index)
{
  VxCmColor color;
  const ErrorStatus status = getSubentColor(id, color);
  // On failure the caller's index keeps its value.
  if (!status)
    index = color.colorIndex();
  return status;
}

// Stores the handle of the material on the face. A null id removes the material.
ErrorStatus VxDbImpModelerGeometry::setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material)
{
  if (DbUtil::isOfOtherDrawing(material, database()))
    return Velt::InvalidInput;
  // A null id means removal, so there is no material to check.
  if (!material.isNull())
    if (const ErrorStatus status = checkStyle(StyleKind::Material, material))
      return status;
  return changePart(id, isFace(id),
                    [&](ENTITY* face) { return VxDbKel::setMaterial(face, material.nonForwardedHandle()); });
}

ErrorStatus VxDbImpModelerGeometry::getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material)
{
  return readPart(id, isFace(id), [&](const ENTITY* face) {
    VxDbHandle handle;
    if (const ErrorStatus status = VxDbKel::getMaterial(face, handle))
      return status;
    // Cleared first, so that a removed material does not leave the caller's former id standing
    // beside the NoMapper status. If the face has no material attribute at all, the return above
    // leaves the id as it was.
    material.setNull();
    return handle.isNull() ? Velt::NoMapper   // the material was removed, which counts as if there had never been one
                           : findStyle(StyleKind::Material, handle, material);
  });
}

ErrorStatus VxDbImpModelerGeometry::setSubentVisualStyle(const VxDbSubentId& id, const VxDbObjectId& style)
{
  if (DbUtil::isOfOtherDrawing(style, database()))
    return Velt::InvalidInput;
  // As with materials, the null id skips the check and goes on to the face as a null handle.
  if (!style.isNull())
    if (const ErrorStatus status = checkStyle(StyleKind::VisualStyle, style))
      return status;
  return changePart(id, isFace(id),
                    [&](ENTITY* face) { return VxDbKel::setVisualStyle(face, style.nonForwardedHandle()); });
}

ErrorStatus VxDbImpModelerGeometry::getSubentVisualStyle(const VxDbSubentId& id, VxDbObjectId& style)
{
  // The face holds a handle, which findStyle turns into an id of this drawing. A failure of either
  // step is the result.
  return readPart(id, isFace(id), [&](const ENTITY* face) {
    VxDbHandle handle;
    const ErrorStatus status = VxDbKel::getVisualStyle(face, handle);
    return status ? status : findStyle(StyleKind::VisualStyle, handle, style);
  });
}

ErrorStatus VxDbImpModelerGeometry::setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper)
{
  return changePart(id, isFace(id), [&](ENTITY* face) { return VxDbKel::setMaterialMapper(face, mapper); });
}

ErrorStatus VxDbImpModelerGeometry::getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper)
{
  return readPart(id, isFace(id), [&](const ENTITY* face) { return VxDbKel::getMaterialMapper(face, mapper); });
}

// --- materials of faces, checked and listed

ErrorStatus VxDbImpModelerGeometry::audit(VxDbAuditInfo* info)
{
  // The base class is audited first. Its status is kept and decides the result if no face has lost
  // its material, or if errors are fixed and it is itself a failure.
  const ErrorStatus entityStatus = VxDbImpEntity::audit(info);
  VxArray<VxDbSubentId> lost;
  {
    // The lock covers the search only. The faces are remembered by id and not by pointer, because
    // the repair below changes the body under a lock of its own.
    const VxDbKelBodyLockGuard lock(*this);
    VxArray<FACE*> faces;
    // Outside a drawing there is nothing in which a handle could be looked up, so the list of
    // faces stays empty and no error is found.
    if (lock.body() && database())
      VxModeler::Query::getAllFaces(lock.body(), faces, false);
    for (const FACE* face : faces)
    {
      VxDbHandle handle;
      VxDbObjectId material;
      // A face is lost when it names a material that cannot be found. Faces without a material, or
      // with a null handle left by a removal, are in order.
      if (!VxDbKel::getMaterial(face, handle) && !handle.isNull() && findStyle(StyleKind::Material, handle, material))
        lost.append(kelSubentId(face));
    }
  }
  if (lost.isEmpty())
    return entityStatus;
  info->errorsFound(lost.length());
  int fixed = 0;
  for (const VxDbSubentId& face : lost)
  {
    // Each lost face is reported, whether or not it is to be repaired. The repair removes the
    // material by the null id, and a success counts as one.
    info->printError(self(), L"Invalid id", L"Face material", L"no material", L"");
    fixed += info->fixErrors() && !setSubentMaterial(face, VxDbObjectId::kNull);
  }
  if (!info->fixErrors())
    return Velt::ErrorsLeft;
  info->errorsFixed(fixed);
  // A failure of the base class takes precedence. Otherwise all faces must have been repaired:
  // with three lost and two fixed, the result is ErrorsLeft.
  return entityStatus ? entityStatus : fixed == lost.length() ? Velt::AllErrorsFixed : Velt::ErrorsLeft;
}

void VxDbImpModelerGeometry::list()
{
  constexpr int kFaceMaterialText = 15032;
  constexpr int kReserved[] = {0, 1, 11};
  VxDbImpEntity::list();
  VxDbDatabase* const drawing = ownOrWorkingDatabase(this);
  if (!drawing)
    return;
  const VxDbObjectPointer<VxDbDictionary> materials(drawing->materialDictionaryId());
  if (!materials)
    return;
  // Sets the iteration to its start. nextSubentId below depends on this and ends the loop with a
  // null id.
  startIter(VxDb::kFaceSubentType);
  for (int number = 1;; ++number)
  {
    const VxDbSubentId face = nextSubentId(VxDb::kFaceSubentType);
    if (face.isNull())
      return;
    VxDbObjectId material;
    VxString name;
    // Faces without a named material are skipped but still counted. If only the first and third
    // face have one, the numbers printed are 1 and 3.
    if (getSubentMaterial(face, material) || materials->nameAt(material, name))
      continue;
    for (const int known : kReserved)
      if (vxdbIsReservedString(name, known))
        name = vxdbGetReservedString(known, true);
    printText(kFaceMaterialText, number, name.c_str());
  }
}

void VxDbImpModelerGeometry::listBox(const BoxTexts& texts)
{
  // The box begins as a point at the origin and is replaced only when the extents were found. An
  // empty body is therefore listed with zeros for both corners.
  VxDbExtents box(VxGePoint3d::kOrigin, VxGePoint3d::kOrigin), found;
  const VxDbKelBodyLockGuard lock(*this);
  if (lock.body() && !VxDbKel::getBodyExtents(lock.body(), found, true, true))
    box = found;
  const VxGePoint3d &low = box.minPoint(), &high = box.maxPoint();
  aprintf(L"%16s %11s", loadResourceString(texts.box), loadResourceString(texts.low));
  printText(texts.lowCorner, low.x, low.y, low.z);
  // The empty text takes the same 16 columns as the title above, which puts the two corners under
  // each other.
  aprintf(L"%16s %11s", L"", loadResourceString(texts.high));
  printText(texts.highCorner, high.x, high.y, high.z);
}
