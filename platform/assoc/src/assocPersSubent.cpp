/*
 * Keeps lasting ids for parts of an entity and turns them into the transient sub-entity ids that
 * are valid at the moment. The ids carry data, while the knowledge of an entity's parts sits in an
 * extension object found through queryX, for which defaults are given here. Copying, comparing and
 * filing an id all run through its listFields, so a derived class that overrides it takes part in
 * all three. The static functions put the class name ahead of the fields, and the reading side
 * uses that name to create the right object before its fields are read.
 */
#include "assocPersSubent.h"

#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbMemoryFiler.h"

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS(VxDbAssocPersSubentId)
VXDB_DEFINE_CLASS(VxDbAssocSimplePersSubentId)
VXDB_DEFINE_CLASS(VxDbAssocIndexPersSubentId)
VXDB_DEFINE_CLASS(VxDbAssocExternalIndexPersSubentId)
VXDB_DEFINE_CLASS(VxDbAssocPersSubentIdPE)

VxDbAssocGeometryProjector::~VxDbAssocGeometryProjector() = default;

namespace {
// Gives null for a null entity and for one without the extension. The callers decide what that
// means: release() takes it as nothing to do, getTransientSubentIds() as not applicable.
VxDbAssocPersSubentIdPE* extensionOf(const VxDbEntity* entity)
{
  return entity ? static_cast<VxDbAssocPersSubentIdPE*>(entity->queryX(VxDbAssocPersSubentIdPE::desc())) : nullptr;
}
}   // namespace

// --- ids

VxRxObject* VxDbAssocPersSubentId::clone() const
{
  // isA() gives the class of the actual object, so derived ids are copied as what they are without
  // an override. The caller owns the result, and gets null if the object can't be made or filled.
  VxRxObject* copy = isA()->create();
  if (copy && copy->copyFrom(this))
  {
    delete copy;
    return nullptr;
  }
  return copy;
}

ErrorStatus VxDbAssocPersSubentId::copyFrom(const VxRxObject* other)
{
  // The classes must be the same, not just related, because the fields are matched by their order
  // alone and another class would misread them.
  if (!other || other->isA() != isA())
    return Velt::WrongKind;
  VxDbCopyFiler filer;
  static_cast<const VxDbAssocPersSubentId*>(other)->dwgOutFields(&filer);
  // The filer stands behind the data just written, so it has to go back to the start before
  // reading.
  filer.seek(0, 0);
  return dwgInFields(&filer);
}

ErrorStatus VxDbAssocPersSubentId::release(VxDbEntity* entity, VxDbDatabase* database)
{
  VxDbAssocPersSubentIdPE* extension = extensionOf(entity);
  return extension ? extension->releasePersSubent(entity, database, this) : Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentId::getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase* database,
                                                         VxArray<VxDbSubentId>& ids) const
{
  ids.removeAll();
  VxDbAssocPersSubentIdPE* extension = extensionOf(entity);
  return extension ? extension->getTransientSubentIds(entity, database, this, ids) : Velt::NotApplicable;
}

int VxDbAssocPersSubentId::transientSubentCount(const VxDbEntity* entity, VxDbDatabase* database) const
{
  VxArray<VxDbSubentId> ids;
  // A failure counts as no sub-entities, so a caller can't tell an error from an id that matches
  // nothing.
  return getTransientSubentIds(entity, database, ids) ? 0 : ids.length();
}

bool VxDbAssocPersSubentId::isEqualTo(const VxDbEntity*, VxDbDatabase*, const VxDbAssocPersSubentId* other) const
{
  if (!other || other->isA() != isA())
    return false;
  // Equality means the same class and the same filed bytes. A member that listFields leaves out is
  // not compared, and an id that fails to write is equal to nothing. The entity plays no part
  // here, so two ids that lead to the same sub-entity by different data are unequal.
  VxDbCopyFiler mine, theirs;
  return dwgOutFields(&mine) == Velt::Ok && other->dwgOutFields(&theirs) == Velt::Ok &&
         mine.buffer().bytes() == theirs.buffer().bytes();
}

