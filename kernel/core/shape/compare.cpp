#include "compare.h"

#include "../tolerances.h"
#include "disjointSets.h"
#include "edgeSides.h"
#include "integration.h"
#include "shapes.h"

#include <BRepGProp.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <map>

namespace kel {

namespace {

struct Measure
{
  double extent;   // area or length
  gp_XYZ middle;
};

Measure measureOf(const TopoDS_Shape& part)
{
  if (part.ShapeType() == TopAbs_VERTEX)
    return {0, BRep_Tool::Pnt(TopoDS::Vertex(part)).XYZ()};
  if (part.ShapeType() == TopAbs_EDGE)
  {
    GProp_GProps line;
    BRepGProp::LinearProperties(part, line);
    return {line.Mass(), line.CentreOfMass().XYZ()};
  }
  Measure measure{0, {}};
  integrate(TopoDS::Face(part), [&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
    const double area = weight * normal.Magnitude();
    measure.extent += area;
    measure.middle += area * point.XYZ();
  });
  if (measure.extent > 0)
    measure.middle /= measure.extent;
  return measure;
}

struct Measures
{
  std::vector<Measure> faces, edges, vertices;
};

// The border between two faces may be divided anywhere, so its pieces count as one edge, and the vertices between them do not
// count. Degenerate edges are left out: the engine needs them to close a pole, but they are no part of the body.
Measures measuresOf(const TopoDS_Shape& shape)
{
  Measures measures;
  for (const TopoDS_Shape& face : entitiesOf(shape, TopAbs_FACE))
    measures.faces.push_back(measureOf(face));

  const FacesAtEdges facesAt = facesAtEdges(shape);
  const EdgesAtVertices edgesAt = edgesAtVertices(shape);
  DisjointSets borders(size_t(facesAt.Extent()) + 1);
  const auto areBesideTheSame = [&](const TopoDS_Shape& one, const TopoDS_Shape& other) {
    const TopTools_ListOfShape &faces = facesAt.FindFromKey(one), &others = facesAt.FindFromKey(other);
    return !faces.IsEmpty() && faces.Extent() == others.Extent() &&
           std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) { return others.Contains(face); });
  };
  for (int i = 1; i <= edgesAt.Extent(); ++i)
  {
    const TopTools_ListOfShape& edges = edgesAt(i);
    if (edges.Extent() == 1 && BRep_Tool::IsClosed(edges.First()))
      continue;
    if (edges.Extent() == 2 && areBesideTheSame(edges.First(), edges.Last()))
      borders.join(facesAt.FindIndex(edges.First()), facesAt.FindIndex(edges.Last()));
    else
      measures.vertices.push_back(measureOf(edgesAt.FindKey(i)));
  }
  std::map<int, Measure> wholes;
  for (int i = 1; i <= facesAt.Extent(); ++i)
    if (const TopoDS_Shape& edge = facesAt.FindKey(i); !BRep_Tool::Degenerated(TopoDS::Edge(edge)))
    {
      const Measure piece = measureOf(edge);
      Measure& whole = wholes.try_emplace(borders.setOf(i), Measure{0, {}}).first->second;
      whole.middle = (whole.middle * whole.extent + piece.middle * piece.extent) / (whole.extent + piece.extent);
      whole.extent += piece.extent;
    }
  for (const auto& [border, measure] : wholes)
    measures.edges.push_back(measure);
  return measures;
}

}   // namespace

bool haveSameGeometry(const TopoDS_Shape& one, const TopoDS_Shape& other)
{
  if (one.IsNull() || other.IsNull())
    return one.IsNull() && other.IsNull();
  if (one.IsSame(other))
    return true;
  if (kindOf(one) != kindOf(other) || partsOf(one).size() != partsOf(other).size())
    return false;

  const double size = std::max(1.0, sizeOf(one));
  const Measures own = measuresOf(one);
  Measures theirs = measuresOf(other);
  for (std::vector<Measure> Measures::*kind : {&Measures::vertices, &Measures::edges, &Measures::faces})
  {
    const std::vector<Measure>& measures = own.*kind;
    std::vector<Measure>& others = theirs.*kind;
    if (measures.size() != others.size())
      return false;
    // Allow larger differences for edges: faces are as exact as their surfaces, edges only as curves of intersection.
    const double near = (kind == &Measures::edges ? kJoinGap : kSamePlace) * size,
                 slack = kind == &Measures::faces ? near * size : near;
    // Bodies built in the same way list their parts in the same order. Otherwise the counterpart is found among the rest.
    for (size_t i = 0; i < measures.size(); ++i)
    {
      const auto same = std::find_if(others.begin() + i, others.end(), [&](const Measure& measure) {
        return std::abs(measure.extent - measures[i].extent) < slack &&
               (measure.middle - measures[i].middle).Modulus() < near;
      });
      if (same == others.end())
        return false;
      std::iter_swap(others.begin() + i, same);
    }
  }
  return true;
}

}   // namespace kel
