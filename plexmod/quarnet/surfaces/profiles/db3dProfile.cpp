/*
 * Wraps one owned data object in a value class. Queries forward to it and have a fixed answer if
 * there is none. Setting an entity reuses the data object, while parts and paths are first built
 * as new data that replaces the old only on success. Conversion and merging return raw data
 * objects, which appendWrapped puts into new profiles that own them.
 */
#include "db3dProfile.h"

#include "assocGeomRef.h"

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDb3dProfile)

VxDb3dProfile::VxDb3dProfile(std::unique_ptr<VxDb3dProfileData> data) : m_data(std::move(data))
{}

VxDb3dProfile::VxDb3dProfile(const VxDbEntity* entity)
{
  set(entity);
}

VxDb3dProfile::VxDb3dProfile(const VxDbFullSubentPath& subent)
{
  // Anything but a vertex is treated as an edge reference, including a path without a subentity,
  // which stands for the whole entity.
  if (subent.subentId().type() == VxDb::kVertexSubentType)
    set(VxDbVertexRef(subent));
  else
    setPart(VxDbEdgeRef(subent));
}

VxDb3dProfile::VxDb3dProfile(const VxDbPathRef& path)
{
  set(path);
}

VxDb3dProfile::VxDb3dProfile(const VxDbVertexRef& vertex)
{
  set(vertex);
}

VxDb3dProfile::VxDb3dProfile(const VxDb3dProfile& other) : VxRxObject()
{
  *this = other;
}

VxDb3dProfile& VxDb3dProfile::operator=(const VxDb3dProfile& other)
{
  if (this != &other)
    m_data.reset(other.m_data ? vxrxCast<VxDb3dProfileData>(other.m_data->clone()) : nullptr);
  return *this;
}

VxDb3dProfile::~VxDb3dProfile() = default;

ErrorStatus VxDb3dProfile::copyFrom(const VxRxObject* source)
{
  const auto* const other = vxrxCast<VxDb3dProfile>(source);
  if (!other)
    return Velt::WrongKind;
  if (!other->m_data)
    return Velt::InvalidInput;
  if (!m_data)
    m_data = std::make_unique<VxDb3dProfileData>();
  // Unlike assignment, this copies into the existing data object, which therefore keeps its class.
  return m_data->copyFrom(other->m_data.get());
}

// --- what it is made from

std::unique_ptr<VxDb3dProfileData> VxDb3dProfile::newData() const
{
  if (!m_data)
    return std::make_unique<VxDb3dProfileData>();
  // Cloning is what preserves the class and settings; nullify then removes the entity, the parts
  // and the cached shape.
  VxDb3dProfileData::Owner data = m_data->cloneWith(nullptr);
  data->nullify();
  return data;
}

ErrorStatus VxDb3dProfile::set(const VxDbEntity* entity)
{
  // The old parts must go first, because setEntity records the id of an entity only while the list
  // of paths is empty.
  if (m_data)
    m_data->nullify();
  else
    m_data = std::make_unique<VxDb3dProfileData>();
  // The cast only satisfies the signature: with copy set, the entity is cloned and the clone is
  // stored.
  m_data->setEntity(const_cast<VxDbEntity*>(entity), true);
  return Velt::Ok;
}

namespace {

// Returns the ids of the entity and of the blocks that contain it.
VxArray<VxDbObjectId> idsOf(const VxDbSubentRef& part)
{
  VxArray<VxDbObjectId> ids;
  part.entity().getFullPath(ids);
  return ids;
}

}   // namespace

ErrorStatus VxDb3dProfile::set(const VxDbPathRef& path)
{
  // Each edge becomes a piece of its own, so three edges give three pieces to merge. If one fails,
  // the finished pieces are freed and m_data is untouched.
  VxDb3dProfileData::Owners pieces;
  for (const VxDbEdgeRef& edge : path.edgeRefs())
  {
    VxDb3dProfile piece(newData());
    if (const ErrorStatus status = piece.setPart(edge))
      return status;
    VxDb3dProfileData& data = *piece.m_data;
    // A face is stored only beside a real edge, since faces and paths are matched by index.
    if (!edge.subentId().isNull() && !edge.faceSubentity().isNull())
    {
      VxArray<VxDbFullSubentPath> faces;
      faces.append(VxDbFullSubentPath(idsOf(edge), edge.faceSubentity()));
      data.setFaceSubentPathArray(faces);
    }
    VxArray<VxDb3dProfileData*> converted;
    // A null subentity means a whole curve. Its shape is replaced by the first result of the
    // conversion, while the path to the source stays.
    if (edge.subentId().isNull() && !data.convertProfile(false, false, false, false, converted))
    {
      const VxDb3dProfileData::Owners owners(converted.begin(), converted.end());
      if (!owners.empty())
      {
        // The converted objects are deleted at the end of this block, so the first one must give
        // up its entity before data takes it.
        owners.front()->setIsOwnerOfEntity(false);
        data.setEntity(owners.front()->entity(), false);
      }
    }
    pieces.push_back(std::move(piece.m_data));
  }
  std::unique_ptr<VxDb3dProfileData> merged;
  const ErrorStatus status = VxDb3dProfileData::mergeIntoOne(std::move(pieces), merged);
  if (!status)
    m_data = std::move(merged);
  return status;
}

