/*
 * Looks up and creates the visual styles of a section in the dictionary of a drawing, and reads
 * the switch that disables sections. Setting a style first searches by name, then changes the one
 * found or adds a new one, with the same opacity code for both. The switch is independent of any
 * drawing.
 */
#include "sectionStyles.h"

#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbStyle.h"
#include "vxSystem.h"

namespace {

void setOpacity(VxDbVisualStyle& style, int opacity, int modifiers, UInt32 flag, int transparency)
{
  // Values outside 0 to 100, such as kUnchangedTransparency, leave both trait and flag untouched.
  // A transparency of 30 is stored as opacity 0.7.
  if (transparency < 0 || transparency > 100)
    return;
  style.setTrait(opacity, (100 - transparency) / 100.0);
  style.setTraitFlag(modifiers, flag, true);
}

}   // namespace

VxDbObjectId findSectionVisualStyle(const VxDbDatabase* drawing, const wchar_t* name)
{
  VxDbObjectId id;
  if (const VxDbObjectPointer<VxDbDictionary> styles(drawing ? drawing->visualStyleDictionaryId() : VxDbObjectId());
      styles)
    styles->getAt(name, id);
  return id;
}

VxDbObjectId setSectionVisualStyle(VxDbDatabase* drawing, const wchar_t* name, int faceTransparency,
                                   int edgeTransparency)
{
  constexpr UInt32 kFaceOpacityFlag = 1, kEdgeOpacityFlag = 128;
  const auto setOpacities = [=](VxDbVisualStyle& style) {
    setOpacity(style, VxGiVisualStyle::kFaceOpacity, VxGiVisualStyle::kFaceModifiers, kFaceOpacityFlag,
               faceTransparency);
    setOpacity(style, VxGiVisualStyle::kEdgeOpacity, VxGiVisualStyle::kEdgeModifiers, kEdgeOpacityFlag,
               edgeTransparency);
  };
  VxDbObjectId id = findSectionVisualStyle(drawing, name);
  if (!id.isNull())
  {
    if (const VxDbObjectPointer<VxDbVisualStyle> style(id, VxDb::kForWrite); style)
      setOpacities(*style.object());
    // The id is returned even if the style could not be opened for writing and keeps its old
    // opacities.
    return id;
  }
  const VxDbObjectPointer<VxDbDictionary> styles(drawing ? drawing->visualStyleDictionaryId() : VxDbObjectId(),
                                                 VxDb::kForWrite);
  if (!styles)
    return id;
  auto* style = new VxDbVisualStyle;
  style->setType(VxDbVisualStyle::kSection);
  setOpacities(*style);
  styles->setAt(name, style, id);
  vxdbCloseOrDelete(style);
  return id;
}

bool vxdbIsVeltSectionDisabled()
{
  static const bool isDisabled = [] {
    constexpr wchar_t kKey[] = L"DisableVeltSection";
    const PAL::Settings::Container profile = PAL::Settings::currentProfile(L"");
    // An entry in the profile decides alone, even if it is 0; the product is asked only when the
    // profile has none.
    if (profile.contains(kKey))
      return profile.getUInt32(kKey, 0) != 0;
    bool isSet = false;
    PAL::Settings::visitProduct(L"", [&](const PAL::Settings::Container& product) {
      isSet = product.getUInt32(kKey, 0) != 0;
      return false;
    });
    return isSet;
  }();
  return isDisabled;
}
