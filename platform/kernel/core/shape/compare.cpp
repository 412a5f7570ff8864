/*
 * Decides whether two bodies are alike by reducing their vertices, edges and faces to marks of
 * extent and middle. Null, identical and plainly different shapes are settled first, then the
 * marks are paired kind by kind, from vertices to faces. The first mark without a counterpart ends
 * the comparison.
 */
#include "compare.h"

#include "../tolerances.h"
#include "integration.h"
#include "shapes.h"

#include <BRepGProp.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

struct Mark
{
  double extent;   // area or length
  gp_XYZ middle;
};

// A vertex has extent 0, so only its place tells it from others.
Mark markOf(const TopoDS_Shape& part)
{
  if (part.ShapeType() == TopAbs_VERTEX)
    return {0, BRep_Tool::Pnt(TopoDS::Vertex(part)).XYZ()};
  if (part.ShapeType() == TopAbs_EDGE)
  {
    GProp_GProps line;
    BRepGProp::LinearProperties(part, line);
    return {line.Mass(), line.CentreOfMass().XYZ()};
  }
  Mark mark{0, {}};
  integrate(TopoDS::Face(part), [&](const gp_Pnt& point, const gp_Vec& normal, double weight) {
    const double area = weight * normal.Magnitude();
    mark.extent += area;
    mark.middle += area * point.XYZ();
  });
  // So far the middle is a sum weighted by area; where there is no area it stays undivided, as a
  // division by zero would spoil every comparison.
  if (mark.extent > 0)
    mark.middle /= mark.extent;
  return mark;
}

// Edges without length are how the engine closes a pole, not part of the body.
std::vector<Mark> marksOf(const TopoDS_Shape& shape, TopAbs_ShapeEnum kind)
{
  std::vector<Mark> marks;
  for (const TopoDS_Shape& part : entitiesOf(shape, kind))
    if (kind != TopAbs_EDGE || !BRep_Tool::Degenerated(TopoDS::Edge(part)))
      marks.push_back(markOf(part));
  return marks;
}

}   // namespace

bool areAlike(const TopoDS_Shape& one, const TopoDS_Shape& other)
{
  // Two null shapes count as alike, a null one and a body do not.
  if (one.IsNull() || other.IsNull())
    return one.IsNull() && other.IsNull();
  if (one.IsSame(other))
    return true;
  if (kindOf(one) != kindOf(other) || partsOf(one).size() != partsOf(other).size())
    return false;

  // Bodies smaller than 1 get the tolerance of size 1. At size 100, middles and lengths must
  // differ by less than 100 · kSamePlace, areas by less than 10000 · kSamePlace.
  const double size = std::max(1.0, sizeOf(one)), near = kSamePlace * size;
  for (TopAbs_ShapeEnum kind : {TopAbs_VERTEX, TopAbs_EDGE, TopAbs_FACE})
  {
    const std::vector<Mark> marks = marksOf(one, kind);
    std::vector<Mark> others = marksOf(other, kind);
    if (marks.size() != others.size())
      return false;
    if (getenv("DBV") && kind == TopAbs_VERTEX) for (size_t i=0;i<marks.size();i++) fprintf(stderr, "DBG %zu  %.7f %.7f %.7f | %.7f %.7f %.7f tol %g\n", i, marks[i].middle.X(), marks[i].middle.Y(), marks[i].middle.Z(), others[i].middle.X(), others[i].middle.Y(), others[i].middle.Z(), BRep_Tool::Tolerance(TopoDS::Vertex(entitiesOf(one,kind)[i]))); //DBG
    const double slack = kind == TopAbs_FACE ? near * size : near;
    // Bodies built alike list their parts alike; otherwise the counterpart is looked for among the rest.
    for (size_t i = 0; i < marks.size(); i++)
    {
      const auto same = std::find_if(others.begin() + i, others.end(), [&](const Mark& mark) {
        return std::abs(mark.extent - marks[i].extent) < slack && (mark.middle - marks[i].middle).Modulus() < near;
      });
      if (same == others.end())
        return false;
      // Marks before i are taken, so none serves as counterpart twice: two faces in one place need
      // two on the other side.
      std::iter_swap(others.begin() + i, same);
    }
  }
  return true;
}

}   // namespace kel
