#include "dbObject.h"

#include "dbImpObject.h"

VXDB_DEFINE_CLASS(VxDbObject)

VxDbObject::VxDbObject() = default;

VxDbObject::VxDbObject(VxDbSystemInternals*)
{}

VxDbObject::~VxDbObject()
{
  if (!m_imp)
    return;
  // An implementation in this object's own block goes with the block.
  if (m_imp->flags() & VxDbImpObject::kInOwnersBlock)
    m_imp->~VxDbImpObject();
  else
    delete m_imp;
}

void* VxDbObject::operator new(size_t size)
{
  if (void* block = vxHeapAlloc(nullptr, size))
    return block;
  throw std::bad_alloc();
}

void VxDbObject::operator delete(void* block) noexcept
{
  vxFreeWithImp(block);
}

void VxDbObject::attachImp(VxDbImpObject* imp, bool inBlock)
{
  m_imp = imp;
  m_imp->setFlags(VxDbImpObject::kInOwnersBlock, inBlock);
}

VxDbObjectId VxDbObject::objectId() const
{
  return m_imp ? m_imp->objectId() : VxDbObjectId();
}

VxDbObjectId VxDbObject::ownerId() const
{
  return m_imp ? m_imp->ownerId() : VxDbObjectId();
}

Velt::ErrorStatus VxDbObject::setOwnerId(const VxDbObjectId& owner)
{
  return m_imp->setOwnerId(owner);
}

VxDbDatabase* VxDbObject::database() const
{
  return m_imp ? m_imp->database() : nullptr;
}

bool VxDbObject::isErased() const
{
  return objectId().isErased();
}

// --- filing

Velt::ErrorStatus VxDbObject::dwgOutFields(VxDbDwgFiler* filer) const
{
  return m_imp->dwgOutFields(filer);
}

Velt::ErrorStatus VxDbObject::dwgInFields(VxDbDwgFiler* filer)
{
  return m_imp->dwgInFields(filer);
}

Velt::ErrorStatus VxDbObject::dxfOutFields(VxDbDxfFiler* filer) const
{
  return m_imp->dxfOutFields(filer);
}

Velt::ErrorStatus VxDbObject::dxfInFields(VxDbDxfFiler* filer)
{
  return m_imp->dxfInFields(filer);
}

VxRxObject* VxDbObject::clone() const
{
  return m_imp->clone();
}

Velt::ErrorStatus VxDbObject::copyFrom(const VxRxObject* other)
{
  return m_imp->copyFrom(other);
}

// --- defaults that subclasses may override

Velt::ErrorStatus VxDbObject::subGetClassID(GUID* id) const
{
  if (id)
    *id = GUID{};
  return Velt::NothingToOffer;
}

VxDbObjectReactor* VxDbObject::asReactor()
{
  return nullptr;
}

// --- drawing

bool VxDbObject::isPersistent() const
{
  return !objectId().isNull();
}

VxDbObjectId VxDbObject::id() const
{
  return objectId();
}

UInt32 VxDbObject::subSetAttributes(VxGiDrawableTraits* traits)
{
  return m_imp ? m_imp->setAttributes(traits) : 0;
}

bool VxDbObject::subWorldDraw(VxGiWorldDraw* draw)
{
  return !m_imp || m_imp->worldDraw(draw);
}

void VxDbObject::subViewportDraw(VxGiViewportDraw* draw)
{
  if (m_imp)
    m_imp->viewportDraw(draw);
}
