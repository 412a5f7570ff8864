#include "sectionStyles.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbStyle.h"
#include "vxSystem.h"

namespace {

void setOpacity(VxDbVisualStyle& style, int opacity, int modifiers, UInt32 flag, int transparency)
{
  if (transparency < 0 || transparency > 100)
    return;
  style.setTrait(opacity, (100 - transparency) / 100.0);
  style.setTraitFlag(modifiers, flag, true);
}

}   // namespace

void getOrCreateSectionVisualStyle(VxDbObjectId& id, VxDbDatabase* database, const wchar_t* name, int faceTransparency,
                                   int edgeTransparency, bool create)
{
  id.setNull();
  VxDbObjectPointer<VxDbDictionary> styles(database ? database->visualStyleDictionaryId() : VxDbObjectId());
  if (!styles || !name)
    return;
  VxDbVisualStyle* style = nullptr;
  const bool isThere = !styles->getAt(name, style);
  if (isThere)
  {
    id = style->objectId();
    if (!create || style->upgradeOpen())
    {
      style->close();
      return;
    }
  }
  else if (!create || styles.upgrade())
    return;
  else
  {
    style = new VxDbVisualStyle;
    style->setType(VxDbVisualStyle::kSection);
  }
  constexpr UInt32 faceOpacityFlag = 1, edgeOpacityFlag = 128;
  setOpacity(*style, VxGiVisualStyle::kFaceOpacity, VxGiVisualStyle::kFaceModifiers, faceOpacityFlag, faceTransparency);
  setOpacity(*style, VxGiVisualStyle::kEdgeOpacity, VxGiVisualStyle::kEdgeModifiers, edgeOpacityFlag, edgeTransparency);
  if (!isThere)
    styles->setAt(name, style, id);
  vxdbCloseOrDelete(style);
}

bool vxdbIsVeltSectionDisabled()
{
  static const bool isDisabled = [] {
    constexpr wchar_t key[] = L"DisableVeltSection";
    const PAL::Settings::Container profile = PAL::Settings::currentProfile(L"");
    if (profile.contains(key))
      return profile.getUInt32(key, 0) != 0;
    bool isSet = false;
    PAL::Settings::visitProduct(L"", [&](const PAL::Settings::Container& product) {
      isSet = product.getUInt32(key, 0) != 0;
      return false;
    });
    return isSet;
  }();
  return isDisabled;
}
