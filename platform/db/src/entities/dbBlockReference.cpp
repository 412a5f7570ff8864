/*
 * Shows the entities of a block at another place through one matrix, and keeps the attributes
 * attached to that reference. The public classes only forward to implementation objects reached
 * through impOf. Drawing, extents, snapping, intersecting and exploding go through forEach, which
 * opens the block's record and visits its visible entities; the callers then pass the placement
 * along or work on transformed copies from placedCopy. Attributes are separate database objects
 * listed by id. They already lie in the coordinates of the reference, so they are drawn without
 * the placement and have to be transformed along with it.
 */
#include "dbBlockReference.h"

#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbFields.h"
#include "dbImpCurve.h"
#include "dbImpNamedObjects.h"
#include "fieldAccess.h"
#include "geMatrix.h"
#include "giDraw.h"
#include "impPoint.h"
#include "placedDrawable.h"
#include "wires.h"

#include <algorithm>

namespace {
class ImpAttribute : public VxDbImpPoint
{
public:
  using VxDbImpPoint::VxDbImpPoint;

  VxString text;
  VxString tag;
  double height = 1.0;

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpPoint::listFields(fields);
    fields.beginClass(L"VxDbAttribute");
    fields.value(1, text);
    fields.value(2, tag);
    fields.value(40, height);
  }
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override
  {
    // A height is a plain length, so only the scale of the matrix reaches it: a matrix that
    // enlarges by 2 turns 1.0 into 2.0, while a pure move or turn leaves it alone.
    height *= matrix.scale();
    return VxDbImpPoint::applyMatrix(matrix);
  }
};

// The cast is unchecked and relies on the constructor having made an ImpAttribute. A const
// attribute still gives a mutable implementation, so getters and setters can share this function.
ImpAttribute& impOf(const VxDbAttribute* attribute)
{
  return *static_cast<ImpAttribute*>(attribute->imp());
}

// The blocks being visited on this thread, outermost first. All references of a thread share the
// list, which is how forEach notices nesting, while two threads showing the same block do not
// hinder each other.
std::vector<VxDbObjectId>& blocksBeingShown()
{
  static thread_local std::vector<VxDbObjectId> blocks;
  return blocks;
}

class ImpBlockReference : public VxDbImpFieldsEntity
{
public:
  explicit ImpBlockReference(VxDbEntity* self) : VxDbImpFieldsEntity(self) {}

  VxDbObjectId block;
  // Maps the coordinates of the block to those of the space in which the reference lies.
  VxGeMatrix3d placement;
  VxArray<VxDbObjectId> attributes;

  Velt::ErrorStatus append(VxDbAttribute* attribute, VxDbObjectId& id)
  {
    // The id is listed only after the adoption has succeeded, so a failed call leaves the list as
    // it was.
    if (const Velt::ErrorStatus status = vxdbAdopt(*this, attribute, id))
      return status;
    beginChange();
    attributes.append(id);
    return Velt::Ok;
  }

  // Clones the attributes too. Their clones are added to the database together with the copy.
  VxDbObject* clone() override
  {
    VxDbObject* copy = VxDbImpFieldsEntity::clone();
    auto* reference = copy ? static_cast<ImpBlockReference*>(copy->imp()) : nullptr;
    // An attribute that cannot be opened is left out of the copy. The clones wait in m_waiting
    // because they get their ids only when connectToStub appends them.
    for (int i = 0; reference && i < attributes.length(); ++i)
      if (const VxDbObjectPointer<VxDbAttribute> attribute(attributes[i]); attribute)
        reference->m_waiting.emplace_back(VxDbAttribute::cast(attribute->clone()));
    return copy;
  }
  void connectToStub(VxDbStub* stub, bool flag) override
  {
    VxDbImpFieldsEntity::connectToStub(stub, flag);
    for (auto& attribute : m_waiting)
    {
      VxDbObjectId id;
      // Ownership is released only after append has succeeded. A clone that could not be appended
      // stays in its pointer and is destroyed by clear().
      if (attribute && append(attribute.get(), id) == Velt::Ok)
        attribute.release()->close();
    }
    m_waiting.clear();
  }

