/*
 * Reads and changes the placement and colour of one item of an associative array. Each access
 * opens the controlling action through an OpenArray, which lives until the end of the call. The
 * members split the item's relative transformation into a Placement; a setter changes one part and
 * puts the whole together again. The colour is kept elsewhere, on the block reference that
 * displays the item.
 */
#include "arraySubEntity.h"

#include "angles.h"
#include "assocArray.h"
#include "dbBlockReference.h"
#include "dbColor.h"
#include "dbOpen.h"
#include "giDrawable.h"
#include "moduleProperty.h"

#include <algorithm>
#include <cmath>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDbArraySubEntity)

namespace {

using Item = VxDbArraySubEntity;

// Keeps the action that controls the array open during its lifetime, and finds the item in it.
class OpenArray
{
public:
  // The status tells which step failed. The item may be used only if it is Ok, and not after this
  // object is gone, since it comes from the action held open here.
  OpenArray(const Item& item, VxDb::OpenMode mode)
  {
    const auto* const array = VxDbBlockReference::cast(item.entity());
    if (!array)
    {
      m_status = Velt::WrongClass;
      return;
    }
    const VxDbObjectId id = VxDbAssocArrayActionBody::getControllingActionBody(array);
    m_status = id.isNull() ? Velt::NullId : m_body.open(id, mode);
    m_item = m_status ? nullptr : m_body->getItemAt(VxDbFullSubentPath(array->objectId(), item.subentId()));
    if (!m_status && !m_item)
      m_status = Velt::NullOutput;
  }

  ErrorStatus status() const { return m_status; }
  const VxDbAssocArrayItem* operator->() const { return m_item; }
  VxDbAssocArrayActionBody& body() const { return *m_body.object(); }

private:
  VxDbObjectPointer<VxDbAssocArrayActionBody> m_body;
  const VxDbAssocArrayItem* m_item = nullptr;
  ErrorStatus m_status = Velt::Ok;
};

// The parts of an item's transformation that are members. Only uniform scaling is supported.
struct Placement
{
  double scale = 1;
  double rotation = 0;   // about the normal, in radians, from 0 to a full turn
  VxGeVector3d offset, normal = VxGeVector3d::kZAxis;

  // A null transformation leaves the defaults: scale 1, no rotation and no offset.
  explicit Placement(const VxGeMatrix3d* transform)
  {
    if (!transform)
      return;
    VxGeMatrix3d unscaled = *transform;
    VxGeScale3d factors;
    // The scale is removed first so that the axes obtained below have unit length; otherwise their
    // dot product would not be a cosine.
    scale = factors.removeScale(unscaled).sx;
    VxGePoint3d origin;
    VxGeVector3d x, y;
    unscaled.getCoordSystem(origin, x, y, normal);
    offset = origin.asVector();
    // The angle is measured from the vector that perpVector() derives from the normal. transform()
    // starts from the same one, so both agree on where 0 lies.
    const VxGeVector3d reference = normal.perpVector();
    // Rounding can take the product slightly beyond 1, where acos gives no number. acos covers
    // only half a turn: for an axis turned by 270 degrees it gives 90, the cross product points
    // against the normal, and 360 - 90 restores 270.
    rotation = std::acos(std::clamp(reference.dotProduct(x), -1.0, 1.0));
    if (rotation > 0 && reference.crossProduct(x).dotProduct(normal) < 0)
      rotation = kFullTurn - rotation;
  }

