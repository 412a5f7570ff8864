// giGlyphs.h
//
// The small marks by which grips show themselves. Each keeps its size on the screen: it is given in pixels and drawn
// in the units of the view. The directions lie in the plane of the mark; the first is where an arrow points.
//
// A mark is filled with the colour of the attributes, which tells whether its grip is idle, hovered over or hot, and
// has an outline in the colour that is given; 0 means the same colour. A disabled mark is an outline alone.
#pragma once

#include "giDraw.h"

// A mark as a whole, for pictures that want to know more than its lines.
struct VxGiGlyph
{
  VxString name;   // "circle", "rectangle", "arrow", "arrow3", "menu", "triangle"
  int drawType = 0;
  VxGePoint3d point;
  double size = 0.0;   // in pixels
  VxGeVector3d dir1, dir2;
  int color = 0;
  bool filled = true;
  bool disabled = false;
};

// Geometry of such a picture.
class VxGiGlyphGeometry : public VxGiWorldGeometry2
{
  VXGI_CLASS(VxGiGlyphGeometry)
public:
  virtual void glyph(const VxGiGlyph& glyph) = 0;   // its lines and faces follow as usual
};

namespace Pellora {
enum DrawType { kNormal = 0, kHover = 1, kHot = 2, kDragImage = 3 };

void drawCircleGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                    const VxGeVector3d& normal, int color, bool disabled);
void drawCircleGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                    const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color, bool disabled);
void drawRectangleGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                       const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color, bool disabled,
                       double widthFactor = 1.0, double heightFactor = 1.0);
void drawArrowGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                   const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color, bool filled, bool disabled);
void drawArrow3Grip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                    const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color);
void drawTriangleGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                      const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color);
void drawMenuGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size, int color);

// Whether a line along the direction, either way, makes no more than the angle (in radians) with the line of sight.
bool withinViewAngleThreshold(const VxGeVector3d& direction, const VxGeVector3d& viewDir, double angle);

// If any of the three flags is set, the following lines are drawn without the edge effects of the visual style. Has no
// effect if the output has no graphics kernel that can override styles.
void disableVisualStyleEdgeModifiers(VxGiSubEntityTraits* traits, VxGiCommonDraw* draw, bool overhang, bool jitter,
                                     bool opacity);
}   // namespace Pellora