ErrorStatus VxDbAssocPersSubentId::mirror(const VxDbEntity*, VxDbDatabase*)
{
  return Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentId::upgrade()
{
  return Velt::Ok;
}

void VxDbAssocPersSubentId::listFields(VxDbFields&)
{}

ErrorStatus VxDbAssocPersSubentId::dwgOutFields(VxDbDwgFiler* filer) const
{
  const auto fields = VxDbFields::writer(filer);
  // listFields serves both directions and so can't be const. The cast holds as long as an override
  // leaves its members unchanged while writing.
  const_cast<VxDbAssocPersSubentId*>(this)->listFields(*fields);
  return fields->status();
}

ErrorStatus VxDbAssocPersSubentId::dwgInFields(VxDbDwgFiler* filer)
{
  const auto fields = VxDbFields::reader(filer);
  listFields(*fields);
  return fields->status();
}

ErrorStatus VxDbAssocPersSubentId::dxfOutFields(VxDbDxfFiler* filer) const
{
  const auto fields = VxDbFields::writer(filer);
  const_cast<VxDbAssocPersSubentId*>(this)->listFields(*fields);
  return fields->status();
}

ErrorStatus VxDbAssocPersSubentId::dxfInFields(VxDbDxfFiler* filer)
{
  const auto fields = VxDbFields::reader(filer);
  listFields(*fields);
  return fields->status();
}

void VxDbAssocSimplePersSubentId::listFields(VxDbFields& fields)
{
  // Both values use code 90, so their order alone tells the type from the index.
  fields.value(90, m_type);
  fields.value(90, m_index);
}

void VxDbAssocIndexPersSubentId::listFields(VxDbFields& fields)
{
  fields.value(90, m_type);
  fields.value(90, m_index);
}

// For an entity without the extension, type and index are those of the sub-entity.
ErrorStatus VxDbAssocIndexPersSubentId::getTransientSubentIds(const VxDbEntity* entity, VxDbDatabase* database,
                                                              VxArray<VxDbSubentId>& ids) const
{
  // An entity with the extension may give type and index a meaning of its own, so the extension is
  // asked first and its answer is final, even if it is an error.
  if (extensionOf(entity))
    return VxDbAssocPersSubentId::getTransientSubentIds(entity, database, ids);
  ids.removeAll();
  if (!entity)
    return Velt::NullBody;
  // A null id is no error: the result is Ok with an empty list.
  if (!isNull())
    ids.append(VxDbSubentId(Int32(m_type), Int64(m_index)));
  return Velt::Ok;
}

// --- ids with their class

namespace {
// Returns the form in which the id is written. In files, ids by index get the simple form, which `made` then owns.
const VxDbAssocPersSubentId* storedForm(const VxDbAssocPersSubentId* id, bool isForFile,
                                        std::unique_ptr<VxDbAssocPersSubentId>& made)
{
  // Other filers, such as the one copyFrom uses in memory, get the id in its own class, so nothing
  // is lost in a copy.
  if (!isForFile || !id || !id->isKindOf(VxDbAssocIndexPersSubentId::desc()))
    return id;
  const auto* indexed = static_cast<const VxDbAssocIndexPersSubentId*>(id);
  // Constant and type are joined in one number by moving away from zero: constant 10 with type 2
  // gives 12, and constant -10 with type 2 gives -12. The sign of the constant is thus kept. The
  // type is asked for without an entity or database, so it has to come from the id alone.
  const Int32 constant = indexed->classConstant(), type = indexed->subentType(nullptr, nullptr);
  made =
    std::make_unique<VxDbAssocSimplePersSubentId>(constant >= 0 ? constant + type : constant - type, indexed->index());
  // The pointer is valid only while `made` lives, so the callers keep `made` until the fields are
  // written.
  return made.get();
}

VxDbAssocPersSubentId* newId(const VxString& className)
{
  // The name comes from a file and may be that of any class.
  const VxRxClass* cls = vxrxFindVxRxClass(className);
  // Checked before create(), so that no object of an unrelated class is made and the cast below
  // holds.
  if (!cls || !cls->isDerivedFrom(VxDbAssocPersSubentId::desc()))
    return nullptr;
  return static_cast<VxDbAssocPersSubentId*>(cls->create());
}

// Takes the pointer by reference, so that an exchange of the object by the host would show in the
// caller's id. The callers therefore hand over ownership to that id before they call this.
void noteRead(VxDbDatabase* database, VxDbDwgFiler* dwg, VxDbDxfFiler* dxf, VxDbAssocPersSubentId*& id)
{
  if (auto* host = VxDbCore2dAssocPersSubentManagerServices::host(); host && id)
    host->notifyAboutReadPersSubentId(database, dwg, dxf, id);
}
}   // namespace

ErrorStatus VxDbAssocPersSubentId::dwgOut(VxDbDatabase*, VxDbDwgFiler* filer, const VxDbAssocPersSubentId* id)
{
  std::unique_ptr<VxDbAssocPersSubentId> made;
  // The form is chosen before the name is written, because name and fields have to come from the
  // same object.
  id = storedForm(id, filer->filerType() == VxDb::kFileFiler, made);
  const ErrorStatus status = filer->writeString(id ? id->isA()->name() : L"");
  // An error from the name wins, and a null id has no fields to follow its name.
  return status || !id ? status : id->dwgOutFields(filer);
}

ErrorStatus VxDbAssocPersSubentId::dxfOut(VxDbDatabase*, VxDbDxfFiler* filer, const VxDbAssocPersSubentId* id)
{
  std::unique_ptr<VxDbAssocPersSubentId> made;
  id = storedForm(id, filer->filerType() == VxDb::kFileFiler, made);
  // Code 1 is also what createObjectAndDxfInFields asks for, so the two have to change together.
  const ErrorStatus status = filer->writeItem(1, id ? id->isA()->name() : L"");
  return status || !id ? status : id->dxfOutFields(filer);
}

ErrorStatus VxDbAssocPersSubentId::createObjectAndDwgInFields(VxDbDatabase* database, VxDbDwgFiler* filer,
                                                              VxDbAssocPersSubentId*& id)
{
  id = nullptr;
  VxString name;
  // One return covers two cases: a read error, and an empty name, which stands for no id and gives
  // Ok with id left null.
  if (const ErrorStatus status = filer->readString(name); status || name.isEmpty())
    return status;
  std::unique_ptr<VxDbAssocPersSubentId> made(newId(name));
  if (!made)
  {
    // The fields of an unknown class can't be skipped, as their length is not known, and later
    // reads would be out of step. The filer is therefore set to the error too, not just the
    // result.
    filer->setFilerStatus(Velt::WrongClass);
    return Velt::WrongClass;
  }
  // On failure `made` deletes the half-read object, and the caller's id stays null.
  if (const ErrorStatus status = made->dwgInFields(filer))
    return status;
  id = made.release();
  noteRead(database, filer, nullptr, id);
  return Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentId::createObjectAndDxfInFields(VxDbDatabase* database, VxDbDxfFiler* filer,
                                                              VxDbAssocPersSubentId*& id)
{
  id = nullptr;
  VxString name;
  if (const ErrorStatus status = VxDbDxfUtils::readString(filer, name, 1); status || name.isEmpty())
    return status;
  std::unique_ptr<VxDbAssocPersSubentId> made(newId(name));
  // As in the DWG case the error goes to the filer as well, here with the offending name in the
  // message.
  if (!made)
    return filer->setError(Velt::WrongClass, L"%s names no part of an entity", name);
  if (const ErrorStatus status = made->dxfInFields(filer))
    return status;
  id = made.release();
  noteRead(database, nullptr, filer, id);
  return Velt::Ok;
}

// --- defaults of the extension

VxDbAssocPersSubentId* VxDbAssocPersSubentIdPE::createNewPersSubent(VxDbEntity*, VxDbDatabase*,
                                                                    const VxDbCompoundObjectId&, const VxDbSubentId&)
{
  // Null means that no lasting id can be made for this part, so there is no status to ask for.
  return nullptr;
}

ErrorStatus VxDbAssocPersSubentIdPE::releasePersSubent(VxDbEntity*, VxDbDatabase*, const VxDbAssocPersSubentId*)
{
  // The default createNewPersSubent makes no ids and so records nothing on the entity. Releasing
  // has nothing to undo and succeeds, as do transferring and making purgeable.
  return Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentIdPE::transferPersSubent(VxDbEntity*, VxDbDatabase*, VxDbEntity*, VxDbDatabase*,
                                                        VxDbAssocPersSubentId*)
{
  return Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentIdPE::makePersSubentPurgeable(VxDbEntity*, VxDbDatabase*, const VxDbAssocPersSubentId*,
                                                             bool)
{
  return Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentIdPE::getTransientSubentIds(const VxDbEntity*, VxDbDatabase*,
                                                           const VxDbAssocPersSubentId*, Ids& ids)
{
  // The list is emptied although the call fails, so that a caller who reuses an array does not go
  // on with old ids.
  ids.removeAll();
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::getSubentRelations(const VxDbEntity*, const VxDbSubentId&)
{
  return Velt::NothingToOffer;
}

ErrorStatus VxDbAssocPersSubentIdPE::getAllSubentities(const VxDbEntity*, int, Ids& ids)
{
  ids.removeAll();
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::getEdgeVertexSubentities(const VxDbEntity*, const VxDbSubentId&,
                                                              VxDbSubentId& start, VxDbSubentId& end, Ids& others)
{
  // All outputs are reset before the refusal, so nothing from an earlier edge is left in them.
  start = end = VxDbSubentId();
  others.removeAll();
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::getSplineEdgeVertexSubentities(const VxDbEntity*, const VxDbSubentId&,
                                                                    VxDbSubentId& start, VxDbSubentId& end,
                                                                    Ids& controlPoints, Ids& fitPoints)
{
  start = end = VxDbSubentId();
  controlPoints.removeAll();
  fitPoints.removeAll();
  return Velt::NothingToOffer;
}

ErrorStatus VxDbAssocPersSubentIdPE::getVertexSubentityGeometry(const VxDbEntity*, const VxDbSubentId&, VxGePoint3d&)
{
  // The point is left as it was, since it has no null value to mark it as absent. Callers have to
  // go by the status.
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::getEdgeSubentityGeometry(const VxDbEntity*, const VxDbSubentId&,
                                                              VxGeCurve3d*& curve)
{
  // Null keeps a caller from using or deleting a pointer left from an earlier call.
  curve = nullptr;
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::getFaceSubentityGeometry(const VxDbEntity*, const VxDbSubentId&,
                                                              VxGeSurface*& surface)
{
  surface = nullptr;
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::setVertexSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGePoint3d&)
{
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::setEdgeSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGeCurve3d*)
{
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::setFaceSubentityGeometry(VxDbEntity*, const VxDbSubentId&, const VxGeSurface*)
{
  return Velt::NotApplicable;
}

namespace {
// These numbers are compared with VxDbSubentId::type(), so they can't be renumbered on their own.
enum SubentType { kFace = 1, kEdge = 2, kVertex = 3 };
}

ErrorStatus VxDbAssocPersSubentIdPE::getSubentityGeometry(const VxDbEntity* entity, const VxDbSubentId& id,
                                                          VxGePoint3d& point, VxGeCurve3d*& curve,
                                                          VxGeSurface*& surface)
{
  // Both pointers are cleared before the type is looked at. For type 2 only the curve can then be
  // filled, and for a wrong type both stay null. The point is written at most for type 3.
  curve = nullptr;
  surface = nullptr;
  switch (id.type())
  {
  case kFace: return getFaceSubentityGeometry(entity, id, surface);
  case kEdge: return getEdgeSubentityGeometry(entity, id, curve);
  case kVertex: return getVertexSubentityGeometry(entity, id, point);
  default: return Velt::WrongSubentType;
  }
}

ErrorStatus VxDbAssocPersSubentIdPE::setSubentityGeometry(VxDbEntity* entity, const VxDbSubentId& id,
                                                          const VxGePoint3d& point, const VxGeCurve3d* curve,
                                                          const VxGeSurface* surface)
{
  // Just the argument that fits the type is passed on, so for an edge the surface may be null and
  // the point is ignored. A derived extension overrides the three specific setters, and this
  // choice still holds.
  switch (id.type())
  {
  case kFace: return setFaceSubentityGeometry(entity, id, surface);
  case kEdge: return setEdgeSubentityGeometry(entity, id, curve);
  case kVertex: return setVertexSubentityGeometry(entity, id, point);
  default: return Velt::WrongSubentType;
  }
}

ErrorStatus VxDbAssocPersSubentIdPE::getFaceSilhouetteGeometry(const VxDbEntity*, const VxDbObject*,
                                                               const VxDbSubentId&, const VxGeMatrix3d*,
                                                               const VxDbAssocGeometryProjector*, VxArray<Int32>&,
                                                               VxArray<VxGeCurve3d*>& curves)
{
  curves.removeAll();
  return Velt::NotApplicable;
}

VxDbAssocPersSubentId* VxDbAssocPersSubentIdPE::createNewPersFaceSilhouetteId(VxDbEntity*, VxDbDatabase*,
                                                                              const VxDbObject*,
                                                                              const VxDbCompoundObjectId&,
                                                                              const VxDbSubentId&, const VxGeMatrix3d*,
                                                                              const VxDbAssocGeometryProjector*, Int32)
{
  return nullptr;
}

ErrorStatus VxDbAssocPersSubentIdPE::getTransientFaceSilhouetteIds(const VxDbEntity*, VxDbDatabase*, const VxDbObject*,
                                                                   const VxDbSubentId&, const VxGeMatrix3d*,
                                                                   const VxDbAssocGeometryProjector*,
                                                                   const VxDbAssocPersSubentId*,
                                                                   VxArray<Int32>& silhouettes)
{
  silhouettes.removeAll();
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::getSubentGeometryTransform(const VxDbEntity*, const VxDbSubentId&,
                                                                VxGeMatrix3d& matrix)
{
  // Identity with Ok, and not a refusal, lets a caller apply the matrix without a special case for
  // entities that have no transform of their own.
  matrix.setToIdentity();
  return Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentIdPE::prepareSubents(VxDbEntity*)
{
  return Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentIdPE::setSubentTransform(VxDbEntity*, const VxGeMatrix3d&)
{
  return Velt::NotApplicable;
}

ErrorStatus VxDbAssocPersSubentIdPE::getEntityTransform(const VxDbEntity*, VxGeMatrix3d& matrix)
{
  matrix.setToIdentity();
  return Velt::Ok;
}

ErrorStatus VxDbAssocPersSubentIdPE::transformEntity(VxDbEntity* entity, const VxGeMatrix3d& matrix)
{
  // Unlike setSubentTransform, moving the whole entity needs no knowledge of its parts, so the
  // default can do it. A null entity is reported as NullOutput.
  return entity ? entity->transformBy(matrix) : Velt::NullOutput;
}
