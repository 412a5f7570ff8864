/*
 * Projects recorded geometry onto the screen and writes it as SVG text. Faces become shaded
 * triangles, which are ordered by comparing depths where they overlap and painted from back to
 * front; lines are cut down to the pieces that no triangle hides and laid on top, followed by
 * dots. Coordinates stay in the scale of the projected view until the text is written, so
 * tolerances are multiples of unit, the size of one pixel. The overlap and cover tests need
 * counter-clockwise triangles, which addFace provides.
 */
#include "svgPicture.h"

#include "dbOpen.h"
#include "dbSymbolTables.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>

namespace {

struct Color
{
  double red = 0, green = 0, blue = 0;
};

// A point on the screen. Depth grows towards the viewer and runs evenly along every line and face.
struct Spot
{
  double x = 0, y = 0, depth = 0;
};

Spot operator+(const Spot& a, const Spot& b)
{
  return {a.x + b.x, a.y + b.y, a.depth + b.depth};
}
Spot operator*(const Spot& a, double f)
{
  return {a.x * f, a.y * f, a.depth * f};
}
Spot between(const Spot& a, const Spot& b, double t)
{
  return a * (1 - t) + b * t;
}
double turn(const Spot& a, const Spot& b, const Spot& c)   // above 0: counter-clockwise
{
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

// The x range in left and right lets pairs that cannot overlap be skipped. The place is kept in
// the triangle because paintingOrder sorts the vector and the original order would otherwise be
// lost.
struct Triangle
{
  std::array<Spot, 3> corners;   // counter-clockwise on the screen
  Color color;
  double left = 0, right = 0;
  size_t place = 0;   // in the order of drawing

  // Weighs each corner's depth by the area of the triangle that the point forms with the other two
  // corners. The division is sound because addFace drops triangles whose area is next to zero.
  double depthAt(double x, double y) const
  {
    const Spot at{x, y, 0};
    const double whole = turn(corners[0], corners[1], corners[2]);
    return (turn(corners[1], corners[2], at) * corners[0].depth + turn(corners[2], corners[0], at) * corners[1].depth +
            turn(corners[0], corners[1], at) * corners[2].depth) /
           whole;
  }
  bool covers(const Spot& at, double margin) const
  {
    return turn(corners[0], corners[1], at) > margin && turn(corners[1], corners[2], at) > margin &&
           turn(corners[2], corners[0], at) > margin;
  }
};

struct Line
{
  Spot from, to;
  Color color;
};

// Keeps a reference to the view, which must therefore outlive the screen.
class Screen
{
public:
  explicit Screen(const VxGiViewport& view) : m_view(view), m_transform(view.viewTransform()) {}

  Spot at(const VxGePoint3d& point) const
  {
    const VxGePoint3d seen = m_transform * point;
    if (!m_view.isPerspective())
      return {seen.x, seen.y, seen.z};
    // Points at or behind the eye are held a tiny distance in front of it, so the scale stays
    // positive and finite.
    const double toEye = std::max(m_view.eyeDistance() - seen.z, 1e-6 * m_view.eyeDistance());
    const double scale = m_view.eyeDistance() / toEye;
    // The reciprocal of the distance to the eye, unlike the distance itself, changes evenly across
    // the screen, so depths can be interpolated there. With the eye at 10, a point at z = 0 gets
    // depth 10 and one at z = 5 gets depth 20.
    return {seen.x * scale, seen.y * scale, scale * m_view.eyeDistance()};
  }

private:
  const VxGiViewport& m_view;
  VxGeMatrix3d m_transform;
};

// --- colours

// The hues of the numbered colours: ten to a hue, in pairs of falling brightness, the second of a pair paler.
Color ofIndex(int index)
{
  static constexpr Color named[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0},       {0, 1, 0},       {0, 1, 1},
                                    {0, 0, 1}, {1, 0, 1}, {0.8, 0.8, 0.8}, {0.5, 0.5, 0.5}, {0.75, 0.75, 0.75}};
  if (index < 10)
    return named[std::max(index, 0)];
  // The greys rise in equal steps from 0.2 at 250 to 1.0 at 255.
  if (index >= 250)
  {
    const double grey = 0.2 + (index - 250) * 0.16;
    return {grey, grey, grey};
  }
  static constexpr double brightness[] = {1, 0.8, 0.6, 0.5, 0.3};
  // For index 151 the brightness is 1, the paleness 0.5 and the hue 3.5, which gives red 0.5,
  // green 0.75 and blue 1.
  const double value = brightness[index % 10 / 2], pale = index % 2 ? 0.5 : 0, hue = (index / 10 - 1) * 0.25;   // of 6
  const auto part = [&](double shift) {
    const double full = std::clamp(std::abs(std::fmod(hue + shift, 6.0) - 3) - 1, 0.0, 1.0);
    return value * (pale + (1 - pale) * full);
  };
  return {part(0), part(4), part(2)};
}

// Colour 7 stands out from whatever is behind: a dark line, a light face.
Color colorOf(const VxGiTraitState& traits, bool ofFace)
{
  // A colour by layer is replaced by that of the layer. If the layer cannot be opened, or the
  // colour is neither a true colour nor an index, it counts as colour 7.
  VxCmEntityColor color = traits.color;
  if (color.isByLayer())
    if (const VxDbObjectPointer<VxDbLayerTableRecord> layer(traits.layer); layer)
      color = layer->color().entityColor();
  if (color.isByColor())
    return {color.red() / 255.0, color.green() / 255.0, color.blue() / 255.0};
  const int index = color.isByIndex() ? int(color.colorIndex()) : 7;
  return index == 7 && !ofFace ? Color{0.13, 0.13, 0.13} : ofIndex(index);
}

// --- what there is to be seen

struct Scene
{
  std::vector<Triangle> triangles;
  std::vector<Line> lines;
  std::vector<Line> dots;

