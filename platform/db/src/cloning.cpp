#include "cloning.h"

#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbEvent.h"
#include "dbImpNamedObjects.h"
#include "dbImpSymbolTables.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"
#include "dbUndoLog.h"
#include "headerFiling.h"
#include "vxStatusOf.h"

using Velt::ErrorStatus;

VxDbCloneHook::~VxDbCloneHook() = default;

namespace {
VxDbCloneHook* cloneHook = nullptr;
int cloningsUnderWay = 0;

template<class T>
T* impOf(const VxDbObjectId& id)
{
  VxDbObject* object = nullptr;
  if (vxdbOpenObject(object, id, VxDb::kForRead))
    return nullptr;
  T* const imp = dynamic_cast<T*>(object->imp());
  object->close();
  return imp;
}

// Returns the name under which its owner lists an object. Empty if the owner keeps no names.
VxString nameOf(const VxDbObjectId& id)
{
  if (const auto* names = impOf<VxDbImpNamedObjects>(id.ownerId()))
    for (const auto& [name, entry] : names->entries())
      if (entry == id)
        return name;
  return VxString();
}

using Known = VxDbDatabase::KnownObjects;
constexpr VxDbObjectId Known::*kKnownObjects[] = {
  &Known::namedObjects, &Known::blocks,     &Known::layers, &Known::linetypes,  &Known::applications, &Known::materials,
  &Known::visualStyles, &Known::plotStyles, &Known::groups, &Known::modelSpace, &Known::paperSpace};

// One cloning, from the first object taken to the last copy closed.
class Cloner
{
public:
  explicit Cloner(VxDbIdMapping& mapping) : m_mapping(mapping), m_destination(*mapping.destination())
  {
    ++cloningsUnderWay;
    m_destination.undoLog().beginGroup();
    VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::deepCloneBegins, &m_destination, m_mapping);
  }

  ~Cloner() { --cloningsUnderWay; }
  Cloner(const Cloner&) = delete;
  Cloner& operator=(const Cloner&) = delete;