  Velt::ErrorStatus getBlockTransform(VxGeMatrix3d& matrix) override
  {
    matrix = placement;
    return Velt::Ok;
  }
  void getEcs(VxGeMatrix3d& matrix) override { matrix = placement; }

  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override
  {
    // The copies are owned here until the whole walk has succeeded, so on an error the caller's
    // array is untouched and nothing leaks.
    std::vector<std::unique_ptr<VxDbEntity>> copies;
    Velt::ErrorStatus missing = Velt::Ok;
    const Velt::ErrorStatus status = forEach([&](const VxDbEntity& entity) {
      const Velt::ErrorStatus placed = placedCopy(entity, copies.emplace_back());
      // forEach passes over NotApplicable, so a failed copy is noted here instead of being
      // returned. The first such error is kept.
      missing = missing ? missing : placed;
      return Velt::Ok;
    });
    if (status || missing)
      return status ? status : missing;
    for (auto& copy : copies)
      entities.append(copy.release());
    return Velt::Ok;
  }

  Velt::ErrorStatus geomExtents(VxDbExtents& extents) override
  {
    VxDbExtents all;
    const Velt::ErrorStatus status = forEach([&](const VxDbEntity& entity) {
      VxDbExtents own;
      // The bits of the corner number choose the maximum or minimum for x, y and z: corner 5 is
      // binary 101 and takes the maximum x, minimum y and maximum z. Since boxes and not shapes
      // are transformed, the result can be larger than needed: a circle of diameter 1 turned by 45
      // degrees gets a width of about 1.414.
      if (entity.getGeomExtents(own) == Velt::Ok && !own.isEmpty())
        for (int corner = 0; corner < 8; ++corner)
          all.addPoint(placement * VxGePoint3d((corner & 1 ? own.maxPoint() : own.minPoint()).x,
                                               (corner & 2 ? own.maxPoint() : own.minPoint()).y,
                                               (corner & 4 ? own.maxPoint() : own.minPoint()).z));
      return Velt::Ok;
    });
    // An error of the walk is reported only if no entity gave extents. A block without any gives
    // NotApplicable.
    if (all.isEmpty())
      return status ? status : Velt::NotApplicable;
    extents = all;
    return Velt::Ok;
  }

  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points, Int64,
                                  Int64 otherMarker) override
  {
    // The marker of this reference is dropped and 0 passed for the copy. Points found before an
    // error stay in the array.
    return forEachCopy([&](const VxDbEntity& copy) { return copy.intersectWith(other, type, points, 0, otherMarker); });
  }
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, const VxGePlane& plane,
                                  VxGePoint3dArray& points, Int64, Int64 otherMarker) override
  {
    return forEachCopy(
      [&](const VxDbEntity& copy) { return copy.intersectWith(other, type, plane, points, 0, otherMarker); });
  }

  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override
  {
    return forEach([&](const VxDbEntity& entity) {
      // The order matters: a point is placed by this reference first and by whatever encloses it
      // afterwards. With a placement that moves by (10,0,0) and an insertion that doubles, (1,0,0)
      // becomes (11,0,0) and then (22,0,0).
      return entity.getOsnapPoints(mode, marker, pick, last, view, points, geomIds, insertion * placement);
    });
  }

  bool worldDraw(VxGiWorldDraw* draw) override
  {
    VxDbImpFieldsEntity::worldDraw(draw);
    forEach([&](VxDbEntity& entity) {
      PlacedDrawable placed(entity, placement);
      draw->geometry().draw(&placed);
      return Velt::Ok;
    });
    for (const VxDbObjectId& id : attributes)
      if (const VxDbObjectPointer<VxDbAttribute> attribute(id); attribute)
        draw->geometry().draw(attribute.object());
    return true;
  }

