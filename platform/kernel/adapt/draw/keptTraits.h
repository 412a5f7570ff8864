// Puts back, when it ends, what a drawing changes in the attributes of the picture.
#pragma once

#include "giDraw.h"

#include <new>
#include <optional>

namespace kel {

// Setting a style, even the one in force, would end an override that whoever has the body drawn has put on top.
inline void wearStyle(VxGiSubEntityTraits& traits, const VxDbObjectId& style)
{
  if (traits.visualStyle() != style)
    traits.setVisualStyle(style);
}

class KeptTraits
{
public:
  explicit KeptTraits(VxGiSubEntityTraits& traits)
    : m_traits(traits), m_detailed(vxrxCast<VxGiDrawableTraits>(&traits)), m_color(traits.trueColor()),
      m_material(traits.materialId()), m_visualStyle(traits.visualStyle()), m_drawFlags(traits.drawFlags()),
      m_marker(traits.selectionMarker()), m_forSelection(traits.isSelectionGeometry())
  {
    if (traits.mapper())
      m_mapper = *traits.mapper();
    if (m_detailed)
      m_pointSize = m_detailed->property(VxGiDrawableTraits::kPointSize);
  }
  KeptTraits(const KeptTraits&) = delete;
  KeptTraits& operator=(const KeptTraits&) = delete;
  ~KeptTraits()
  {
    try
    {
      putBack();
    }
    catch (const std::bad_alloc&)   // the picture has no room for them
    {}
  }

  const VxDbObjectId& material() const { return m_material; }
  const VxDbObjectId& visualStyle() const { return m_visualStyle; }
  const VxGiMapper* mapper() const { return m_mapper ? &*m_mapper : nullptr; }
  VxGiDrawableTraits* detailed() const { return m_detailed; }   // null when the picture has no such attributes

private:
  void putBack()
  {
    m_traits.setTrueColor(m_color);
    m_traits.setMaterial(m_material);
    m_traits.setMapper(mapper());
    wearStyle(m_traits, m_visualStyle);
    m_traits.setDrawFlags(m_drawFlags);
    m_traits.setSelectionMarker(m_marker);
    m_traits.setSelectionGeometry(m_forSelection);
    if (m_detailed)
      m_detailed->setProperty(VxGiDrawableTraits::kPointSize, m_pointSize);
  }

  VxGiSubEntityTraits& m_traits;
  VxGiDrawableTraits* m_detailed;
  VxCmEntityColor m_color;
  VxDbObjectId m_material, m_visualStyle;
  std::optional<VxGiMapper> m_mapper;
  UInt32 m_drawFlags;
  Int64 m_marker;
  int m_pointSize = 0;
  bool m_forSelection;
};

}   // namespace kel