  void addFace(const std::vector<VxGePoint3d>& corners, const Color& color, const Screen& screen,
               const VxGiViewport& view, bool outsideOnly)
  {
    // Splits the face into a fan around its first corner, which fits only convex faces: five
    // corners give three triangles.
    for (size_t i = 2; i < corners.size(); i++)
    {
      const VxGeVector3d normal = (corners[i - 1] - corners[0]).crossProduct(corners[i] - corners[0]);
      Triangle one{{screen.at(corners[0]), screen.at(corners[i - 1]), screen.at(corners[i])}, color};
      const double area = turn(one.corners[0], one.corners[1], one.corners[2]);
      // Leaves out triangles without area and those seen edge-on. For a closed shell, clockwise on
      // the screen means that the face is turned away from the viewer, so it is left out too.
      if (normal.isZeroLength() || std::abs(area) < 1e-12 || (outsideOnly && area < 0))
        continue;
      // The variable area keeps its old sign after the swap, and the shading below uses it to turn
      // the normal towards the viewer. Shades run from 0.35, facing away from the light, to 1.
      if (area < 0)
        std::swap(one.corners[1], one.corners[2]);
      // The light stands to the left above the viewer.
      const VxGeVector3d light = (view.viewDir() * 2 + view.yAxis() * 1.2 - view.xAxis() * 0.7).normal();
      const double shade = 0.35 + 0.65 * std::max(0.0, normal.normal().dotProduct(light) * (area < 0 ? -1 : 1));
      one.color = {color.red * shade, color.green * shade, color.blue * shade};
      const auto [left, right] = std::minmax({one.corners[0].x, one.corners[1].x, one.corners[2].x});
      one.left = left;
      one.right = right;
      one.place = triangles.size();
      triangles.push_back(one);
    }
  }
};

Scene sceneOf(const VxGiRecorder& picture, const VxGiViewport& view)
{
  Scene scene;
  const Screen screen(view);
  for (const VxGiRecord& record : picture.visible())
  {
    const Color color = colorOf(record.traits, record.kind == VxGiRecord::Shell);
    if (record.kind == VxGiRecord::Shell)
    {
      const bool outsideOnly = record.traits.drawFlags & VxGiSubEntityTraits::kDrawClosedShell;
      // The list holds a count followed by that many point indices: after 4, 0, 1, 2, 3 the next
      // count is at position 5. A negative count is stepped over by its size and yields no
      // corners.
      for (size_t at = 0; at < record.faceList.size(); at += size_t(std::abs(record.faceList[at])) + 1)
      {
        std::vector<VxGePoint3d> corners;
        for (int i = 1; i <= record.faceList[at]; i++)
          corners.push_back(record.points[size_t(record.faceList[at + size_t(i)])]);
        scene.addFace(corners, color, screen, view, outsideOnly);
      }
    }
    if (record.kind == VxGiRecord::Polyline)
      for (size_t i = 1; i < record.points.size(); i++)
        scene.lines.push_back({screen.at(record.points[i - 1]), screen.at(record.points[i]), color});
    if (record.kind == VxGiRecord::Points)
      for (const VxGePoint3d& point : record.points)
        scene.dots.push_back({screen.at(point), screen.at(point), color});
  }
  return scene;
}

// --- what lies in front of what

// Where two triangles overlap on the screen, a point well inside both; false when they only touch.
bool commonPoint(const Triangle& a, const Triangle& b, double smallest, Spot& common)
{
  // Clips triangle a against the three sides of b in turn. What is left is the convex polygon that
  // both share, or nothing.
  std::vector<Spot> rest(a.corners.begin(), a.corners.end());
  for (int side = 0; side < 3 && !rest.empty(); side++)
  {
    const Spot &p = b.corners[size_t(side)], &q = b.corners[size_t((side + 1) % 3)];
    std::vector<Spot> kept;
    for (size_t i = 0; i < rest.size(); i++)
    {
      const Spot &from = rest[i], &to = rest[(i + 1) % rest.size()];
      const double before = turn(p, q, from), after = turn(p, q, to);
      if (before >= 0)
        kept.push_back(from);
      // The side's line is crossed where the signed distance reaches zero: with 3 before and -1
      // after, at 3 / 4 of the way.
      if ((before > 0 && after < 0) || (before < 0 && after > 0))
        kept.push_back(between(from, to, before / (before - after)));
    }
    rest = std::move(kept);
  }
  // This is twice the polygon's area, as turn gives twice that of a triangle. Fewer than three
  // corners leave it at 0, which is below the limit.
  double area = 0;
  for (size_t i = 2; i < rest.size(); i++)
    area += turn(rest[0], rest[i - 1], rest[i]);
  if (area < smallest)
    return false;
  // The mean of the corners of a convex polygon lies inside it, away from the borders where depths
  // of adjoining faces agree.
  common = {};
  for (const Spot& spot : rest)
    common = common + spot * (1.0 / double(rest.size()));
  return true;
}

// From back to front, so that each triangle may be painted over those before it.
std::vector<const Triangle*> paintingOrder(std::vector<Triangle>& triangles, double unit)
{
  // Sorted by left edge, the inner loop below can stop at the first triangle that begins beyond
  // the right edge of triangle i.
  std::sort(triangles.begin(), triangles.end(), [](const Triangle& a, const Triangle& b) { return a.left < b.left; });
  const size_t count = triangles.size();
  // For each triangle, the indices of those that must be painted before it. Only overlapping pairs
  // are entered.
  std::vector<std::vector<size_t>> behind(count);
  for (size_t i = 0; i < count; i++)
    for (size_t j = i + 1; j < count && triangles[j].left < triangles[i].right; j++)
      if (Spot at; commonPoint(triangles[i], triangles[j], 1e-4 * unit * unit, at))
      {
        const double difference = triangles[i].depthAt(at.x, at.y) - triangles[j].depthAt(at.x, at.y);
        // What lies in a face was drawn after it.
        if (std::abs(difference) < 1e-3 * unit ? triangles[i].place > triangles[j].place : difference > 0)
          behind[i].push_back(j);
        else
          behind[j].push_back(i);
      }

  // A depth-first walk with its own stack: a triangle is added once all that are behind it have
  // been dealt with. Marking it as seen when it is pushed means that it is painted exactly once
  // and that the walk ends even where triangles overlap in a ring.
  std::vector<const Triangle*> order;
  std::vector<char> seen(count);
  std::vector<std::pair<size_t, size_t>> path;   // a triangle, and how many of those behind it are done
  for (size_t start = 0; start < count; start++)
  {
    if (!seen[start]++)
      path.push_back({start, 0});
    while (!path.empty())
    {
      // These refer to the top of the path and are invalid after a push, so done is advanced
      // before one happens.
      auto& [triangle, done] = path.back();
      if (done == behind[triangle].size())
      {
        order.push_back(&triangles[triangle]);
        path.pop_back();
      }
      else if (const size_t next = behind[triangle][done++]; !seen[next]++)
        path.push_back({next, 0});
    }
  }
  return order;
}

// The pieces of a line that no triangle covers.
std::vector<Line> visiblePieces(const Line& line, const std::vector<Triangle>& triangles, double unit)
{
  // The line is tested in steps of about two pixels, at least 1 and at most 400, so one of 100
  // pixels gets 50. Each step is shown or hidden as a whole by its middle, and adjoining visible
  // steps are joined into one piece.
  const double length = std::hypot(line.to.x - line.from.x, line.to.y - line.from.y);
  const int steps = std::clamp(int(length / (2 * unit)), 1, 400);
  const auto [left, right] = std::minmax(line.from.x, line.to.x);
  std::vector<const Triangle*> near;
  for (const Triangle& triangle : triangles)
    if (triangle.left < right && triangle.right > left)
      near.push_back(&triangle);

  std::vector<Line> pieces;
  bool open = false;
  for (int i = 0; i < steps; i++)
  {
    const Spot middle = between(line.from, line.to, (i + 0.5) / steps);
    // An edge lies on its own faces: only what is clearly in front covers it.
    const bool hidden = std::any_of(near.begin(), near.end(), [&](const Triangle* triangle) {
      return triangle->covers(middle, 0) && triangle->depthAt(middle.x, middle.y) > middle.depth + 1.5 * unit;
    });
    const Spot to = between(line.from, line.to, double(i + 1) / steps);
    if (!hidden && open)
      pieces.back().to = to;
    else if (!hidden)
      pieces.push_back({between(line.from, line.to, double(i) / steps), to, line.color});
    open = !hidden;
  }
  return pieces;
}

template<class... Args>
void print(std::string& text, const char* format, Args... args)
{
  char buffer[400];
  text.append(buffer, size_t(std::snprintf(buffer, sizeof buffer, format, args...)));
}

// Packs the colour for the %06x format; parts outside 0 to 1 are clamped first, so none spills
// into its neighbour.
unsigned rgb(const Color& color)
{
  const auto part = [](double value) { return unsigned(std::lround(std::clamp(value, 0.0, 1.0) * 255)); };
  return part(color.red) << 16 | part(color.green) << 8 | part(color.blue);
}

}   // namespace