  // Copies these objects. The copies belong to the new owner, or to the owner of their originals.
  ErrorStatus run(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& newOwner)
  {
    m_newOwner = newOwner;
    return finish(vxStatusOf([&] { return copyAll(ids); }));
  }

private:
  ErrorStatus copyAll(const VxArray<VxDbObjectId>& ids)
  {
    for (const VxDbObjectId& id : ids)
      if (const ErrorStatus status = take(id, true))
        return status;
    followReferences();
    if (cloneHook)
      for (;;)
      {
        VxArray<VxDbObjectId> more;
        cloneHook->addObjects(m_mapping, more);
        const size_t before = m_originals.size();
        for (const VxDbObjectId& id : more)
          take(id, false);
        followReferences();
        if (m_originals.size() == before)
          break;
      }
    // Set the well-known objects of a new drawing before any copy is filled, because readers may look for its tables.
    for (const auto known : kKnownObjects)
      if (VxDbObjectId& there = m_destination.knownObjects().*known; there.isNull())
        there = copyOf(m_mapping.origin()->knownObjects().*known);
    m_open.reserve(m_originals.size());
    for (const VxDbObjectId& id : m_originals)
      if (const ErrorStatus status = fill(id))
        return status;
    for (const VxDbObjectId& id : m_originals)
      enterWithOwner(id);
    if (cloneHook)
    {
      const size_t before = m_mapping.pairs().size();
      cloneHook->postProcess(m_mapping);
      if (m_mapping.pairs().size() != before)
        translateCopies();
    }
    VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::deepCloneEnds, m_mapping);
    if (VxDbSectionServices::host())
      VxDbSectionServices::host()->sectionsCloned(&m_destination, m_mapping);
    return Velt::Ok;
  }

  bool isAcross() const { return m_mapping.origin() != m_mapping.destination(); }

  VxDbObjectId copyOf(const VxDbObjectId& id) const
  {
    VxDbIdPair pair(id);
    return m_mapping.compute(pair) ? pair.value() : VxDbObjectId();
  }

  ErrorStatus take(const VxDbObjectId& id, bool isPrimary)
  {
    if (id.isNull())
      return isPrimary ? Velt::NullId : Velt::Ok;
    if (id.isErased())
      return isPrimary ? Velt::Erased : Velt::Ok;
    if (id.database() != m_mapping.origin())
      return Velt::InvalidInput;
    if (!copyOf(id).isNull())
      return Velt::Ok;
    if (const VxDbObjectId there = isAcross() && !isPrimary ? sameNameThere(id) : VxDbObjectId(); !there.isNull())
    {
      m_mapping.assign(VxDbIdPair(id, there, false));
      return Velt::Ok;
    }
    m_mapping.assign(VxDbIdPair(id, VxDbObjectId(m_destination.handleTable().insertNext()), true, isPrimary));
    m_originals.push_back(id);
    return Velt::Ok;
  }

  VxDbObjectId sameNameThere(const VxDbObjectId& id) const
  {
    const auto* names = impOf<VxDbImpNamedObjects>(copyOf(id.ownerId()));
    const VxString name = names ? nameOf(id) : VxString();
    // Anonymous blocks with the same number are different blocks.
    return name.isEmpty() || VxDbImpNamedObjects::isAnonymous(name) ? VxDbObjectId() : names->find(name);
  }

  // Adds what the originals own, and for another drawing also what they have hard references to.
  void followReferences()
  {
    for (; m_followed < m_originals.size(); ++m_followed)
    {
      const VxDbObjectPointer<VxDbObject> original(m_originals[m_followed]);
      if (!original)
        continue;
      VxDbIdCollector references(m_mapping.origin());
      original->dwgOut(&references);
      for (const auto& [kind, id] : references.references())
        if (kind == VxDb::IdKind::softOwner || kind == VxDb::IdKind::hardOwner ||
            (kind == VxDb::IdKind::hardPointer && isAcross()))
          take(id, false);
    }
  }

  VxDbObjectId ownerOfCopy(const VxDbObjectId& original) const
  {
    VxDbIdPair pair(original);
    m_mapping.compute(pair);
    if (pair.isPrimary() && !m_newOwner.isNull())
      return m_newOwner;
    const VxDbObjectId copied = copyOf(original.ownerId());
    return copied.isNull() && !isAcross() ? original.ownerId() : copied;
  }

  ErrorStatus fill(const VxDbObjectId& id)
  {
    const VxDbObjectPointer<VxDbObject> original(id), owner(ownerOfCopy(id));
    if (!original)
      return original.status();
    VxDbIdPair pair(id);
    m_mapping.compute(pair);
    VxDbObject* copy = nullptr;
    const ErrorStatus status =
      vxStatusOf([&] { return original->imp()->deepClone(owner.object(), copy, m_mapping, pair.isPrimary()); });
    copy = pair.value().stub()->object;   // set even if the copy is incomplete
    if (copy && copy->isWriteEnabled())
      m_open.push_back(copy->objectId());
    return status;
  }

  // Enters the copy with its owner, if that existed before. An owner that was copied lists its copies already.
  void enterWithOwner(const VxDbObjectId& id)
  {
    const VxDbObjectId copy = copyOf(id), owner = ownerOfCopy(id);
    if (copy.isErased() || owner.isNull() || (isCopied(id.ownerId()) && owner == copyOf(id.ownerId())))
      return;
    const VxDbObjectPointer<VxDbObject> object(owner, VxDb::kForWrite);
    if (!object)
      return;
    if (auto* block = dynamic_cast<VxDbImpBlockTableRecord*>(object->imp()))
      block->append(copy);
    else if (auto* names = dynamic_cast<VxDbImpNamedObjects*>(object->imp()))
    {
      const VxString name = freeName(*names, nameOf(id));
      names->enter(name, copy);
      if (auto* record = dynamic_cast<VxDbImpSymbolTableRecord*>(copy.stub()->object->imp()))
        record->name = name;
    }
  }

  bool isCopied(const VxDbObjectId& id) const
  {
    VxDbIdPair pair(id);
    return m_mapping.compute(pair) && pair.isCloned();
  }

  static VxString freeName(const VxDbImpNamedObjects& names, const VxString& wanted)
  {
    if (VxDbImpNamedObjects::isAnonymous(wanted))
      return names.nextAnonymousName();
    VxString name = wanted;
    for (int number = 1; !names.find(name).isNull(); ++number)
      name = VxString::format(L"%s$%d", wanted, number);
    return name;
  }

  void translateCopies()
  {
    for (const VxDbObjectId& id : m_open)
    {
      VxDbObject* copy = id.stub()->object;
      VxDbMappingFiler filer(VxDb::kIdXlateFiler, &m_destination, m_mapping);
      if (copy->dwgOut(&filer))
        continue;
      filer.seek(0, 0);
      copy->dwgIn(&filer);
    }
  }

  ErrorStatus finish(ErrorStatus status)
  {
    for (const VxDbObjectId& id : m_open)
    {
      VxDbObject* copy = id.stub()->object;
      if (status && vxStatusOf([&] { return copy->erase(); }))
        id.stub()->erased = true;
      copy->close();
    }
    // Stubs for which no copy was made count as erased.
    for (const VxDbObjectId& id : m_originals)
      if (VxDbStub* place = copyOf(id).stub(); !place->object)
        place->erased = true;
    // An unfinished copy still has data that belong to its original. Tell the reactors, which might take them for the
    // copy's own.
    if (status)
      VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::deepCloneAborted, m_mapping);
    m_destination.undoLog().endGroup();
    return status;
  }

  VxDbIdMapping& m_mapping;
  VxDbDatabase& m_destination;
  VxDbObjectId m_newOwner;
  std::vector<VxDbObjectId> m_originals;   // of the copies, in the order in which they were taken
  size_t m_followed = 0;
  std::vector<VxDbObjectId> m_open;
};

