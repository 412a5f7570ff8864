// giGlyphs.h
//
// Draws the glyphs that represent grips. Their size is given in pixels, so it does not depend on the zoom of the view.
// `dir1` and `dir2` span the plane of a glyph; an arrow points along `dir1`.
//
// A glyph is filled with the current colour of the traits, which shows whether its grip is idle, hovered over or hot.
// Its outline has the colour that is passed in; 0 means the same colour. A disabled glyph is only an outline.
#pragma once

#include "giDraw.h"

// A glyph as a whole, for recorders that need more than its lines.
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

// A geometry that also receives whole glyphs.
class VxGiGlyphGeometry : public VxGiWorldGeometry2
{
  VXGI_CLASS(VxGiGlyphGeometry)
public:
  virtual void glyph(const VxGiGlyph& glyph) = 0;   // called before the lines and faces of the glyph are drawn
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

// True if the direction or its opposite makes at most this angle (in radians) with the view direction.
bool withinViewAngleThreshold(const VxGeVector3d& direction, const VxGeVector3d& viewDir, double angle);

// If any of the three flags is set, the following lines are drawn without the edge effects of the visual style. Has no
// effect if the output has no graphics kernel that can override styles.
void disableVisualStyleEdgeModifiers(VxGiSubEntityTraits* traits, VxGiCommonDraw* draw, bool overhang, bool jitter,
                                     bool opacity);
}   // namespace Pellora
