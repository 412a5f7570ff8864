#include "surfaceNames.h"

#include "hostHelpers.h"
#include "memberOverrules.h"
#include "surfaces/dbLoftedSurface.h"

using Velt::ErrorStatus;

namespace {

struct Name
{
  const wchar_t* className;
  int text;
};

// By their types.
const Name lofted[] = {{L"VxDbLoftedSurface", 674}, {L"VxDbLoftBlendSurface", 788}, {L"VxDbLoftNetworkSurface", 803}};

const Name made[] = {{L"VxDbAssocOffsetSurfaceActionBody", 784},
                     {L"VxDbAssocPatchSurfaceActionBody", 786},
                     {L"VxDbAssocFilletSurfaceActionBody", 805},
                     {L"VxDbAssocExtendSurfaceActionBody", 811}};

const Name* nameOf(const VxDbLoftedSurface& surface)
{
  const int type = surface.loftSurfaceType();
  return type >= 0 && type < int(std::size(lofted)) ? &lofted[type] : nullptr;
}

const Name* nameByAction(const VxDbSurface& surface)
{
  const VxDbObjectId maker = surface.creationActionBodyId();
  for (const Name& name : made)
    if (isObjectOfClass(maker, name.className))
      return &name;
  return nullptr;
}

ErrorStatus className(const VxDbSurface& surface, VxString& text)
{
  if (const auto* const loft = vxrxCast<VxDbLoftedSurface>(&surface))
  {
    const Name* const name = nameOf(*loft);
    text = name ? name->className : L"";
    return Velt::Ok;
  }
  const Name* const name = nameByAction(surface);
  if (!name)
    return Velt::NotApplicable;
  text = VxString::format(L"Surface (%ls)", surface.creationActionBodyId().objectClass()->name());
  return Velt::Ok;
}

ErrorStatus localizedName(const VxDbSurface& surface, VxString& text)
{
  const auto* const loft = vxrxCast<VxDbLoftedSurface>(&surface);
  const Name* const name = loft ? nameOf(*loft) : nameByAction(surface);
  return name ? VxRxResourceLoader::loadString(&surface, name->text, 0, text) : Velt::NotApplicable;
}

}   // namespace

void overruleSurfaceNames(VxRxMemberCollectionBuilder& builder)
{
  overruleInherited(builder, L"ClassName", new AnsweredText<VxDbSurface, className>);
  overruleInherited(builder, L"LocalizedName", new AnsweredText<VxDbSurface, localizedName>);
}