  VxGeMatrix3d transform() const
  {
    const VxGeVector3d z = normal.normal(), x = z.perpVector();
    VxGeMatrix3d result;
    result.setCoordSystem({}, x * scale, z.crossProduct(x) * scale, z * scale);
    // The factors apply from right to left: scaled axes, rotation about the normal, then the
    // offset, which is therefore neither scaled nor rotated.
    return VxGeMatrix3d::translation(offset) * VxGeQuaternion(rotation, normal).getMatrix() * result;
  }
};

template<class Read>
ErrorStatus readItem(const Item& item, double& value, const Read& read)
{
  const OpenArray array(item, VxDb::kForRead);
  if (!array.status())
    value = read(Placement(array->relativeTransform()));
  return array.status();
}

// The parts that `change` leaves alone are taken from the present transformation and written back
// with the new one, so the action must be open for writing during both steps.
template<class Change>
ErrorStatus changeItem(const Item& item, const Change& change)
{
  const OpenArray array(item, VxDb::kForWrite);
  if (array.status())
    return array.status();
  Placement placement(array->relativeTransform());
  change(placement);
  return static_cast<VxDbImpAssocArrayActionBody*>(array.body().imp())
    ->setRelativeTransform(array->locator(), placement.transform());
}

template<double VxGeVector3d::*coordinate>
ErrorStatus offset(const Item& item, double& value)
{
  return readItem(item, value, [](const Placement& placement) { return placement.offset.*coordinate; });
}
template<double VxGeVector3d::*coordinate>
ErrorStatus setOffset(Item& item, const double& value)
{
  return changeItem(item, [&](Placement& placement) { placement.offset.*coordinate = value; });
}

template<double Placement::*part>
ErrorStatus partOf(const Item& item, double& value)
{
  return readItem(item, value, [](const Placement& placement) { return placement.*part; });
}
template<double Placement::*part>
ErrorStatus setPart(Item& item, const double& value)
{
  return changeItem(item, [&](Placement& placement) { placement.*part = value; });
}
ErrorStatus setScale(Item& item, const double& scale)
{
  // With a scale of 0 the axes would vanish and the rotation could not be read back. The
  // comparison also refuses NaN.
  return scale > 0 ? setPart<&Placement::scale>(item, scale) : Velt::SizeOutOfRange;
}

VxRxAttribute* dynamicMarker()
{
  return new VxRxGenerateDynamicPropertiesAttribute;
}

constexpr const wchar_t* kGeometry = L"Geometry";
using namespace MemberUnit;
using Vector = VxGeVector3d;

const MemberRow kMembers[] = {
  {L"OffsetX", member<Item, offset<&Vector::x>, setOffset<&Vector::x>>, length, 1222, 7360, kGeometry, 0,
   dynamicMarker},
  {L"OffsetY", member<Item, offset<&Vector::y>, setOffset<&Vector::y>>, length, 1223, 7360, kGeometry, 0,
   dynamicMarker},
  {L"OffsetZ", member<Item, offset<&Vector::z>, setOffset<&Vector::z>>, length, 1224, 7360, kGeometry, 0,
   dynamicMarker},
  {L"Scale", member<Item, partOf<&Placement::scale>, setScale>, plain, 1213, 7361, kGeometry, 10, dynamicMarker},
  {L"Rotation", member<Item, partOf<&Placement::rotation>, setPart<&Placement::rotation>>, rotation, 1214, 7362,
   kGeometry, 11, dynamicMarker},
};

}   // namespace

QUARNET_MEMBERS(VxDbArraySubEntity, kMembers)

ErrorStatus VxDbArraySubEntity::getColor(VxCmColor& color) const
{
  const OpenArray array(*this, VxDb::kForRead);
  if (array.status())
    return array.status();
  const VxDbObjectPointer<VxDbEntity> reference(array->blockReference());
  if (reference)
    color = reference->color().isByBlock() ? entity()->color() : reference->color();
  return reference.status();
}

ErrorStatus VxDbArraySubEntity::setColor(const VxCmColor& color)
{
  // Reading is enough for the action, since only the block reference is changed.
  const OpenArray array(*this, VxDb::kForRead);
  if (array.status())
    return array.status();
  const VxDbObjectPointer<VxDbEntity> reference(array->blockReference(), VxDb::kForWrite);
  if (!reference)
    return reference.status();
  const ErrorStatus status = reference->setColor(color);
  // The array's entity has to be queued explicitly, because the change was made on another object,
  // the reference.
  const VxDbObjectId shown = array.body().getArrayEntity();
  vxdbQueueForRegen(&shown, 1);
  return status;
}
