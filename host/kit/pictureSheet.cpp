/*
 * Renders drawings in software into an RGB image in memory, which can be written as a PNG file.
 * Each call of add collects the triangles and lines of the shown entities in one scene, scales it
 * to the given place and paints it in bands of rows, each with its own depth buffer, before the
 * samples are averaged to pixels. Triangles must come before lines, which are tested against the
 * depths that the triangles leave. The image outlasts the calls, so pictures can stand side by
 * side, and a later one replaces whatever its place held.
 */
#include "pictureSheet.h"

#include "dbDatabase.h"
#include "dbEntity.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "scene.h"

#include <png.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>

namespace {

constexpr Color kPaper{0.97, 0.97, 0.97}, kInk{0.13, 0.13, 0.13};
constexpr int kFine = 3;   // samples along each side of a pixel, against jagged edges

// Hidden layers hold what the user is never to see, such as surfaces in the state before they were trimmed.
bool isShown(const VxDbEntity& entity)
{
  // An entity whose layer cannot be opened counts as shown.
  const VxDbObjectPointer<VxDbLayerTableRecord> layer(entity.layerId());
  return !layer || !(layer->isOff() || layer->isFrozen() || layer->isHidden());
}

// Lines of an entity with faces are its edges and turn to ink. An entity of lines alone keeps its
// colours.
void append(Scene& scene, const Scene& entity)
{
  scene.triangles.insert(scene.triangles.end(), entity.triangles.begin(), entity.triangles.end());
  for (Line line : entity.lines)
  {
    if (!entity.triangles.empty())
      line.color = kInk;   // an edge
    scene.lines.push_back(line);
  }
}

Velt::ErrorStatus drawInto(Scene& scene, VxDbDatabase& drawing, const VxGiViewport& view)
{
  VxGiRecorder picture;
  picture.regenType(VxGi::kShaded).viewport(&view).database(&drawing);
  const VxDbObjectPointer<VxDbBlockTableRecord> space(drawing.modelSpaceId());
  VxDbBlockTableRecordIterator* entities = nullptr;
  if (!space)
    return space.status();
  if (const Velt::ErrorStatus status = space->newIterator(entities))
    return status;
  // The loop owns the iterator and deletes it at the end. The recorder is cleared for each entity,
  // because append must know whether this one entity has triangles.
  for (const std::unique_ptr<VxDbBlockTableRecordIterator> each(entities); !each->done(); each->step())
  {
    VxDbObjectId id;
    each->getEntityId(id);
    if (const VxDbObjectPointer<VxDbEntity> entity(id); entity && isShown(*entity))
    {
      picture.clear();
      picture.draw(entity.object());
      append(scene, sceneOf(picture, view));
    }
  }
  return Velt::Ok;
}

// Shades a colour. The light stands to the left above the viewer and lights both sides of a face.
Color lit(const Color& color, VxGeVector3d normal)
{
  // Blended normals are shorter than 1, so the length is restored first. Then the normal is turned
  // towards the viewer, which lights back faces, too.
  normal.normalize();
  if (normal.z < 0)
    normal = -normal;
  static const VxGeVector3d light = VxGeVector3d(-0.7, 1.2, 2).normal(), half = (light + VxGeVector3d::kZAxis).normal();
  // The shade lies between 0.35 and 0.95, and the gleam adds the same to all three parts, which
  // makes it white. White that faces the viewer gets about 0.84 + 0.04 = 0.88.
  const double shade = 0.35 + 0.6 * std::max(0.0, normal.dotProduct(light));
  const double gleam = 0.25 * std::pow(std::max(0.0, normal.dotProduct(half)), 40);
  const auto part = [&](double value) { return std::min(1.0, value * shade + gleam); };
  return {part(color.red), part(color.green), part(color.blue)};
}

// Some rows of an image, with a depth buffer: what is drawn shows only where nothing nearer to the viewer has been drawn.
class Canvas
{
public:
  // Rows count from the top of the whole place, `bottom` excluded, so a scene needs no shift for
  // each band. A greater depth is nearer, hence minus infinity for the empty paper.
  Canvas(int width, int top, int bottom)
    : m_width(width), m_top(top), m_bottom(bottom), m_dots(size_t(width) * size_t(bottom - top), kPaper),
      m_depths(m_dots.size(), -std::numeric_limits<double>::infinity())
  {}

