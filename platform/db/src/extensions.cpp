/*
 * Defines and registers the runtime classes of the extension bases. One list of names is expanded
 * twice, into the definitions of desc() and isA() and into the table for registration, so both use
 * the same holder.
 */
#include "dbExtensions.h"

namespace {

struct Base
{
  VxRxClass*     holder = nullptr;
  const wchar_t* name;
};

template<class T> Base& base();

}   // namespace

// One holder, class lookup and table row for each base.
#define VX_EXTENSION_BASES(X) \
  X(VxDbEntityCachePE) X(VxDbPropertyFilterCustomizationPE) X(VxDbSubentXformationPE) X(VxDb3dProfilePE) \
  X(VxDbRayIntersectPE) X(VxDbComputeVolumePE) X(VxDbSubEntityProvider) X(VxDbRevisionGuidPE) \
  X(VxDbEntityHyperlinkPE) X(VxDbPlaneCoordinateSystemPE) X(VxDbSubEntity)

// The static inside the function is made at its first use, whatever the order in which source
// files are initialized.
#define VX_DEFINE(Class) \
  namespace { template<> Base& base<Class>() { static Base one{nullptr, L## #Class}; return one; } } \
  VxRxClass* Class::desc() { return vxrxDesc(base<Class>().holder, base<Class>().name); } \
  VxRxClass* Class::isA() const { return desc(); }
VX_EXTENSION_BASES(VX_DEFINE)

void vxdbRegisterExtensionBases()
{
#define VX_ADDRESS(Class) &base<Class>(),
  for (Base* one : {VX_EXTENSION_BASES(VX_ADDRESS)})
    vxrxInit(one->holder, one->name, [one] { return newVxRxClass(one->name, L"VxRxObject", 0, nullptr, nullptr, nullptr); });
}
