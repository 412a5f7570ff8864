// placedDrawable.h
//
// Draws something through a matrix, as the entities of a block are drawn where the block is shown. So a solid, of which there is no
// stretched copy, can still be drawn stretched. The entity is open meanwhile, and is not changed.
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