ErrorStatus VxDb3dProfile::set(const VxDbVertexRef& vertex)
{
  return setPart(vertex);
}

ErrorStatus VxDb3dProfile::setPart(const VxDbSubentRef& part)
{
  VxDbEntity* const shape = part.createEntity();
  if (!shape)
    return Velt::InvalidInput;
  std::unique_ptr<VxDb3dProfileData> data = newData();
  // The new shape is handed over without another copy. The path still leads to the source, through
  // the blocks that contain it.
  data->set(shape, VxDbFullSubentPath(idsOf(part), part.subentId()), false);
  m_data = std::move(data);
  return Velt::Ok;
}

// --- functions that only call the profile data

VxDbEntity* VxDb3dProfile::entity() const
{
  return m_data ? m_data->entity() : nullptr;
}

ErrorStatus VxDb3dProfile::getPathRef(VxDbPathRef& path) const
{
  // Without data, the result is Ok and the path is left as it was.
  return m_data ? m_data->getPathRef(path) : Velt::Ok;
}

ErrorStatus VxDb3dProfile::getVertexRef(VxDbVertexRef& vertex) const
{
  return m_data ? m_data->getVertexRef(vertex) : Velt::Ok;
}

bool VxDb3dProfile::isClosed() const
{
  return m_data && m_data->isClosed();
}

bool VxDb3dProfile::isPlanar() const
{
  return m_data && m_data->isPlanar();
}

bool VxDb3dProfile::isSubent() const
{
  return m_data && m_data->isSubent();
}

bool VxDb3dProfile::isFace() const
{
  return m_data && m_data->isFace();
}

bool VxDb3dProfile::isEdge() const
{
  return m_data && m_data->isEdge();
}

// --- conversion and merging. New profiles have the class of the original one.

void VxDb3dProfile::appendWrapped(const VxArray<VxDb3dProfileData*>& data, VxArray<VxDb3dProfile*>& profiles) const
{
  for (VxDb3dProfileData* const one : data)
  {
    // Creating through the runtime class gives a derived profile the same class as this one. The
    // new profile takes over the data object, so the caller must not delete it.
    auto* const profile = static_cast<VxDb3dProfile*>(isA()->create());
    profile->m_data.reset(one);
    profiles.append(profile);
  }
}

ErrorStatus VxDb3dProfile::convertProfile(bool splitFaces, bool boundaries, bool keepPlanar, bool outerLoopOnly,
                                          VxArray<VxDb3dProfile*>& profiles) const
{
  VxArray<VxDb3dProfileData*> converted;
  const ErrorStatus status =
    m_data ? m_data->convertProfile(splitFaces, boundaries, keepPlanar, outerLoopOnly, converted) : Velt::InvalidInput;
  // Runs after an error too, so that data made before the failure gets an owner.
  appendWrapped(converted, profiles);
  return status;
}

ErrorStatus VxDb3dProfile::mergeProfiles(const VxArray<VxDb3dProfile*>& profiles, bool edges, bool curves,
                                         VxArray<VxDb3dProfile*>& merged)
{
  const VxDb3dProfile* first = nullptr;
  VxArray<VxDb3dProfileData*> given, made;
  for (const VxDb3dProfile* const profile : profiles)
  {
    // The first non-null profile determines the class of the results, even if it has no data. For
    // null, an empty A and a filled B, A is first and only the data of B is merged.
    first = first ? first : profile;
    if (profile && profile->m_data)
      given.append(profile->m_data.get());
  }
  if (!first)
    return Velt::InvalidInput;
  const ErrorStatus status = VxDb3dProfileData::mergeProfileData(given, edges, curves, made);
  first->appendWrapped(made, merged);
  return status;
}

VxDb3dProfile* VxDb3dProfile::convertProfile(const VxArray<VxDbPathRef>& paths)
{
  std::unique_ptr<VxDb3dProfileData> data(VxDb3dProfileData::getProfileData(paths));
  return data ? new VxDb3dProfile(std::move(data)) : nullptr;
}
