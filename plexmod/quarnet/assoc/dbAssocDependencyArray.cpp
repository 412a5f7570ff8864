/*
 * Keeps the list of dependency ids in step with the dependencies that the action body owns. Adding
 * makes the dependency through the body, attaches it if there is an object, and lists its id only
 * when this has worked; removing takes the id out and erases the dependency. Reading and writing a
 * drawing share one field list.
 */
#include "dbAssocDependencyArray.h"

#include "dbOpen.h"

using Velt::ErrorStatus;

VxDbObjectId VxDbAssocDependencyArray::getObject(int index) const
{
  // An invalid index becomes a null id, which does not open, so it ends in the same null result as
  // a lost dependency.
  const VxDbObjectPointer<VxDbAssocDependency> dependency(index >= 0 && index < count() ? m_ids[index]
                                                                                        : VxDbObjectId());
  return dependency ? dependency->dependentOnObject() : VxDbObjectId();
}

ErrorStatus VxDbAssocDependencyArray::addObject(VxDbAssocActionBody* body, const VxDbObjectId& object, bool reads,
                                                bool writes, int order, int& index)
{
  index = -1;
  if (!body)
    return Velt::NoObject;
  body->assertWriteEnabled();
  VxDbObjectId id;
  if (const ErrorStatus status = body->addDependency(nullptr, nullptr, reads, writes, order, id))
    return status;
  if (!object.isNull())
  {
    const VxDbObjectPointer<VxDbAssocDependency> dependency(id, VxDb::kForWrite);
    if (const ErrorStatus status =
          dependency ? dependency->attachToObject(VxDbCompoundObjectId(object)) : dependency.status())
    {
      // Without this, the body would keep a dependency that is attached to nothing and not in the
      // list.
      if (dependency)
        dependency->erase();
      return status;
    }
  }
  index = count();
  m_ids.append(id);
  return Velt::Ok;
}

ErrorStatus VxDbAssocDependencyArray::removeAt(VxDbAssocActionBody* body, int index)
{
  if (!body)
    return Velt::NoObject;
  if (index < 0 || index >= count())
    return Velt::OutOfRange;
  body->assertWriteEnabled();
  const VxDbObjectPointer<VxDbAssocDependency> dependency(m_ids[index], VxDb::kForWrite);
  // The id leaves the list even if the dependency does not open. Later entries move down by one,
  // so index 2 becomes 1 after removeAt(body, 1).
  m_ids.removeAt(index);
  return dependency ? dependency->erase() : dependency.status();
}

ErrorStatus VxDbAssocDependencyArray::dwgOutFields(VxDbDwgFiler* filer) const
{
  const auto fields = VxDbFields::writer(filer);
  if (!fields->status())
    const_cast<VxDbAssocDependencyArray*>(this)->listFields(*fields);
  return fields->status();
}

ErrorStatus VxDbAssocDependencyArray::dwgInFields(VxDbAssocActionBody* body, VxDbDwgFiler* filer)
{
  if (!body)
    return Velt::NoObject;
  const auto fields = VxDbFields::reader(filer);
  if (!fields->status())
    listFields(*fields);
  return fields->status();
}

ErrorStatus VxDbAssocDependencyArray::dxfOutFields(VxDbDxfFiler* filer) const
{
  return filer->filerStatus();
}

ErrorStatus VxDbAssocDependencyArray::dxfInFields(VxDbAssocActionBody*, VxDbDxfFiler* filer)
{
  return filer->filerStatus();
}
