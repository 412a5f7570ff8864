#include "magnifier.h"

#include "alarm.h"
#include "shape/shapes.h"
#include "spans.h"
#include "tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeReal.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <optional>

namespace kel {

namespace {

constexpr double kManageableSize = 1024;
constexpr double kGoodDetail = 0.1;

// Returns the factor that brings `size` near to `good`. It is a power of two, so that scaling there and back rounds nothing.
double factorTo(double good, double size)
{
  return std::exp2(std::round(std::log2(good / size)));
}

gp_Trsf scaled(double factor)
{
  gp_Trsf scale;
  scale.SetScaleFactor(factor);
  return scale;
}

// True if a body has curved faces or edges. A body without faces counts as curved, because its edges may come to bound curved
// faces.
bool isCurved(const TopoDS_Shape& body)
{
  if (!hasEntities(body, TopAbs_FACE))
    return true;
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
    if (BRepAdaptor_Surface(TopoDS::Face(face.Current()), false).GetType() != GeomAbs_Plane)
      return true;
  // A flat face may have curved edges, from which curved faces can arise.
  for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next())
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())) &&
        BRepAdaptor_Curve(TopoDS::Edge(edge.Current())).GetType() != GeomAbs_Line)
      return true;
  return false;
}

std::pair<double, double> sizesOf(const std::vector<TopoDS_Shape>& bodies)
{
  std::pair<double, double> sizes(INFINITY, 0);
  for (const TopoDS_Shape& body : bodies)
  {
    const Bnd_Box box = boxOf(body);
    if (box.IsOpen())
      continue;   // an infinite plane suits any size
    const double size = box.IsVoid() ? 0 : std::sqrt(box.SquareExtent());
    sizes = {std::min(sizes.first, size), std::max(sizes.second, size)};
  }
  return sizes;
}

constexpr double kMargin = 1.5;   // for gaps that are wider between the points at which they are measured

// Widens the tolerances that the engine has measured at some points of edges with pcurves. If such an edge is divided later, its
// pieces are measured at other points, where the gap may be wider.
void leaveMargin(const TopoDS_Shape& body)
{
  const BRep_Builder builder;
  TopTools_IndexedMapOfShape edges;
  TopExp::MapShapes(body, TopAbs_EDGE, edges);
  for (int i = 1; i <= edges.Extent(); ++i)
    if (const TopoDS_Edge& edge = TopoDS::Edge(edges(i)); BRep_Tool::Tolerance(edge) > Precision::Confusion())
      builder.UpdateEdge(edge, kMargin * BRep_Tool::Tolerance(edge));
}

// Lets the engine measure each edge against its pcurves. This is done for single edges: asked about a whole body, the engine would
// also look at planes, and there it measures a gap as wide as the radius for a tiny arc.
void fitToSurfaces(const TopoDS_Shape& body)
{
  const BRep_Builder builder;
  for (const TopoDS_Shape& shape : entitiesOf(body, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    builder.SameRange(edge, false);
    builder.SameParameter(edge, false);
    BRepLib::SameParameter(edge, Precision::Confusion());
  }
}

// Widens the tolerance of each edge to its distance from the faces beside it. The engine measures only few points of an edge, and
// none on planes, where an edge has no pcurve.
void widenToFaces(const TopoDS_Shape& body)
{
  constexpr int kSamples = 10;   // in each span
  const BRep_Builder builder;
  for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
  {
    const TopoDS_Face plain = TopoDS::Face(face.Current().Oriented(TopAbs_FORWARD));
    const BRepAdaptor_Surface ground(plain, false);
    for (TopExp_Explorer use(plain, TopAbs_EDGE); use.More(); use.Next())
    {
      const TopoDS_Edge& edge = TopoDS::Edge(use.Current());
      if (BRep_Tool::Degenerated(edge))
        continue;
      const BRepAdaptor_Curve curve(edge);
      double first = 0, last = 0;
      const Handle(Geom2d_Curve) places = BRep_Tool::CurveOnSurface(edge, plain, first, last);
      double gap = 0;
      for (const double at : sampleParams(curve, kSamples))
      {
        const gp_Pnt point = curve.Value(at);
        if (ground.GetType() == GeomAbs_Plane)
          gap = std::max(gap, ground.Plane().Distance(point));
        else if (!places.IsNull())
          gap = std::max(gap, ground.Value(places->Value(at).X(), places->Value(at).Y()).Distance(point));
      }
      if (kMargin * gap > Precision::Confusion())
        builder.UpdateEdge(edge, kMargin * gap);
    }
  }
}

// Widens the tolerance of the vertex of a closed edge to cover both of its ends: the engine only looks at one.
void coverBothEnds(const TopoDS_Shape& body)
{
  for (const TopoDS_Shape& shape : entitiesOf(body, TopAbs_EDGE))
  {
    const TopoDS_Edge& edge = TopoDS::Edge(shape);
    const TopoDS_Vertex corner = TopExp::FirstVertex(edge);
    if (BRep_Tool::Degenerated(edge) || corner.IsNull() || !corner.IsSame(TopExp::LastVertex(edge)))
      continue;
    const BRepAdaptor_Curve curve(edge);
    for (const double end : {curve.FirstParameter(), curve.LastParameter()})
      if (const double gap = BRep_Tool::Pnt(corner).Distance(curve.Value(end)); gap > BRep_Tool::Tolerance(corner))
        BRep_Builder().UpdateVertex(corner, kMargin * gap);
  }
}

// Widens the tolerances of vertices over tiny spans at the ends of edges. An edge of a blend that runs out at a vertex may end in
// such spans, which swing around the vertex and cross the next edge.
void coverSwings(const TopoDS_Shape& body)
{
  constexpr double kNoLength = 1e-8;   // as a share of the curve
  constexpr int kSamples = 8;          // in each span
  for (const TopoDS_Shape& shape : entitiesOf(body, TopAbs_EDGE))
  {
    const TopoDS_Edge edge = TopoDS::Edge(shape.Oriented(TopAbs_FORWARD));
    if (BRep_Tool::Degenerated(edge))
      continue;
    const BRepAdaptor_Curve curve(edge);
    const std::vector<double> spans = spansOf(curve);
    const double least = kNoLength * (spans.back() - spans.front());
    const auto cover = [&](const TopoDS_Vertex& corner, double end) {
      std::vector<double> swings;
      std::copy_if(spans.begin(), spans.end(), std::back_inserter(swings),
                   [&](double knot) { return std::abs(knot - end) < least; });
      if (swings.size() < 2)
        return;
      double width = 0;
      for (const double at : eachDivided(swings, kSamples))
        width = std::max(width, BRep_Tool::Pnt(corner).Distance(curve.Value(at)));
      BRep_Builder().UpdateVertex(corner, kMargin * width);
    };
    cover(TopExp::FirstVertex(edge), spans.front());
    cover(TopExp::LastVertex(edge), spans.back());
  }
}

// Remembers vertices with wide tolerances. If edges of a face touch, their common vertex covers the whole stretch on which they
// cannot be told apart, and no measured gap would show that.
class WideCorners
{
public:
  explicit WideCorners(const TopoDS_Shape& body) : m_body(body)
  {
    const std::vector<TopoDS_Shape> corners = entitiesOf(body, TopAbs_VERTEX);
    double narrowest = INFINITY;
    for (const TopoDS_Shape& corner : corners)
      narrowest = std::min(narrowest, widthOf(corner));
    for (const TopoDS_Shape& corner : corners)
      if (widthOf(corner) > std::max(kSamePlace, kMargin * narrowest))
        m_widths.Bind(corner, widthOf(corner));
  }

  void widenWhereNeeded() const
  {
    if (m_widths.IsEmpty())
      return;
    for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
    {
      std::vector<TopoDS_Shape> narrowed;
      for (const TopoDS_Shape& corner : entitiesOf(face, TopAbs_VERTEX))
        if (const double* const width = m_widths.Seek(corner); width && *width > widthOf(corner))
          narrowed.push_back(corner);
      if (!narrowed.empty() && !BRepCheck_Analyzer(face).IsValid())
        for (const TopoDS_Shape& corner : narrowed)
          BRep_Builder().UpdateVertex(TopoDS::Vertex(corner), m_widths.Find(corner));
    }
  }

private:
  static double widthOf(const TopoDS_Shape& corner) { return BRep_Tool::Tolerance(TopoDS::Vertex(corner)); }

  TopoDS_Shape m_body;
  TopTools_DataMapOfShapeReal m_widths;
};

}   // namespace

