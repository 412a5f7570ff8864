// placedDrawable.h
//
// Draws another object, transformed by a matrix, without changing it. Blocks are drawn this way where a reference shows
// them, because some entities, such as solids, have no copy that is stretched. The object must be open meanwhile.
#pragma once

#include "geMatrix.h"
#include "giDrawable.h"

class PlacedDrawable final : public VxGiDrawable
{
public:
  PlacedDrawable(VxGiDrawable& drawable, const VxGeMatrix3d& placement) : m_drawable(drawable), m_placement(placement)
  {}

protected:
  UInt32 subSetAttributes(VxGiDrawableTraits* traits) override;
  bool subWorldDraw(VxGiWorldDraw* draw) override;
  void subViewportDraw(VxGiViewportDraw* draw) override;

private:
  VxGiDrawable& m_drawable;
  VxGeMatrix3d m_placement;
};
