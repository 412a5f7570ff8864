/*
 * Turns the recorded shells, polylines and points of a picture into triangles and lines in screen
 * coordinates, each with its final colour. sceneOf walks the records, gets a colour for each from
 * colorOf, and hands shells to addShell, which decodes their face lists and leaves faces with
 * holes or many corners to cutUp. All positions of a picture pass through one Screen, so the
 * depths of its triangles and lines can be compared.
 */
#include "scene.h"

#include "dbOpen.h"
#include "dbSymbolTables.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace {

class Screen
{
public:
  explicit Screen(const VxGiViewport& view) : m_view(view), m_transform(view.viewTransform()) {}

  Spot at(const VxGePoint3d& point) const
  {
    const VxGePoint3d seen = m_transform * point;
    if (!m_view.isPerspective())
      return {seen.x, seen.y, seen.z};
    // A point at or behind the eye would divide by zero or be mirrored, so the distance is kept at
    // a millionth of the eye distance or more.
    const double toEye = std::max(m_view.eyeDistance() - seen.z, 1e-6 * m_view.eyeDistance());
    const double scale = m_view.eyeDistance() / toEye;
    // Depth is proportional to 1 / toEye, which stays linear across a projected face while z does
    // not. With the eye at 10, a point at z = 5 gets scale 2 and depth 20, and one at z = 0 gets
    // scale 1 and depth 10.
    return {seen.x * scale, seen.y * scale, scale * m_view.eyeDistance()};
  }
  // Directions are turned but not put into perspective, and their length is not normalised.
  VxGeVector3d along(const VxGeVector3d& direction) const { return m_transform * direction; }

private:
  // Only a reference, so the viewport must outlive the Screen.
  const VxGiViewport& m_view;
  VxGeMatrix3d m_transform;
};

// Returns the colour that has this index in the host's palette. From 10 on, ten colours share a hue: five pairs of decreasing
// brightness, in which the second colour is paler.
Color ofIndex(int index)
{
  static constexpr Color kNamed[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0},       {0, 1, 0},       {0, 1, 1},
                                     {0, 0, 1}, {1, 0, 1}, {0.8, 0.8, 0.8}, {0.5, 0.5, 0.5}, {0.75, 0.75, 0.75}};
  // Negative indices become black.
  if (index < 10)
    return kNamed[std::max(index, 0)];
  if (index >= 250)
  {
    // Runs from 0.2 at 250 to 1 at 255.
    const double grey = 0.2 + (index - 250) * 0.16;
    return {grey, grey, grey};
  }
  // Index 30 has brightness 1, no paleness and hue 0.5, which gives red 1, green 0.5 and blue 0.
  // Index 31 is the paler 1, 0.75, 0.5.
  static constexpr double kBrightness[] = {1, 0.8, 0.6, 0.5, 0.3};
  // Hue in sixths of the colour circle.
  const double value = kBrightness[index % 10 / 2], pale = index % 2 ? 0.5 : 0, hue = (index / 10 - 1) * 0.25;
  const auto part = [&](double shift) {
    const double full = std::clamp(std::abs(std::fmod(hue + shift, 6.0) - 3) - 1, 0.0, 1.0);
    return value * (pale + (1 - pale) * full);
  };
  return {part(0), part(4), part(2)};
}

// Colour 7 contrasts with the background, so lines are dark; faces in it are light.
Color colorOf(const VxGiTraitState& traits, bool ofFace)
{
  VxCmEntityColor color = traits.color;
  if (color.isByLayer())
    if (const VxDbObjectPointer<VxDbLayerTableRecord> layer(traits.layer); layer)
      color = layer->color().entityColor();
  if (color.isByColor())
    return {color.red() / 255.0, color.green() / 255.0, color.blue() / 255.0};
  // A colour that is still neither true colour nor index, for example because its layer could not
  // be opened, counts as 7.
  const int index = color.isByIndex() ? int(color.colorIndex()) : 7;
  return index == 7 && !ofFace ? Color{0.13, 0.13, 0.13} : ofIndex(index);
}

using Corners = std::array<VxGePoint3d, 3>;

