// Restores, at the end of a drawing, the attributes of the graphics output that the drawing changes.
#pragma once

#include "giDraw.h"

#include <new>
#include <optional>

namespace kel {

// Sets a visual style unless it is already the current one: setting it again would end an override that the caller of
// the drawing has set.
inline void setStyleIfNew(VxGiSubEntityTraits& traits, const VxDbObjectId& style)
{
  if (traits.visualStyle() != style)
    traits.setVisualStyle(style);
}

class SavedTraits
{
public:
  explicit SavedTraits(VxGiSubEntityTraits& traits)
    : m_traits(traits), m_drawableTraits(vxrxCast<VxGiDrawableTraits>(&traits)), m_color(traits.trueColor()),
      m_material(traits.materialId()), m_visualStyle(traits.visualStyle()), m_drawFlags(traits.drawFlags()),
      m_marker(traits.selectionMarker()), m_forSelection(traits.isSelectionGeometry())
  {
    if (traits.mapper())
      m_mapper = *traits.mapper();
    if (m_drawableTraits)
      m_pointSize = m_drawableTraits->property(VxGiDrawableTraits::kPointSize);
  }
  SavedTraits(const SavedTraits&) = delete;
  SavedTraits& operator=(const SavedTraits&) = delete;
  ~SavedTraits()
  {
    try
    {
      restore();
    }
    catch (const std::bad_alloc&)   // no memory left to restore them
    {}
  }

  const VxDbObjectId& material() const { return m_material; }
  const VxDbObjectId& visualStyle() const { return m_visualStyle; }
  const VxGiMapper* mapper() const { return m_mapper ? &*m_mapper : nullptr; }
  VxGiDrawableTraits* drawableTraits() const { return m_drawableTraits; }   // null if the output has no such attributes

private:
  void restore()
  {
    m_traits.setTrueColor(m_color);
    m_traits.setMaterial(m_material);
    m_traits.setMapper(mapper());
    setStyleIfNew(m_traits, m_visualStyle);
    m_traits.setDrawFlags(m_drawFlags);
    m_traits.setSelectionMarker(m_marker);
    m_traits.setSelectionGeometry(m_forSelection);
    if (m_drawableTraits)
      m_drawableTraits->setProperty(VxGiDrawableTraits::kPointSize, m_pointSize);
  }

  VxGiSubEntityTraits& m_traits;
  VxGiDrawableTraits* m_drawableTraits;
  VxCmEntityColor m_color;
  VxDbObjectId m_material, m_visualStyle;
  std::optional<VxGiMapper> m_mapper;
  UInt32 m_drawFlags;
  Int64 m_marker;
  int m_pointSize = 0;
  bool m_forSelection;
};

}   // namespace kel
