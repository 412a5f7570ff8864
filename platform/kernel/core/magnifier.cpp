#include "magnifier.h"

#include "solid/shapes.h"
#include "transformed.h"

#include <BRepLib.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <Standard_Failure.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gp_Trsf.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

constexpr double kGoodSize = 16;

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
  return sizeOf(body) < size;
}

}   // namespace

Magnifier::Magnifier(const std::vector<TopoDS_Shape>& bodies, double small)
{
  if (!std::all_of(bodies.begin(), bodies.end(), [=](const TopoDS_Shape& body) { return isSmaller(body, small); }))
    return;
  double size = 0;
  for (const TopoDS_Shape& body : bodies)
    size = std::max(size, sizeOf(body));
  if (!(size > 0))
    return;
  // By a power of two nothing is rounded, there or back.
  m_factor = std::exp2(std::round(std::log2(kGoodSize / size)));
  m_history = new BRepTools_History;
  for (const TopoDS_Shape& body : bodies)
  {
    const Outcome enlarged = transformed(body, scaled(m_factor));
    if (enlarged.status != Velt::Ok)
      throw Standard_Failure(enlarged.why.c_str());
    // The tolerances have grown with the body; they are found anew.
    ShapeFix_ShapeTolerance().SetTolerance(enlarged.shape, Precision::Confusion());
    BRepLib::SameParameter(enlarged.shape, Precision::Confusion(), true);
    BRepLib::UpdateTolerances(enlarged.shape);
    m_enlarged.Bind(body, enlarged.shape);
    m_history->Merge(enlarged.history);
    for (TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
      for (const TopoDS_Shape& entity : entitiesOf(body, kind))
      {
        const TopTools_ListOfShape& now = enlarged.history->Modified(entity);
        if (now.IsEmpty())
          continue;
        m_enlarged.Bind(entity, now.First());
        m_given.Bind(now.First(), entity);
      }
  }
}

TopoDS_Shape Magnifier::operator()(const TopoDS_Shape& given) const
{
  const TopoDS_Shape* enlarged = m_enlarged.Seek(given);
  return enlarged ? enlarged->Oriented(given.Orientation()) : given;
}

std::vector<TopoDS_Shape> Magnifier::operator()(const std::vector<TopoDS_Shape>& given) const
{
  std::vector<TopoDS_Shape> enlarged;
  for (const TopoDS_Shape& shape : given)
    enlarged.push_back((*this)(shape));
  return enlarged;
}

Outcome Magnifier::back(Outcome result) const
{
  if (m_factor == 1 || result.status != Velt::Ok || result.shape.IsNull())
    return result;
  for (Made& made : result.made)
    for (TopoDS_Shape& source : made.sources)
      if (const TopoDS_Shape* given = m_given.Seek(source))
        source = *given;
  Outcome enlarged;
  enlarged.history = m_history;
  enlarged.sameEntities = true;
  Outcome reduced = transformed(result.shape, scaled(1 / m_factor));
  return then(then(std::move(enlarged), std::move(result)), std::move(reduced));
}

}   // namespace kel
