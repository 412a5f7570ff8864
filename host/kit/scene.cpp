#include "scene.h"

#include "dbOpen.h"
#include "dbSymbolTables.h"

#include <algorithm>
#include <cmath>
#include <numeric>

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
    const double toEye = std::max(m_view.eyeDistance() - seen.z, 1e-6 * m_view.eyeDistance());
    const double scale = m_view.eyeDistance() / toEye;
    return {seen.x * scale, seen.y * scale, scale * m_view.eyeDistance()};
  }
  VxGeVector3d along(const VxGeVector3d& direction) const { return m_transform * direction; }

private:
  const VxGiViewport& m_view;
  VxGeMatrix3d m_transform;
};

// The hues of the numbered colours: ten to a hue, in pairs of falling brightness, the second of a pair paler.
Color ofIndex(int index)
{
  static constexpr Color named[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0},       {0, 1, 0},       {0, 1, 1},
                                    {0, 0, 1}, {1, 0, 1}, {0.8, 0.8, 0.8}, {0.5, 0.5, 0.5}, {0.75, 0.75, 0.75}};
  if (index < 10)
    return named[std::max(index, 0)];
  if (index >= 250)
  {
    const double grey = 0.2 + (index - 250) * 0.16;
    return {grey, grey, grey};
  }
  static constexpr double brightness[] = {1, 0.8, 0.6, 0.5, 0.3};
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
  VxCmEntityColor color = traits.color;
  if (color.isByLayer())
    if (const VxDbObjectPointer<VxDbLayerTableRecord> layer(traits.layer); layer)
      color = layer->color().entityColor();
  if (color.isByColor())
    return {color.red() / 255.0, color.green() / 255.0, color.blue() / 255.0};
  const int index = color.isByIndex() ? int(color.colorIndex()) : 7;
  return index == 7 && !ofFace ? Color{0.13, 0.13, 0.13} : ofIndex(index);
}

// A flat face in triangles, as places in its list of corners. Ears are cut off one by one.
std::vector<std::array<size_t, 3>> cutUp(const std::vector<VxGePoint3d>& corners)
{
  VxGeVector3d normal;
  for (size_t i = 2; i < corners.size(); i++)
    normal += (corners[i - 1] - corners[0]).crossProduct(corners[i] - corners[0]);
  const auto turn = [&](size_t a, size_t b, size_t c) {
    return (corners[b] - corners[a]).crossProduct(corners[c] - corners[a]).dotProduct(normal);
  };
  std::vector<size_t> left(corners.size());
  std::iota(left.begin(), left.end(), size_t(0));
  std::vector<std::array<size_t, 3>> triangles;
  while (left.size() >= 3)
  {
    const auto earAt = [&](size_t i) -> std::array<size_t, 3> {
      return {left[(i + left.size() - 1) % left.size()], left[i], left[(i + 1) % left.size()]};
    };
    size_t ear = 0;
    const auto isEar = [&](const std::array<size_t, 3>& one) {
      const auto [a, b, c] = one;
      return turn(a, b, c) > 0 && std::none_of(left.begin(), left.end(), [&, a = a, b = b, c = c](size_t other) {
               return turn(a, b, other) > 0 && turn(b, c, other) > 0 && turn(c, a, other) > 0;
             });
    };
    while (ear < left.size() && !isEar(earAt(ear)))
      ear++;
    ear %= left.size();   // where a border touches itself, any corner will do
    triangles.push_back(earAt(ear));
    left.erase(left.begin() + std::ptrdiff_t(ear));
  }
  return triangles;
}

void addShell(const VxGiRecord& shell, const Screen& screen, const Color& color, std::vector<Triangle>& triangles)
{
  const bool isSmooth = size_t(shell.vertices.normals.length()) == shell.points.size();
  for (size_t at = 0; at < shell.faceList.size(); at += size_t(std::abs(shell.faceList[at])) + 1)
  {
    std::vector<VxGePoint3d> border;
    for (int i = 1; i <= shell.faceList[at]; i++)
      border.push_back(shell.points[size_t(shell.faceList[at + size_t(i)])]);
    for (const std::array<size_t, 3>& corners : cutUp(border))
    {
      const auto point = [&](size_t corner) { return border[corners[corner]]; };
      const VxGeVector3d flat = (point(1) - point(0)).crossProduct(point(2) - point(0));
      Triangle one;
      one.color = color;
      for (size_t corner = 0; corner < 3; corner++)
      {
        one.corners[corner] = screen.at(point(corner));
        one.normals[corner] =
          screen.along(isSmooth ? shell.vertices.normals[shell.faceList[at + 1 + corners[corner]]] : flat);
      }
      triangles.push_back(one);
    }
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
      for (size_t i = 1; i < record.points.size(); i++)
        scene.lines.push_back({screen.at(record.points[i - 1]), screen.at(record.points[i]), color});
    if (record.kind == VxGiRecord::Points)
      for (const VxGePoint3d& point : record.points)
        scene.lines.push_back({screen.at(point), screen.at(point), color});
  }
  return scene;
}
