#include "cleanBeside.h"

#include "edgeSides.h"

#include "../planar.h"
#include "../solid/cleaning.h"

#include <BRepAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <gp_Lin.hxx>

#include <cmath>
#include <numeric>

namespace kel {

namespace {

// Flat or cylindrical, the kinds that are joined at all.
bool lieOnOneSurface(const TopoDS_Face& a, const TopoDS_Face& b)
{
  const BRepAdaptor_Surface first(a, false), second(b, false);
  if (first.GetType() != GeomAbs_Cylinder || second.GetType() != GeomAbs_Cylinder)
    return commonPlane({a, b}).has_value();
  const gp_Cylinder one = first.Cylinder(), other = second.Cylinder();
  return std::abs(one.Radius() - other.Radius()) < Precision::Confusion() &&
         gp_Lin(one.Axis()).Distance(other.Location()) < Precision::Confusion() &&
         one.Axis().IsParallel(other.Axis(), Precision::Angular());
}

}  // namespace

Outcome cleanBeside(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& newFaces)
{
  TopTools_MapOfShape fresh;
  for (const TopoDS_Shape& face : newFaces)
    fresh.Add(face);
  TopTools_IndexedMapOfShape faces;
  TopExp::MapShapes(body, TopAbs_FACE, faces);
  const FacesAtEdges facesAt = facesAtEdges(body);

  // Faces that become one, as sets; the root of a set is any of them.
  std::vector<int> parent(faces.Extent() + 1);
  std::iota(parent.begin(), parent.end(), 0);
  const auto rootOf = [&](int face) {
    while (parent[face] != face)
      face = parent[face] = parent[parent[face]];
    return face; };
  struct Border { int edge, first, second; bool old; };
  std::vector<Border> borders;
  for (int i = 1; i <= facesAt.Extent(); i++) {
    if (facesAt(i).Extent() != 2)
      continue;
    const TopoDS_Shape &a = facesAt(i).First(), &b = facesAt(i).Last();
    borders.push_back({i, faces.FindIndex(a), faces.FindIndex(b), !fresh.Contains(a) && !fresh.Contains(b)});
    if (!borders.back().old && lieOnOneSurface(TopoDS::Face(a), TopoDS::Face(b)))
      parent[rootOf(borders.back().first)] = rootOf(borders.back().second);
  }

  // Two old faces with a border between them stay apart, and so does what would have joined both.
  std::vector<char> apart(parent.size(), false);
  for (const Border& border : borders)
    if (border.old && rootOf(border.first) == rootOf(border.second))
      apart[rootOf(border.first)] = true;
  TopTools_MapOfShape keep;
  for (int i = 1; i <= facesAt.Extent(); i++)
    keep.Add(facesAt.FindKey(i));
  for (const Border& border : borders)
    if (const int root = rootOf(border.first); root == rootOf(border.second) && !apart[root])
      keep.Remove(facesAt.FindKey(border.edge));
  if (keep.Extent() < facesAt.Extent())
    return clean(body, keep);
  Outcome unchanged;
  unchanged.shape = body;
  return unchanged;
}

}  // namespace kel