  const Color& at(int x, int y) const { return m_dots[index(x, y)]; }

  void fill(const Triangle& one)
  {
    const auto& [a, b, c] = one.corners;
    // Twice the signed area. Dividing by it makes the weights of inner points positive for either
    // direction of the corners. A triangle seen edge-on has none and is left out.
    const double whole = turn(a, b, c);
    if (whole == 0)
      return;
    const auto [left, right] = std::minmax({a.x, b.x, c.x});
    const auto [top, bottom] = std::minmax({a.y, b.y, c.y});
    for (int y = std::max(m_top, int(top)); y <= std::min(m_bottom - 1, int(bottom)); ++y)
      for (int x = std::max(0, int(left)); x <= std::min(m_width - 1, int(right)); ++x)
      {
        const Spot spot{x + 0.5, y + 0.5, 0};
        // The weights of the corners, which add up to 1; a negative one means outside. For (0, 0),
        // (4, 0), (0, 4) and the sample at (1.5, 0.5) they are 8 / 16, 6 / 16 and 2 / 16.
        const double u = turn(b, c, spot) / whole, v = turn(c, a, spot) / whole, w = 1 - u - v;
        const double depth = u * a.depth + v * b.depth + w * c.depth;
        constexpr double kSame = 0.1;   // tolerance with which a later triangle covers an earlier one in the same plane
        if (u < 0 || v < 0 || w < 0 || depth < m_depths[index(x, y)] - kSame)
          continue;
        m_depths[index(x, y)] = depth;
        m_dots[index(x, y)] = lit(one.color, one.normals[0] * u + one.normals[1] * v + one.normals[2] * w);
      }
  }

  // Edges lie on their own faces, so only what is clearly in front of a line hides it.
  void draw(const Line& line)
  {
    constexpr double kClearly = 2.5 * kFine, kHalfWidth = 0.7 * kFine;
    const double rise = line.to.y - line.from.y, length = std::hypot(line.to.x - line.from.x, rise);
    // At least one step, so that a line seen end-on becomes a dot and not a division by zero.
    const int steps = std::max(1, int(std::ceil(length)));
    // Gives the step at which the line crosses row y, so that a band walks only its own part. For
    // a level line the tiny divisor drives the result to either end: a band around it gets all
    // steps, another band a single one, which isInside rejects.
    const auto stepAt = [&](int y) {
      return std::clamp((y - line.from.y) * steps / (std::abs(rise) < 1e-9 ? 1e-9 : rise), 0.0, double(steps));
    };
    const auto [first, last] = std::minmax({stepAt(m_top), stepAt(m_bottom)});
    for (int i = int(first); i <= int(std::ceil(last)); ++i)
    {
      const double t = double(i) / steps;
      const auto along = [&](double from, double to) { return from + (to - from) * t; };
      const Spot at{along(line.from.x, line.to.x), along(line.from.y, line.to.y),
                    along(line.from.depth, line.to.depth)};
      // The middle of the stroke decides for its whole width. Lines leave no depth, so a later
      // line covers an earlier one.
      if (!isInside(int(at.x), int(at.y)) || m_depths[index(int(at.x), int(at.y))] > at.depth + kClearly)
        continue;
      for (int y = int(at.y - kHalfWidth); y <= int(at.y + kHalfWidth); ++y)
        for (int x = int(at.x - kHalfWidth); x <= int(at.x + kHalfWidth); ++x)
          if (isInside(x, y) && std::hypot(x + 0.5 - at.x, y + 0.5 - at.y) <= kHalfWidth)
            m_dots[index(x, y)] = line.color;
    }
  }

private:
  static double turn(const Spot& a, const Spot& b, const Spot& c)
  {
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
  }
  bool isInside(int x, int y) const { return x >= 0 && x < m_width && y >= m_top && y < m_bottom; }
  size_t index(int x, int y) const { return size_t(y - m_top) * size_t(m_width) + size_t(x); }