// Cuts a planar face with holes into triangles: splits it into strips at the heights of all vertices, and fills each strip between
// every other pair of the sides that cross it. So the loops may have any orientation and may touch.
std::vector<Corners> cutUp(const std::vector<std::vector<VxGePoint3d>>& borders, const VxGeVector3d& normal)
{
  // The normal need not have unit length, since heights are only compared or divided by each
  // other.
  const VxGeVector3d across = normal.perpVector(), up = normal.crossProduct(across);
  const auto heightOf = [&](const VxGePoint3d& point) { return (point - borders[0][0]).dotProduct(up); };
  std::vector<double> heights;
  for (const std::vector<VxGePoint3d>& border : borders)
    std::transform(border.begin(), border.end(), std::back_inserter(heights), heightOf);
  std::sort(heights.begin(), heights.end());

  std::vector<Corners> triangles;
  for (size_t strip = 1; strip < heights.size(); ++strip)
  {
    const double low = heights[strip - 1], high = heights[strip];
    struct Side
    {
      VxGePoint3d below, above;
    };
    std::vector<Side> sides;
    for (const std::vector<VxGePoint3d>& border : borders)
      for (size_t i = 0; i < border.size(); ++i)
      {
        const VxGePoint3d &from = border[i], &to = border[(i + 1) % border.size()];
        const double start = heightOf(from), end = heightOf(to);
        // No vertex lies inside a strip, so a side crosses all of it or none. Equal heights make
        // empty strips, which low < high skips; this also keeps level sides out, for which end -
        // start would be 0.
        if (low < high && std::min(start, end) <= low && std::max(start, end) >= high)
          sides.push_back({from + (to - from) * ((low - start) / (end - start)),
                           from + (to - from) * ((high - start) / (end - start))});
      }
    // Compares the sums of both ends, so sides that meet at the top or bottom of the strip are
    // still ordered by their other end.
    std::sort(sides.begin(), sides.end(), [&](const Side& a, const Side& b) {
      return ((a.below - b.below) + (a.above - b.above)).dotProduct(across) < 0;
    });
    // In a square with a square hole, the strip beside the hole crosses four sides and is filled
    // between the first two and the last two.
    for (size_t i = 1; i < sides.size(); i += 2)
    {
      triangles.push_back({sides[i - 1].below, sides[i].below, sides[i].above});
      triangles.push_back({sides[i - 1].below, sides[i].above, sides[i - 1].above});
    }
  }
  return triangles;
}

void addShell(const VxGiRecord& shell, const Screen& screen, const Color& color, std::vector<Triangle>& triangles)
{
  const auto add = [&](const Corners& corners, const std::array<VxGeVector3d, 3>& normals) {
    Triangle& one = triangles.emplace_back();
    one.color = color;
    for (size_t i = 0; i < 3; ++i)
    {
      one.corners[i] = screen.at(corners[i]);
      one.normals[i] = screen.along(normals[i]);
    }
  };
  // Normals count only if there is one for each vertex; otherwise every face is flat.
  const bool isSmooth = size_t(shell.vertices.normals.length()) == shell.points.size();
  for (auto face = shell.faceList.begin(); face != shell.faceList.end();)
  {
    // Remembers where the outer loop's vertex indices start, because face moves on while the loops
    // are read.
    const auto corners = face + 1;
    std::vector<std::vector<VxGePoint3d>> borders;
    do   // the loops of the holes follow the outer loop, with negative counts
    {
      std::vector<VxGePoint3d>& border = borders.emplace_back();
      // A list such as 4, 0, 1, 2, 3, -3, 4, 5, 6 is a quadrilateral with a triangular hole.
      for (int left = std::abs(*face++); left > 0; --left)
        border.push_back(shell.points[size_t(*face++)]);
    } while (face != shell.faceList.end() && *face < 0);

    const std::vector<VxGePoint3d>& outline = borders[0];
    VxGeVector3d normal;
    // The sum points along the face's normal even if the outline is concave, as triangles that
    // turn the other way are subtracted.
    for (size_t i = 2; i < outline.size(); ++i)
      normal += (outline[i - 1] - outline[0]).crossProduct(outline[i] - outline[0]);
    const auto normalAt = [&](int i) { return isSmooth ? shell.vertices.normals[corners[i]] : normal; };
    // The most vertices of a facet that may be warped; larger ones are planar.
    const size_t mostCorners = isSmooth ? 4 : 3;
    // Small faces become a fan around their first corner and keep the normals of their vertices.
    // The corners from cutUp may lie between vertices, where no normal is recorded, so those
    // triangles get the face's normal.
    if (borders.size() == 1 && outline.size() <= mostCorners)
      for (int i = 2; i < int(outline.size()); ++i)
        add({outline[0], outline[size_t(i - 1)], outline[size_t(i)]}, {normalAt(0), normalAt(i - 1), normalAt(i)});
    else
      for (const Corners& triangle : cutUp(borders, normal))
        add(triangle, {normal, normal, normal});
  }
}

}   // namespace

Scene sceneOf(const VxGiRecorder& picture, const VxGiViewport& view)
{
  Scene scene;
  const Screen screen(view);
  for (const VxGiRecord& record : picture.visible())
  {
    const Color color = colorOf(record.traits, record.kind == VxGiRecord::Shell);
    if (record.kind == VxGiRecord::Shell)
      addShell(record, screen, color, scene.triangles);
    if (record.kind == VxGiRecord::Polyline)
      for (size_t i = 1; i < record.points.size(); ++i)
        scene.lines.push_back({screen.at(record.points[i - 1]), screen.at(record.points[i]), color});
    if (record.kind == VxGiRecord::Points)
      for (const VxGePoint3d& point : record.points)
        scene.lines.push_back({screen.at(point), screen.at(point), color});
  }
  return scene;
}