protected:
  void listFields(VxDbFields& fields) override
  {
    // The matrix is listed as an origin and three axes held in local variables. They are put back
    // into the placement at the end, so that values changed by the listing take effect.
    VxGePoint3d origin;
    VxGeVector3d x, y, z;
    placement.getCoordSystem(origin, x, y, z);
    fields.beginClass(L"VxDbBlockReference");
    fields.value(340, block);
    fields.value(10, origin);
    fields.value(11, x);
    fields.value(12, y);
    fields.value(13, z);
    fields.objects(90, 360, attributes);
    placement.setCoordSystem(origin, x, y, z);
  }
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override
  {
    // The new matrix acts after the old placement. The attributes are not covered by the placement
    // and are transformed one by one; one that cannot be opened for writing is skipped.
    placement.preMultBy(matrix);
    for (const VxDbObjectId& id : attributes)
      if (const VxDbObjectPointer<VxDbAttribute> attribute(id, VxDb::kForWrite); attribute)
        attribute->transformBy(matrix);
    return Velt::Ok;
  }
  void getGrips(VxArray<Grip>& grips) const override
  {
    grips.append({VxGePoint3d() + placement.translation(), GripRole::whole});
  }
  Velt::ErrorStatus moveGrip(int, const VxGeVector3d&) override { return Velt::NotApplicable; }

private:
  // Calls a function for every entity of the block until one fails. An entity that cannot be read is reported at the
  // end. A block that contains itself is shown once.
  template<class Visit>
  Velt::ErrorStatus forEach(const Visit& visit)
  {
    // Finding the block in the list gives Ok and not an error. If A shows B and B shows A again,
    // the inner A adds nothing and the rest is still visited.
    std::vector<VxDbObjectId>& shown = blocksBeingShown();
    if (std::find(shown.begin(), shown.end(), block) != shown.end())
      return Velt::Ok;
    const VxDbObjectPointer<VxDbBlockTableRecord> record(block);
    if (!record)
      return record.status();
    // The destructor removes the block on every way out, early returns included. A local struct
    // cannot use the local reference `shown`, so it fetches the list again.
    struct Shown
    {
      explicit Shown(const VxDbObjectId& id) { blocksBeingShown().push_back(id); }
      ~Shown() { blocksBeingShown().pop_back(); }
    } const guard(block);

    VxDbBlockTableRecordIterator* made = nullptr;
    record->newIterator(made);
    const std::unique_ptr<VxDbBlockTableRecordIterator> iterator(made);
    Velt::ErrorStatus unreadable = Velt::Ok;
    for (; !iterator->done(); iterator->step())
    {
      VxDbObjectId id;
      iterator->getEntityId(id);
      const VxDbObjectPointer<VxDbEntity> entity(id);
      // Only BadRecord is remembered; an entity that fails to open for another reason is passed
      // over silently.
      if (entity.status() == Velt::BadRecord)
        unreadable = entity.status();
      if (!entity || entity->visibility() == VxDb::kInvisible)
        continue;
      // NotApplicable means that this one entity has no answer, so the walk goes on. Any other
      // error ends it.
      if (const Velt::ErrorStatus status = visit(*entity.object()); status && status != Velt::NotApplicable)
        return status;
    }
    return unreadable;
  }
  // Calls `visit` with a copy of every entity, transformed as the reference shows it. The error of an entity that
  // cannot be copied is returned after all others have been visited.
  template<class Visit>
  Velt::ErrorStatus forEachCopy(const Visit& visit)
  {
    Velt::ErrorStatus missing = Velt::Ok;
    const Velt::ErrorStatus status = forEach([&](const VxDbEntity& entity) {
      std::unique_ptr<VxDbEntity> copy;
      const Velt::ErrorStatus placed = placedCopy(entity, copy);
      // Keeps the first real error and ignores NotApplicable.
      missing = missing || placed == Velt::NotApplicable ? missing : placed;
      return copy ? visit(*copy) : Velt::Ok;
    });
    return status ? status : missing;
  }

  // Returns a copy of an entity, transformed as the reference shows it. If the entity cannot be transformed that way,
  // as a circle cannot be stretched, makes a new entity from its transformed curve.
  Velt::ErrorStatus placedCopy(const VxDbEntity& entity, std::unique_ptr<VxDbEntity>& copy) const
  {
    VxDbEntity* moved = nullptr;
    const Velt::ErrorStatus status = entity.getTransformedCopy(placement, moved);
    // Whatever was made is owned from here on, even if the status is an error.
    copy.reset(moved);
    if (!status)
      return Velt::Ok;
    const VxDbCurve* curve = VxDbCurve::cast(&entity);
    const auto geometry = curve ? curve->impCurve()->geometry() : nullptr;
    const std::unique_ptr<VxGeCurve3d> image(geometry ? geometry->affineImage(placement) : nullptr);
    VxDbCurve* made = nullptr;
    // If the detour through the geometry fails too, the caller gets the error of the first
    // attempt.
    if (!image || vxdbConvertGelibCurveToVxDbCurve(image.get(), made))
      return status;
    made->setPropertiesFrom(&entity);
    copy.reset(made);
    return Velt::Ok;
  }

  // Attribute clones owned by a copied reference from clone() until connectToStub() empties the
  // list.
  std::vector<std::unique_ptr<VxDbAttribute>> m_waiting;
};