// Two vertices that are far enough apart mostly decide this. Only otherwise is the exact size needed, which takes a look at every
// face.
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

Magnifier::Magnifier(const std::vector<TopoDS_Shape>& bodies, double small, double large)
{
  if (std::all_of(bodies.begin(), bodies.end(), [=](const TopoDS_Shape& body) { return isSmaller(body, small); }))
  {
    if (const double size = sizesOf(bodies).second; size > 0)
      m_factor = factorTo(kGoodSize, size);
  }
  else if (isSmaller(bodies.front(), small))
  {
    if (const double own = sizeOf(bodies.front()), largest = sizesOf(bodies).second; own > 0)
      m_factor = std::max(1.0, std::min(factorTo(kGoodSize, own), factorTo(kManageableSize, largest)));
  }
  else if (const auto [smallest, largest] = sizesOf(bodies);
           largest > large && smallest > 0 && std::any_of(bodies.begin(), bodies.end(), isCurved))
    m_factor = std::min(1.0, std::max(factorTo(kManageableSize, largest), factorTo(kGoodSize, smallest)));
  resize(bodies);
}

Magnifier Magnifier::forDetail(const TopoDS_Shape& body, double detail)
{
  Magnifier lens;
  if (const double size = sizeOf(body); detail < kGoodDetail && size > 0)
    lens.m_factor = std::max(1.0, std::min(factorTo(kGoodDetail, detail), factorTo(kManageableSize, size)));
  lens.resize({body});
  return lens;
}

void Magnifier::resize(const std::vector<TopoDS_Shape>& bodies)
{
  if (m_factor == 1)
    return;
  m_image = TransformedBodies(bodies, scaled(m_factor));
  for (const TopoDS_Shape& body : bodies)
  {
    const TopoDS_Shape resized = m_image(body);
    if (m_factor < 1)
    {
      // Tolerances have shrunk with the body, as have its gaps, but must not be smaller than the engine's own.
      ShapeFix_ShapeTolerance().LimitTolerance(resized, Precision::Confusion());
      continue;
    }
    recalculateTolerances(resized);
  }
}

void recalculateTolerances(const TopoDS_Shape& enlarged)
{
  // If faces run through themselves, the engine may measure or check a single edge forever.
  TopTools_IndexedMapOfShape edges;
  TopExp::MapShapes(enlarged, TopAbs_EDGE, edges);
  const Alarm alarm(size_t(edges.Extent()));
  const WideCorners wide(enlarged);
  ShapeFix_ShapeTolerance().SetTolerance(enlarged, Precision::Confusion());
  fitToSurfaces(enlarged);
  leaveMargin(enlarged);
  widenToFaces(enlarged);
  BRepLib::UpdateTolerances(enlarged);
  coverBothEnds(enlarged);
  coverSwings(enlarged);
  wide.widenWhereNeeded();
}

}   // namespace kel