std::string svgPicture(const VxGiRecorder& picture, const VxGiViewport& view, int size)
{
  Scene scene = sceneOf(picture, view);
  double left = INFINITY, right = -INFINITY, bottom = INFINITY, top = -INFINITY;
  const auto include = [&](const Spot& spot) {
    left = std::min(left, spot.x), right = std::max(right, spot.x);
    bottom = std::min(bottom, spot.y), top = std::max(top, spot.y);
  };
  for (const Triangle& triangle : scene.triangles)
    std::for_each(triangle.corners.begin(), triangle.corners.end(), include);
  for (const std::vector<Line>* lines : {&scene.lines, &scene.dots})
    for (const Line& line : *lines)
      include(line.from), include(line.to);
  // The limits are still crossed only if nothing was included. They become 0, and the picture is
  // an empty sheet of twice the margin.
  if (left > right)
    left = right = bottom = top = 0;

  constexpr double margin = 20;
  // The larger extent decides the scale. For a size of 900, a scene of 430 by 215 is fitted into
  // 860 pixels, so unit is 0.5 and the picture 900 by 470. The lower bound prevents a division by
  // zero when there is no extent.
  const double unit =
    std::max({(right - left) / (size - 2 * margin), (top - bottom) / (size - 2 * margin), 1e-9});   // of a pixel
  const double width = (right - left) / unit + 2 * margin, height = (top - bottom) / unit + 2 * margin;
  const auto x = [&](const Spot& spot) { return (spot.x - left) / unit + margin; };
  // In SVG y grows downwards, so it is measured from the top.
  const auto y = [&](const Spot& spot) { return (top - spot.y) / unit + margin; };

  std::string svg;
  print(svg, "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"%.0f\" height=\"%.0f\">\n", width, height);
  print(
    svg,
    "<rect width=\"100%%\" height=\"100%%\" fill=\"#f7f7f4\"/>\n<g stroke-width=\"1\" stroke-linejoin=\"round\">\n");
  for (const Triangle* one : paintingOrder(scene.triangles, unit))
  {
    // The outline has the colour of the filling and so covers the hairline gaps that can show
    // between neighbouring triangles.
    const auto& [a, b, c] = one->corners;
    print(svg, "<path d=\"M%.2f %.2fL%.2f %.2fL%.2f %.2fZ\" fill=\"#%06x\" stroke=\"#%06x\"/>\n", x(a), y(a), x(b),
          y(b), x(c), y(c), rgb(one->color), rgb(one->color));
  }
  print(svg, "</g>\n<g stroke-width=\"1.4\" stroke-linecap=\"round\">\n");
  // Lines are painted after all faces, so hidden parts must be removed beforehand. Next to faces
  // they are all dark; without faces they keep their own colours.
  for (const Line& line : scene.lines)
    for (const Line& piece : visiblePieces(line, scene.triangles, unit))
      print(svg, "<path d=\"M%.2f %.2fL%.2f %.2f\" stroke=\"#%06x\"/>\n", x(piece.from), y(piece.from), x(piece.to),
            y(piece.to), scene.triangles.empty() ? rgb(piece.color) : 0x222222u);
  for (const Line& dot : scene.dots)
    print(svg, "<circle cx=\"%.2f\" cy=\"%.2f\" r=\"2.5\" fill=\"#%06x\"/>\n", x(dot.from), y(dot.from),
          rgb(dot.color));
  return svg + "</g>\n</svg>\n";
}
