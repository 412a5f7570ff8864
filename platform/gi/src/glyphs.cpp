/*
 * Draws grips as flat shapes whose size is given in pixels. Each grip function chooses corners in
 * units of half the size and hands them, with two directions that span the plane, to drawGlyph.
 * That function scales them to the view, fills them if asked to, and then draws the closed
 * outlines. Two helpers that draw nothing test a viewing angle and switch off edge modifiers.
 */
#include "giGlyphs.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <vector>

namespace {
constexpr double kPi = 3.14159265358979323846;

// A corner in the plane of the glyph, in units of half its size.
struct Corner
{
  double along1 = 0.0, along2 = 0.0;
};
using Outline = std::vector<Corner>;

Outline circle()
{
  // The first corner is not repeated at the end, because drawGlyph closes every outline itself.
  constexpr int kSides = 16;
  Outline corners;
  for (int i = 0; i < kSides; ++i)
    corners.push_back({std::cos(2 * kPi * i / kSides), std::sin(2 * kPi * i / kSides)});
  return corners;
}

Outline rectangle(double width, double height)
{
  return {{-width, -height}, {width, -height}, {width, height}, {-width, height}};
}

// Restores the colour that drawing a glyph changes.
class KeptColor
{
public:
  // Reads the colour on construction and writes it back on destruction, so the traits must outlive
  // this object.
  explicit KeptColor(VxGiSubEntityTraits& traits) : m_traits(traits), m_color(traits.trueColor()) {}
  ~KeptColor() { m_traits.setTrueColor(m_color); }
  KeptColor(const KeptColor&) = delete;
  KeptColor& operator=(const KeptColor&) = delete;

private:
  VxGiSubEntityTraits& m_traits;
  VxCmEntityColor m_color;
};

void drawGlyph(VxGiViewportDraw* draw, VxGiGlyph glyph, const std::vector<Outline>& outlines)
{
  if (!draw)
    return;
  // The glyph is a copy, so normalizing does not touch the caller's data. A zero direction stays
  // zero, and the shape collapses along it.
  if (!glyph.dir1.isZeroLength())
    glyph.dir1.normalize();
  if (!glyph.dir2.isZeroLength())
    glyph.dir2.normalize();
  // A geometry that understands glyphs is told about this one first, with unit directions; the
  // shapes are still drawn afterwards.
  if (VxGiGlyphGeometry* attentive = vxrxCast<VxGiGlyphGeometry>(&draw->geometry()))
    attentive->glyph(glyph);

  // The scale is taken at the glyph's own point, which keeps its size on the screen constant with
  // perspective too. Size 10 at 0.5 units per pixel gives a half size of 2.5 units.
  const double half = glyph.size / 2 * draw->viewport().unitsPerPixel(&glyph.point);
  std::vector<std::vector<VxGePoint3d>> shapes;
  for (const Outline& outline : outlines)
  {
    std::vector<VxGePoint3d>& shape = shapes.emplace_back();
    for (const Corner& corner : outline)
      shape.push_back(glyph.point + (glyph.dir1 * corner.along1 + glyph.dir2 * corner.along2) * half);
  }

  if (glyph.filled && !glyph.disabled)
    for (const std::vector<VxGePoint3d>& shape : shapes)
    {
      // The face list starts with the number of corners, followed by their indices: 4, 0, 1, 2, 3
      // for a rectangle.
      std::vector<int> face(shape.size() + 1);
      std::iota(face.begin() + 1, face.end(), 0);
      face[0] = int(shape.size());
      draw->geometry().shell(int(shape.size()), shape.data(), int(face.size()), face.data());
    }

  // From here on the colour may change. The fill above is drawn in the colour that the caller has
  // set; glyph.color applies to the outline only, and 0 leaves the colour as it is.
  const KeptColor kept(draw->subEntityTraits());
  if (glyph.color)
    draw->subEntityTraits().setColor(UInt16(glyph.color));
  for (std::vector<VxGePoint3d>& shape : shapes)
  {
    // The outline is closed only now, because the shell above takes each corner once.
    const VxGePoint3d start = shape.front();
    shape.push_back(start);
    draw->geometry().polyline(int(shape.size()), shape.data());
  }
}

// The tip points along dir1, and the shape is symmetrical about that axis.
const Outline kArrow = {{1.0, 0.0}, {0.0, 0.8}, {0.0, 0.3}, {-1.0, 0.3}, {-1.0, -0.3}, {0.0, -0.3}, {0.0, -0.8}};
const Outline kTriangle = {{1.0, 0.0}, {-1.0, 1.0}, {-1.0, -1.0}};
}   // namespace

