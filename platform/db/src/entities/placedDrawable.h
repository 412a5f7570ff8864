// placedDrawable.h
//
// Something drawn where a matrix puts it, as a block's entities are where the block stands: a solid has no stretched copy,
// but its picture has. An entity is open while this is drawn, and stays as it is.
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