// Objects of one drawing copied into another that has its own tables and dictionaries.
ErrorStatus copyAcross(VxDbDatabase& destination, const VxArray<VxDbObjectId>& ids, const VxDbObjectId& newOwner,
                       VxDbIdMapping& mapping)
{
  if (ids.isEmpty())
    return Velt::Ok;
  VxDbDatabase* origin = ids[0].database();
  if (!origin || origin == &destination)
    return Velt::InvalidInput;
  mapping = VxDbIdMapping(origin, &destination, VxDb::kWblockCloneFiler);
  for (const auto known : kKnownObjects)
    if (const VxDbObjectId original = origin->knownObjects().*known, there = destination.knownObjects().*known;
        !original.isNull() && !there.isNull())
      mapping.assign(VxDbIdPair(original, there, false));
  return Cloner(mapping).run(ids, newOwner);
}
}   // namespace

void vxdbSetCloneHook(VxDbCloneHook* hook)
{
  cloneHook = hook;
}

bool vxdbIsCloning()
{
  return cloningsUnderWay > 0;
}

ErrorStatus vxdbCopyObjects(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& newOwner, VxDbIdMapping& mapping)
{
  VxDbDatabase* const destination = newOwner.database();
  if (!destination || ids.isEmpty())
    return Velt::InvalidInput;
  return ids[0].database() == destination ? destination->deepClone(ids, newOwner, mapping)
                                          : copyAcross(*destination, ids, newOwner, mapping);
}

ErrorStatus VxDbDatabase::deepClone(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& newOwner,
                                    VxDbIdMapping& mapping)
{
  mapping = VxDbIdMapping(this, this, VxDb::kDeepCloneFiler);
  return Cloner(mapping).run(ids, newOwner);
}

ErrorStatus VxDbDatabase::insert(const VxArray<VxDbObjectId>& ids)
{
  VxDbIdMapping mapping;
  return copyAcross(*this, ids, VxDbObjectId(), mapping);
}

ErrorStatus VxDbDatabase::wblock(VxDbDatabase*& out, const VxArray<VxDbObjectId>& ids)
{
  out = nullptr;
  for (const VxDbObjectId& id : ids)
    if (id.database() != this)
      return Velt::InvalidInput;
  VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::wblockNotice, this);
  auto made = std::make_unique<VxDbDatabase>();
  VxDbIdMapping mapping;
  if (const ErrorStatus status = copyAcross(*made, ids, VxDbObjectId(), mapping))
    return status;
  out = made.release();
  return Velt::Ok;
}

// Copies the whole drawing with its well-known objects, then its settings, in which ids are translated.
ErrorStatus VxDbDatabase::wblock(VxDbDatabase*& out)
{
  out = nullptr;
  VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::wblockNotice, this);
  auto made = std::make_unique<VxDbDatabase>(false);
  VxArray<VxDbObjectId> roots;
  for (const VxDbObjectId& id :
       {m_known.namedObjects, m_known.blocks, m_known.layers, m_known.linetypes, m_known.applications,
        m_known.materials, m_known.visualStyles, m_known.plotStyles, m_known.groups})
    if (!id.isNull())
      roots.append(id);
  VxDbIdMapping mapping(this, made.get(), VxDb::kWblockCloneFiler);
  if (const ErrorStatus status = Cloner(mapping).run(roots, VxDbObjectId()))
    return status;
  HeaderEntries settings = vxdbHeaderOf(*this);
  for (HeaderEntry& entry : settings)
    if (auto* id = std::get_if<VxDbObjectId>(&entry.value))
    {
      VxDbIdPair pair(*id);
      *id = mapping.compute(pair) ? pair.value() : VxDbObjectId();
    }
  vxdbApplyHeader(*made, settings);
  out = made.release();
  return Velt::Ok;
}