namespace Pellora {
void drawCircleGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                    const VxGeVector3d& normal, int color, bool disabled)
{
  // Any direction perpendicular to the normal will do, since a turn within the plane hardly shows
  // on a circle.
  const VxGeVector3d dir1 = normal.perpVector();
  drawCircleGrip(draw, drawType, point, size, dir1, normal.crossProduct(dir1), color, disabled);
}

void drawCircleGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                    const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color, bool disabled)
{
  drawGlyph(draw, {L"circle", drawType, point, size, dir1, dir2, color, true, disabled}, {circle()});
}

void drawRectangleGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                       const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color, bool disabled, double widthFactor,
                       double heightFactor)
{
  drawGlyph(draw, {L"rectangle", drawType, point, size, dir1, dir2, color, true, disabled},
            {rectangle(widthFactor, heightFactor)});
}

void drawArrowGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                   const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color, bool filled, bool disabled)
{
  drawGlyph(draw, {L"arrow", drawType, point, size, dir1, dir2, color, filled, disabled}, {kArrow});
}

void drawArrow3Grip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                    const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color)
{
  // One head forward and one to each side.
  const Outline heads[] = {{{1.0, 0.0}, {0.3, 0.35}, {0.3, -0.35}},
                           {{0.0, 1.0}, {-0.35, 0.3}, {0.35, 0.3}},
                           {{0.0, -1.0}, {0.35, -0.3}, {-0.35, -0.3}}};
  drawGlyph(draw, {L"arrow3", drawType, point, size, dir1, dir2, color, true, false},
            {std::begin(heads), std::end(heads)});
}

void drawTriangleGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size,
                      const VxGeVector3d& dir1, const VxGeVector3d& dir2, int color)
{
  drawGlyph(draw, {L"triangle", drawType, point, size, dir1, dir2, color, true, false}, {kTriangle});
}

// Always faces the viewer, and points down.
void drawMenuGrip(VxGiViewportDraw* draw, int drawType, const VxGePoint3d& point, double size, int color)
{
  // The viewport is read before drawGlyph can test for null, so the test is needed here as well.
  if (draw)
    drawGlyph(draw,
              {L"menu", drawType, point, size, -draw->viewport().yAxis(), draw->viewport().xAxis(), color, true, false},
              {kTriangle});
}

bool withinViewAngleThreshold(const VxGeVector3d& direction, const VxGeVector3d& viewDir, double angle)
{
  // A direction and its opposite count as the same: 170 degrees from the view direction is treated
  // as 10.
  const double between = direction.angleTo(viewDir);
  return std::min(between, kPi - between) <= angle;
}

void disableVisualStyleEdgeModifiers(VxGiSubEntityTraits* traits, VxGiCommonDraw* draw, bool overhang, bool jitter,
                                     bool opacity)
{
  VxGiContext* const context = draw ? draw->context() : nullptr;
  auto* const kernel = context ? vxrxCast<VxGsIntGraphicsKernel>(context->graphicsKernel()) : nullptr;
  if (!kernel || !(overhang || jitter || opacity))
    return;
  VxGiVisualStyle plain;
  // The trait is set to 0 as a whole, whichever of the three flags was passed. The default
  // operation of 1 makes this value apply instead of the surrounding style's.
  plain.setTrait(VxGiVisualStyle::kEdgeModifiers, 0);
  kernel->setVisualStyle(traits, plain);
}
}   // namespace Pellora
