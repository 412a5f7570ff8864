/*
 * Decides whether a class can be cut by testing whether it derives from one of five classes looked
 * up at construction, skipping those that are null.
 */
#include "sectionableKinds.h"

#include "bodyKinds.h"
#include "dbBlockReference.h"

SectionableKinds::SectionableKinds()
  : m_kinds{classOf(BodyKind::Solid), classOf(BodyKind::Surface), classOf(BodyKind::Body), classOf(BodyKind::Region),
            vxrxFindVxRxClass(L"VxDbSubDMesh")}
{}

bool SectionableKinds::has(const VxRxClass* kind) const
{
  if (!kind || kind == VxDbBlockReference::desc())
    return kind;
  for (const VxRxClass* const known : m_kinds)
    if (known && kind->isDerivedFrom(known))
      return true;
  return false;
}