ImpBlockReference& impOf(const VxDbBlockReference* reference)
{
  return *static_cast<ImpBlockReference*>(reference->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbAttribute, ImpAttribute)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbBlockReference, ImpBlockReference)

// --- attribute

VxDbAttribute::VxDbAttribute()
{
  makeImp<ImpAttribute>(this);
}

VxDbAttribute::VxDbAttribute(const VxGePoint3d& position, const wchar_t* text, const wchar_t* tag) : VxDbAttribute()
{
  impOf(this).position = position;
  impOf(this).text = text;
  impOf(this).tag = tag;
}

VXDB_FIELD(VxDbAttribute, VxGePoint3d, position, setPosition, position)
VXDB_FIELD(VxDbAttribute, double, height, setHeight, height)

VxString VxDbAttribute::tag() const
{
  return impOf(this).tag;
}

// --- block reference

VxDbBlockReference::VxDbBlockReference()
{
  makeImp<ImpBlockReference>(this);
}

VxDbBlockReference::VxDbBlockReference(const VxGePoint3d& position, const VxDbObjectId& block) : VxDbBlockReference()
{
  impOf(this).block = block;
  impOf(this).placement.setTranslation(position.asVector());
}

VXDB_FIELD(VxDbBlockReference, VxDbObjectId, blockTableRecord, setBlockTableRecord, block)

VxGeMatrix3d VxDbBlockReference::blockTransform() const
{
  return impOf(this).placement;
}

Velt::ErrorStatus VxDbBlockReference::setBlockTransform(const VxGeMatrix3d& matrix)
{
  // A singular matrix would flatten the block and could not be inverted, so it is refused before
  // anything changes.
  return matrix.isSingular() ? Velt::InvalidInput : impOf(this).change(impOf(this).placement, matrix);
}

VxGePoint3d VxDbBlockReference::position() const
{
  return VxGePoint3d() + impOf(this).placement.translation();
}

Velt::ErrorStatus VxDbBlockReference::setPosition(const VxGePoint3d& position)
{
  // Works on a copy in which only the translation is replaced, so rotation and scale survive. The
  // attributes are not touched here; applyMatrix is what carries them along.
  VxGeMatrix3d matrix = impOf(this).placement;
  return impOf(this).change(impOf(this).placement, matrix.setTranslation(position.asVector()));
}

Velt::ErrorStatus VxDbBlockReference::appendAttribute(VxDbAttribute* attribute)
{
  VxDbObjectId id;
  return appendAttribute(id, attribute);
}

Velt::ErrorStatus VxDbBlockReference::appendAttribute(VxDbObjectId& id, VxDbAttribute* attribute)
{
  return impOf(this).append(attribute, id);
}

std::unique_ptr<VxDbAttributeIterator> VxDbBlockReference::attributeIterator() const
{
  return std::make_unique<VxDbAttributeIterator>(impOf(this).attributes, true, true);
}
