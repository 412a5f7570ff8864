/*
 * Picks a power of two for a set of bodies, scales them by it and takes results back to the given
 * size. The constructor or forDetail() settles the factor first, since resize() reads it when it
 * fills the two maps and the history. The call operators look up the map from given to resized,
 * and back() uses the opposite map and the history. With a factor of 1 nothing is filled, and
 * shapes and results pass through as they are.
 */
#include "magnifier.h"

#include "shape/shapes.h"
#include "transformed.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <Standard_Failure.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

constexpr double kGoodSize = 16;
constexpr double kManageableSize = 1024;
constexpr double kGoodDetail = 0.1;

// By a power of two nothing is rounded, there or back.
double factorTo(double good, double size)
{
  // The aim is met to within a factor of about 1.4: a size of 0.3 meant to become 16 asks for
  // 53.3, gets 64 and ends at 19.2. The size must be above zero, which the callers test first.
  return std::exp2(std::round(std::log2(good / size)));
}

gp_Trsf scaled(double factor)
{
  gp_Trsf scale;
  scale.SetScaleFactor(factor);
  return scale;
}

// Two corners mostly settle it, where the whole size takes a look at every face.
bool isSmaller(const TopoDS_Shape& body, double size)
{
  std::optional<gp_Pnt> first;
  for (TopExp_Explorer vertex(body, TopAbs_VERTEX); vertex.More(); vertex.Next())
  {
    const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(vertex.Current()));
    if (!first)
      first = point;
    else if (first->Distance(point) >= size)
      return false;
  }
  // Distances between corners can only prove a body too large. One that passes, or has fewer than
  // two corners as a sphere may, still needs its whole size taken.
  return sizeOf(body) < size;
}

bool isCurved(const TopoDS_Shape& body)
{
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
    if (BRepAdaptor_Surface(TopoDS::Face(face.Current()), false).GetType() != GeomAbs_Plane)
      return true;
  return false;
}

std::pair<double, double> sizesOf(const std::vector<TopoDS_Shape>& bodies)
{
  // When no body is bounded the pair stays at infinity and 0, and the constructor's tests for a
  // size above 0 then leave the factor at 1.
  std::pair<double, double> sizes(INFINITY, 0);
  for (const TopoDS_Shape& body : bodies)
  {
    if (boxOf(body).IsOpen())
      continue;   // a whole plane goes with any size
    const double size = sizeOf(body);
    sizes = {std::min(sizes.first, size), std::max(sizes.second, size)};
  }
  return sizes;
}

}   // namespace

Magnifier::Magnifier(const std::vector<TopoDS_Shape>& bodies, double small, double large)
{
  // An empty list counts as all small, so front() below is not reached without a body.
  if (std::all_of(bodies.begin(), bodies.end(), [=](const TopoDS_Shape& body) { return isSmaller(body, small); }))
  {
    if (const double size = sizesOf(bodies).second; size > 0)
      m_factor = factorTo(kGoodSize, size);
  }
  else if (isSmaller(bodies.front(), small))
  {
    // With a first body of 0.5 beside one of 400, the first would like 32 but the largest allows
    // 2, so 2 is taken. The outer max keeps this case from ever reducing.
    if (const double own = sizeOf(bodies.front()), largest = sizesOf(bodies).second; own > 0)
      m_factor = std::max(1.0, std::min(factorTo(kGoodSize, own), factorTo(kManageableSize, largest)));
  }
  else if (std::any_of(bodies.begin(), bodies.end(), isCurved))
    if (const auto [smallest, largest] = sizesOf(bodies); largest > large && smallest > 0)
      m_factor = std::min(1.0, std::max(factorTo(kManageableSize, largest), factorTo(kGoodSize, smallest)));
  resize(bodies);
}

Magnifier Magnifier::forDetail(const TopoDS_Shape& body, double detail)
{
  Magnifier lens;
  // A detail of 0.01 in a body of 50 asks for 8, and the body would allow 16, so 8 is taken and
  // the detail becomes 0.08.
  if (const double size = sizeOf(body); detail < kGoodDetail && size > 0)
    lens.m_factor = std::max(1.0, std::min(factorTo(kGoodDetail, detail), factorTo(kManageableSize, size)));
  lens.resize({body});
  return lens;
}

void Magnifier::resize(const std::vector<TopoDS_Shape>& bodies)
{
  if (m_factor == 1)
    return;
  m_history = new BRepTools_History;
  for (const TopoDS_Shape& body : bodies)
  {
    const Outcome resized = transformed(body, scaled(m_factor));
    // Thrown out of the constructor or forDetail(), so no half-filled lens reaches a caller.
    if (resized.status != Velt::Ok)
      throw Standard_Failure(resized.why.c_str());
    // The tolerances have grown with the body; they are found anew.
    ShapeFix_ShapeTolerance().SetTolerance(resized.shape, Precision::Confusion());
    // This has to follow the lowering above: it widens edges to the gaps they really have, and is
    // forced because edges already marked as checked would be skipped. Corners are then widened to
    // cover their edges.
    BRepLib::SameParameter(resized.shape, Precision::Confusion(), true);
    BRepLib::UpdateTolerances(resized.shape);
    m_resized.Bind(body, resized.shape);
    m_history->Merge(resized.history);
    for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
      for (const TopoDS_Shape& entity : entitiesOf(body, kind))
      {
        const TopTools_ListOfShape& now = resized.history->Modified(entity);
        if (now.IsEmpty())
          continue;
        m_resized.Bind(entity, now.First());
        m_given.Bind(now.First(), entity);
      }
  }
}

TopoDS_Shape Magnifier::operator()(const TopoDS_Shape& given) const
{
  if (const TopoDS_Shape* const resized = m_resized.Seek(given))
    return resized->Oriented(given.Orientation());
  if (m_factor == 1 || given.IsNull() || given.ShapeType() > TopAbs_WIRE)
    return given;
  // What holds parts of the bodies together is no part of them itself.
  TopoDS_Shape holder = given.EmptyCopied().Oriented(TopAbs_FORWARD);
  for (TopoDS_Iterator part(given.Oriented(TopAbs_FORWARD)); part.More(); part.Next())
    BRep_Builder().Add(holder, (*this)(part.Value()));
  holder.Closed(given.Closed());
  return holder.Oriented(given.Orientation());
}

std::vector<TopoDS_Shape> Magnifier::operator()(const std::vector<TopoDS_Shape>& given) const
{
  std::vector<TopoDS_Shape> resized;
  for (const TopoDS_Shape& shape : given)
    resized.push_back((*this)(shape));
  return resized;
}

Outcome Magnifier::back(Outcome result) const
{
  if (m_factor == 1 || result.status != Velt::Ok || result.shape.IsNull())
    return result;
  // Sources still name entities of the resized bodies; they are put back to the given ones before
  // the outcomes are joined. A source that is not in the map stays as it is.
  for (Made& made : result.made)
    for (TopoDS_Shape& source : made.sources)
      if (const TopoDS_Shape* given = m_given.Seek(source))
        source = *given;
  Outcome resized;
  resized.history = m_history;
  resized.sameEntities = true;
  Outcome inSize = transformed(result.shape, scaled(1 / m_factor));
  // Joined in the order of the steps, growing, working and shrinking, so that the history leads
  // from the given entities to those of the final shape.
  return then(then(std::move(resized), std::move(result)), std::move(inSize));
}

}   // namespace kel