  int m_width, m_top, m_bottom;
  // Must stay before m_depths, which takes its size from this member.
  std::vector<Color> m_dots;
  std::vector<double> m_depths;
};

// Scales the scene to the size of the canvas, in samples with y downwards, and leaves a margin around it.
void fit(Scene& scene, int width, int height)
{
  double left = INFINITY, right = -INFINITY, bottom = INFINITY, top = -INFINITY;
  const auto forEachSpot = [&](const auto& change) {
    for (Triangle& triangle : scene.triangles)
      std::for_each(triangle.corners.begin(), triangle.corners.end(), change);
    for (Line& line : scene.lines)
      change(line.from), change(line.to);
  };
  // The limits must be complete before any spot is moved, hence two passes.
  forEachSpot([&](const Spot& spot) {
    left = std::min(left, spot.x), right = std::max(right, spot.x);
    bottom = std::min(bottom, spot.y), top = std::max(top, spot.y);
  });
  const double margin = 12 * kFine;
  // The tighter direction decides. In a place of 600 by 500 pixels, a scene of 80 by 60 gets the
  // smaller of 1728 / 80 = 21.6 and 1428 / 60 = 23.8. The lower limit keeps flat scenes from
  // dividing by zero.
  const double scale =
    std::min((width - 2 * margin) / std::max(right - left, 1e-9), (height - 2 * margin) / std::max(top - bottom, 1e-9));
  // Depth is scaled like x and y, because the tolerances of Canvas are in samples.
  forEachSpot([&](Spot& spot) {
    spot = {width / 2.0 + (spot.x - (left + right) / 2) * scale, height / 2.0 - (spot.y - (bottom + top) / 2) * scale,
            spot.depth * scale};
  });
}

}   // namespace

// One value fills all three parts, which works only while the paper is a pure grey.
PictureSheet::PictureSheet(int width, int height)
  : m_width(width), m_height(height), m_colors(size_t(width) * size_t(height) * 3, std::uint8_t(kPaper.red * 255))
{}

Velt::ErrorStatus PictureSheet::add(VxDbDatabase& drawing, const VxGiViewport& view, const Place& place)
{
  // Drawing writes to the image without further tests, so the place must lie wholly within it.
  if (place.left < 0 || place.top < 0 || place.width <= 0 || place.height <= 0 || place.left + place.width > m_width ||
      place.top + place.height > m_height)
    return Velt::InvalidInput;
  Scene scene;
  if (const Velt::ErrorStatus status = drawInto(scene, drawing, view))
    return status;
  fit(scene, place.width * kFine, place.height * kFine);
  constexpr int kAtATime = 200000;   // pixels, because the samples of each need almost 300 bytes
  // A width of 600 gives 333 rows, so 500 rows take two bands. Very wide places still get one row
  // at a time.
  const int rows = std::max(kAtATime / place.width, 1);
  for (int top = 0; top < place.height; top += rows)
    drawRows(scene, place, top, std::min(top + rows, place.height));
  return Velt::Ok;
}

void PictureSheet::drawRows(const Scene& scene, const Place& place, int top, int bottom)
{
  // Lines whose middle lies in the next row of pixels reach into these rows.
  Canvas canvas(place.width * kFine, std::max(top - 1, 0) * kFine, std::min(bottom + 1, place.height) * kFine);
  for (const Triangle& triangle : scene.triangles)
    canvas.fill(triangle);
  for (const Line& line : scene.lines)
    canvas.draw(line);

  for (int y = top; y < bottom; ++y)
    for (int x = 0; x < place.width; ++x)
    {
      Color sum;
      for (int dot = 0; dot < kFine * kFine; ++dot)
      {
        // Walks the 3 by 3 samples of the pixel: dot 5 is column 2 of row 1.
        const Color& color = canvas.at(x * kFine + dot % kFine, y * kFine + dot / kFine);
        sum = {sum.red + color.red, sum.green + color.green, sum.blue + color.blue};
      }
      std::uint8_t* const pixel = &m_colors[(size_t(place.top + y) * size_t(m_width) + size_t(place.left + x)) * 3];
      const double parts[] = {sum.red, sum.green, sum.blue};
      for (int part = 0; part < 3; ++part)
        pixel[part] = std::uint8_t(std::lround(parts[part] * 255 / (kFine * kFine)));
    }
}

bool PictureSheet::save(const std::filesystem::path& file) const
{
  // libpng needs the structure zeroed before use. The row stride of 0 below means that rows follow
  // each other without gaps.
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(m_width);
  image.height = png_uint_32(m_height);
  image.format = PNG_FORMAT_RGB;
  return png_image_write_to_file(&image, file.c_str(), 0, m_colors.data(), 0, nullptr);
}
