// Explodes bodies: solids and sheets into their faces, planar faces and wires into curves.

#include "dbImpModelerGeometry.h"

#include "bodyKinds.h"
#include "dbBlockReference.h"
#include "dbBody.h"
#include "dbDatabase.h"
#include "entityFromKernel.h"
#include "hostHelpers.h"
#include "kelSolid.h"
#include "kernel/kelOwner.h"

using Velt::ErrorStatus;

namespace {

std::vector<EntityOwner> piecesOf(const VxDbEntity& entity, ErrorStatus& status)
{
  VxDbVoidPtrArray pieces;
  status = entity.explode(pieces);
  std::vector<EntityOwner> owned;
  for (void* piece : pieces)
    owned.emplace_back(static_cast<VxDbEntity*>(piece));
  return owned;
}

// Returns the entity that a file of release 12 gets in place of this one. Null if that release has nothing for it.
EntityOwner readyForR12(EntityOwner entity)
{
  constexpr VxDb::VxDbDwgVersion kRelease = 19;
  VxDbObject* replacement = nullptr;
  VxDbObjectId id;
  bool exchangeXData = false;
  if (entity->imp()->decomposeForSave(kRelease, replacement, id, exchangeXData) || !replacement)
    return entity;
  std::unique_ptr<VxDbObject> owned(replacement);
  VxDbEntity* const shown = VxDbEntity::cast(replacement);
  if (shown)
    owned.release();
  return EntityOwner(shown);
}

}   // namespace

// Returns all pieces, or none after a failure.
ErrorStatus VxDbImpModelerGeometry::explode(VxDbVoidPtrArray& entities)
{
  const VxDbKelBodyLockGuard lock(*this);
  if (!lock.body())
    return Velt::NotApplicable;
  std::vector<BODY*> found;
  if (const ErrorStatus status = VxModeler::VxApp::explodeBody(const_cast<BODY*>(lock.body()), found))
    return failureAs(Velt::KernelFailure, status);
  std::vector<KelOwner<BODY>> bodies(found.begin(), found.end());

  std::vector<EntityOwner> pieces;
  if (bodies.empty())
  {
    const VxRxClass* const nurbs = vxrxFindVxRxClass(L"VxDbNurbSurface");
    const BodyKind kind = bodyKindOf(self());
    if (kind == BodyKind::Solid)
      bodies.push_back(copyBody());
    else if (kind == BodyKind::Surface && !(nurbs && self()->isKindOf(nurbs)))
    {
      auto whole = std::make_unique<VxDbBody>();
      KelOwner<BODY> copy = copyBody();
      if (!copy || whole->setKELBody(copy.get()))
        return Velt::NotApplicable;
      copy.release();
      pieces.push_back(std::move(whole));
    }
    else
      return Velt::NotApplicable;
  }
  const std::optional<VxGeVector3d> normal = curveNormal();
  for (KelOwner<BODY>& body : bodies)
  {
    EntityOwner piece(kelEntity2VxDbEntity3(body.get(), 0, true, false, normal ? &*normal : nullptr, false, true));
    if (!piece)
      return Velt::KernelFailure;
    body.release();
    piece->setPropertiesFrom(self(), true);
    pieces.push_back(std::move(piece));
  }
  int place = entities.length();
  entities.setLogicalLength(place + int(pieces.size()));
  for (EntityOwner& piece : pieces)
    entities[place++] = piece.release();
  return Velt::Ok;
}

// Release 12 has no bodies. It gets a block that holds all pieces into which the entity explodes, and the pieces of
// these in turn.
ErrorStatus VxDbImpModelerGeometry::decomposeForR12Save(VxDbObject*& replacement, VxDbObjectId&, bool& exchangeXData)
{
  replacement = nullptr;
  exchangeXData = false;
  ErrorStatus status = Velt::Ok;
  std::vector<EntityOwner> pieces = piecesOf(*self(), status);
  if (status || pieces.empty())
    return status == Velt::NotApplicable ? Velt::Ok : status;
  for (size_t i = 0; i < pieces.size(); ++i)
  {
    ErrorStatus whole = Velt::Ok;   // a piece that cannot be exploded stays as it is
    for (EntityOwner& part : piecesOf(*pieces[i], whole))
      pieces.push_back(std::move(part));
  }

  VxDbDatabase* const drawing = database();
  if (!drawing)
    return Velt::NoDatabase;
  VxDbObjectPointer<VxDbBlockTable> blocks(drawing->blockTableId(), VxDb::kForWrite);
  if (!blocks)
    return blocks.status();
  auto made = std::make_unique<VxDbBlockTableRecord>();
  made->setName(L"*U");
  if ((status = blocks->add(made.get())))
    return status;
  VxDbBlockTableRecord* const block = made.release();
  for (EntityOwner& piece : pieces)
  {
    EntityOwner shown = readyForR12(std::move(piece));
    if (!shown)
      continue;
    if ((status = block->appendVxDbEntity(shown.get())))
      break;
    shown.release()->close();
  }
  const VxDbObjectId id = block->objectId();
  if (status)
    block->erase();
  block->close();
  if (!status)
    replacement = new VxDbBlockReference(VxGePoint3d::kOrigin, id);
  return status;
}
