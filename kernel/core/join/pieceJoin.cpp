#include "pieceJoin.h"

#include "../shape/edgeSides.h"
#include "../shape/pcurves.h"
#include "../shape/pieces.h"
#include "../shape/seamPlace.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../shape/sphereFaces.h"
#include "../shape/surfaceSeams.h"
#include "../shape/withMovedSeam.h"
#include "../tolerances.h"

#include <BOPAlgo_BuilderFace.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Precision.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <Standard_Failure.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Wire.hxx>

#include <algorithm>
#include <cmath>
#include <utility>

namespace kel {

namespace {

using Shapes = std::vector<TopoDS_Shape>;

// True if both faces have the same surface with the same parameters. Pieces may have their own copies of the surface, for example
// after scaling. Splines and the like must share one surface object, because a few points tell too little about them.
bool haveOneSurface(const TopoDS_Face& one, const TopoDS_Face& other)
{
  TopLoc_Location place, otherPlace;
  if (BRep_Tool::Surface(one, place) == BRep_Tool::Surface(other, otherPlace) && place == otherPlace)
    return true;
  // Only read the types here: the parameter ranges of the faces take long to compute.
  const GeomAbs_SurfaceType kind = BRepAdaptor_Surface(one, false).GetType();
  if (kind != BRepAdaptor_Surface(other, false).GetType() || kind > GeomAbs_Torus)
    return false;
  const BRepAdaptor_Surface a(one), b(other);
  for (const double u : {0.1, 0.5, 0.9})
    for (const double v : {0.2, 0.7})
    {
      const double atU = a.FirstUParameter() * (1 - u) + b.LastUParameter() * u;
      const double atV = a.FirstVParameter() * (1 - v) + b.LastVParameter() * v;
      if (a.Value(atU, atV).Distance(b.Value(atU, atV)) > Precision::Confusion())
        return false;
    }
  return true;
}

constexpr double kRoundAway = 1e-3;   // far less than a period, far more than the inaccuracy of pcurves

// True if the pcurve of an edge lies a full period away from those of all edges that it meets on the face. The engine accepts such
// faces.
bool isRoundAway(const TopoDS_Edge& edge, const TopoDS_Shape& face)
{
  const auto placeAt = [&](const TopoDS_Vertex& corner, const TopoDS_Edge& border) {
    return pcurveOf(border, face)->Value(BRep_Tool::Parameter(corner, border));
  };
  // At a pole, the pcurves of neighbours need not meet.
  TopTools_MapOfShape poles;
  for (const TopoDS_Shape& border : entitiesOf(face, TopAbs_EDGE))
    if (BRep_Tool::Degenerated(TopoDS::Edge(border)))
      poles.Unite(mapOf(entitiesOf(border, TopAbs_VERTEX)));
  bool isAway = false;
  TopoDS_Vertex corner;
  for (TopExp_Explorer walk(face, TopAbs_EDGE); walk.More(); walk.Next())
  {
    const TopoDS_Edge& next = TopoDS::Edge(walk.Current());
    if (next.IsSame(edge) || !TopExp::CommonVertex(edge, next, corner) || poles.Contains(corner))
      continue;
    isAway = placeAt(corner, edge).Distance(placeAt(corner, next)) > M_PI;
    // A seam has two pcurves, and the other one may be near.
    if (!isAway || BRep_Tool::IsClosed(next, TopoDS::Face(face)))
      return false;
  }
  return isAway;
}

// True if the edge between two pieces of a surface lies on its seam.
bool isSeam(const TopoDS_Edge& edge, const TopoDS_Shape& one, const TopoDS_Shape& other)
{
  if (BRep_Tool::IsClosed(edge, TopoDS::Face(one)))
    return true;
  const Handle(Geom2d_Curve) here = pcurveOf(edge, one), there = pcurveOf(edge, other);
  double first = 0, last = 0;
  BRep_Tool::Range(edge, first, last);
  const double middle = (first + last) / 2;
  if (here.IsNull() || there.IsNull())
    return false;
  // Compare each parameter relative to its own size: on a long cylinder, values along the axis are large, and those around it are
  // not.
  const auto areApart = [](double a, double b) { return std::abs(a - b) > kRoundAway * (1 + std::abs(a)); };
  const gp_Pnt2d place = here->Value(middle), otherPlace = there->Value(middle);
  return areApart(place.X(), otherPlace.X()) || areApart(place.Y(), otherPlace.Y()) ||
         (BRepAdaptor_Surface(TopoDS::Face(one), false).IsUPeriodic() &&
          isRoundAway(edge, one) != isRoundAway(edge, other));
}

// Gives the edges of all pieces pcurves on the surface of the ground, taken from the pieces.
void lendPcurves(const std::vector<TopoDS_Shape>& pieces, const TopoDS_Face& ground)
{
  TopLoc_Location place;
  const Handle(Geom_Surface)& surface = BRep_Tool::Surface(ground, place);
  const BRep_Builder builder;
  TopTools_DataMapOfShapeShape met;   // the first piece that has the edge, oriented as it uses the edge
  for (const TopoDS_Shape& piece : pieces)
    for (TopExp_Explorer walk(piece.Oriented(TopAbs_FORWARD), TopAbs_EDGE); walk.More(); walk.Next())
    {
      const TopoDS_Edge edge = TopoDS::Edge(walk.Current().Oriented(TopAbs_FORWARD));
      const TopoDS_Shape* const before = met.Seek(edge);
      if (!before)
      {
        met.Bind(edge, piece.Oriented(walk.Current().Orientation()));
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) pcurve = pcurveOf(edge, piece);
        if (pcurve.IsNull() || !BRep_Tool::CurveOnSurface(edge, surface, place, first, last).IsNull())
          continue;
        if (BRep_Tool::IsClosed(edge, TopoDS::Face(piece)))
          builder.UpdateEdge(edge, pcurve, pcurveOf(edge.Reversed(), piece), surface, place,
                             BRep_Tool::Tolerance(edge));
        else
          builder.UpdateEdge(edge, pcurve, surface, place, BRep_Tool::Tolerance(edge));
      }
      else if (!before->IsSame(piece) && isSeam(edge, *before, piece) && !BRep_Tool::IsClosed(edge, ground))
      {
        const Handle(Geom2d_Curve) one = pcurveOf(edge, *before), other = pcurveOf(edge, piece);
        const bool isForward = before->Orientation() == TopAbs_FORWARD;
        builder.UpdateEdge(edge, isForward ? one : other, isForward ? other : one, surface, place,
                           BRep_Tool::Tolerance(edge));
      }
    }
}

// The pieces that are to be joined, and what a face made from their borders has to fulfil.
struct Enclosed
{
  Shapes pieces;
  double area, slack;     // approximate area of the pieces, and its tolerance
  bool isExaminedLater;   // then only the topology is checked

  // Compares rough areas first: both have similar errors, so this is mostly enough.
  bool isAsLarge(const TopoDS_Shape& face) const
  {
    const double most = kSamePlace * area + slack;
    return std::abs(roughAreaOf(face) - area) <= most || std::abs(areaChange(compoundOf(pieces), face)) <= most;
  }
  bool isValid(const TopoDS_Shape& face) const
  {
    return !face.IsNull() && BRepCheck_Analyzer(face, !isExaminedLater).IsValid();
  }
};

// Raises the tolerance of the vertices while it exists.
class WiderCorners
{
public:
  explicit WiderCorners(const Shapes& borders)
  {
    for (const TopoDS_Shape& corner : entitiesOf(compoundOf(borders), TopAbs_VERTEX))
      if (const double reach = BRep_Tool::Tolerance(TopoDS::Vertex(corner)); reach < kSamePlace)
      {
        m_before.emplace_back(corner, reach);
        ShapeFix_ShapeTolerance().SetTolerance(corner, kSamePlace);
      }
  }
  ~WiderCorners()
  {
    for (const auto& [corner, reach] : m_before)
      ShapeFix_ShapeTolerance().SetTolerance(corner, reach);
  }
  WiderCorners(const WiderCorners&) = delete;
  WiderCorners& operator=(const WiderCorners&) = delete;

private:
  std::vector<std::pair<TopoDS_Shape, double>> m_before;
};

// An edge with the parameters of its start and end on the surface, in the direction of its loop.
struct Border
{
  TopoDS_Edge edge;
  gp_Pnt2d start, end;
};

bool areNear(const gp_Pnt2d& one, const gp_Pnt2d& other)
{
  constexpr double kNear = 1e-3;   // far less than a period, far more than the inaccuracy of pcurves
  return one.Distance(other) < kNear;
}

// Returns the face on the surface of the ground that lies to the left of the borders. Null if these do not close. The face may be
// narrowed to a single vertex somewhere, so that its loop passes this twice. The parameters on the surface tell how the loop
// continues there.
TopoDS_Shape enclosedByPlaces(const TopoDS_Face& ground, const std::vector<TopoDS_Shape>& given)
{
  std::vector<Border> borders;
  for (const TopoDS_Shape& edge : given)
  {
    double from = 0, to = 0;
    const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge), ground, from, to);
    if (pcurve.IsNull())
      return {};
    if (edge.Orientation() == TopAbs_REVERSED)
      std::swap(from, to);
    borders.push_back({TopoDS::Edge(edge), pcurve->Value(from), pcurve->Value(to)});
  }
  const BRep_Builder builder;
  TopoDS_Shape whole = ground.EmptyCopied();
  while (!borders.empty())
  {
    TopoDS_Wire loop;
    builder.MakeWire(loop);
    const gp_Pnt2d start = borders.front().start;
    gp_Pnt2d here = start;
    TopoDS_Vertex corner = TopExp::FirstVertex(borders.front().edge, true);
    do
    {
      const auto next = std::find_if(borders.begin(), borders.end(), [&](const Border& border) {
        return TopExp::FirstVertex(border.edge, true).IsSame(corner) && areNear(border.start, here);
      });
      if (next == borders.end())
        return {};
      builder.Add(loop, next->edge);
      here = next->end;
      corner = TopExp::LastVertex(next->edge, true);
      borders.erase(next);
    } while (!areNear(here, start));
    loop.Closed(true);
    builder.Add(whole, loop);
  }
  return whole;
}

// Returns the face on the surface of `face` that the borders enclose. Null if they do not enclose exactly one face of the expected
// area. The face may still be invalid, which the check of the body finds.
TopoDS_Shape enclosedOn(const TopoDS_Face& face, const Shapes& borders, const Enclosed& wanted)
{
  const auto enclosed = [&]() -> TopoDS_Shape {
    BOPAlgo_BuilderFace engine;
    engine.SetFace(face);
    engine.SetShapes(listOf(borders));
    try
    {
      engine.Perform();
    }
    catch (const Standard_Failure&)   // thrown if the borders enclose nothing
    {
      return {};
    }
    if (engine.HasErrors() || engine.Areas().Extent() != 1 || !wanted.isAsLarge(engine.Areas().First()))
      return {};
    // Check that all borders are used: the engine may leave out a loop.
    const TopoDS_Shape whole = engine.Areas().First();
    return mapOf(entitiesOf(whole, TopAbs_EDGE)).Extent() == mapOf(borders).Extent() ? whole : TopoDS_Shape();
  };
  const TopoDS_Shape whole = enclosed();
  if (wanted.isValid(whole))
    return whole;
  // Where edges meet at the seam, the ends of their pcurves may differ by more than the tolerance of the vertex.
  const TopoDS_Shape withWiderCorners = [&] {
    const WiderCorners wider(borders);
    return enclosed();
  }();
  if (wanted.isValid(withWiderCorners))
    return withWiderCorners;
  // The engine mistakes a loop that passes a vertex twice for two loops.
  const TopoDS_Shape pinched = enclosedByPlaces(face, borders);
  return wanted.isValid(pinched) && wanted.isAsLarge(pinched) ? pinched : whole;
}

// True if pieces also meet at an edge that is no seam, for example where another sheet ends on a wall from rim to rim.
bool arePartedWithin(const Shapes& pieces, const TopTools_MapOfShape& needless)
{
  TopTools_DataMapOfShapeShape met;
  for (const TopoDS_Shape& piece : pieces)
    for (const TopoDS_Shape& edge : entitiesOf(piece, TopAbs_EDGE))
      if (const TopoDS_Shape* const other = met.Seek(edge); !other)
        met.Bind(edge, piece);
      else if (!needless.Contains(edge) && !isSeam(TopoDS::Edge(edge), *other, piece))
        return true;
  return false;
}

// Joins the degenerate edges at the apex of a cone to one, as most of the engine expects it. Each piece has a part of it.
Shapes withOneApexEdge(const TopoDS_Face& ground, Shapes borders)
{
  const auto degenerate = std::stable_partition(borders.begin(), borders.end(), [](const TopoDS_Shape& edge) {
    return !BRep_Tool::Degenerated(TopoDS::Edge(edge));
  });
  if (borders.end() - degenerate < 2 || BRepAdaptor_Surface(ground, false).GetType() != GeomAbs_Cone)
    return borders;
  double low = INFINITY, high = -INFINITY, sum = 0, height = 0;
  for (auto edge = degenerate; edge != borders.end(); ++edge)
  {
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) pcurve = BRep_Tool::CurveOnSurface(TopoDS::Edge(*edge), ground, first, last);
    if (pcurve.IsNull())
      return borders;
    const gp_Pnt2d start = pcurve->Value(first), end = pcurve->Value(last);
    low = std::min({low, start.X(), end.X()});
    high = std::max({high, start.X(), end.X()});
    sum += (end.X() - start.X()) * (edge->Orientation() == TopAbs_REVERSED ? -1 : 1);
    height = start.Y();
  }
  if (std::abs(std::abs(sum) - (high - low)) > kSamePlace)
    return borders;
  const TopoDS_Shape whole =
    makeDegenerateEdge(ground, TopExp::FirstVertex(TopoDS::Edge(*degenerate)), height, low, high);
  borders.erase(degenerate, borders.end());
  borders.push_back(whole.Oriented(sum > 0 ? TopAbs_FORWARD : TopAbs_REVERSED));
  return borders;
}

TopoDS_Shape wholeOf(Shapes pieces, const TopTools_MapOfShape& needless, bool overSeam, const SeamsAtVertices& seamsAt,
                     bool isExaminedLater, const TopoDS_Face& known)
{
  // A piece that was joined before may have a new surface. The piece with the most edges has the original one.
  const auto countBorders = [](const TopoDS_Shape& piece) { return entitiesOf(piece, TopAbs_EDGE).size(); };
  std::iter_swap(pieces.begin(), std::max_element(pieces.begin(), pieces.end(), [&](const auto& a, const auto& b) {
                   return countBorders(a) < countBorders(b);
                 }));
  Shapes borders, between;
  for (const TopoDS_Shape& piece : pieces)
    for (TopExp_Explorer edge(piece.Oriented(TopAbs_FORWARD), TopAbs_EDGE); edge.More(); edge.Next())
      (needless.Contains(edge.Current()) ? between : borders).push_back(edge.Current());
  const Enclosed wanted{pieces, roughAreaOf(compoundOf(pieces)), areaErrorAlong(between), isExaminedLater};
  const TopoDS_Face first = TopoDS::Face(pieces[0].Oriented(TopAbs_FORWARD));
  const auto enclosed = [&](const TopoDS_Face& ground, const Shapes& edges) {
    return enclosedOn(ground, edges, wanted);
  };
  if (!overSeam)
  {
    const TopoDS_Face ground = known.IsNull() ? first : TopoDS::Face(known.Oriented(TopAbs_FORWARD));
    lendPcurves(pieces, ground);
    return enclosed(ground, withOneApexEdge(ground, borders));
  }
  if (const BRepAdaptor_Surface round(first, false); round.GetType() == GeomAbs_Sphere)
    if (const TopoDS_Shape whole = faceOnSphere(round.Sphere(), borders, between, seamsAt.edges, enclosed);
        !whole.IsNull())
      return whole;
  if (const std::optional<WithMovedSeam> aside = withMovedSeam(pieces, needless))
    return enclosed(aside->ground, aside->borders);
  // If a face ends at an apex or pole, moving the seam does not help: the face is divided there wherever its seam lies.
  if (std::any_of(borders.begin(), borders.end(),
                  [](const TopoDS_Shape& edge) { return BRep_Tool::Degenerated(TopoDS::Edge(edge)); }))
    return {};
  if (arePartedWithin(pieces, needless))
    return {};
  return joinWithSeamAtCorner(pieces, seamsAt, enclosed);
}

// Returns the seam and the degenerate edges of a face. The engine also counts a border on the seam of the surface as closed, so the
// test is whether the loops use an edge twice.
TopTools_MapOfShape seamAndPolesOf(const TopoDS_Shape& face)
{
  TopTools_MapOfShape once, twice;
  for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
    if (BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())) || !once.Add(edge.Current()))
      twice.Add(edge.Current());
  return twice;
}

// Replaces the pieces of each group by the one face that `wholeOf` makes of them. Where it returns null, the pieces stay.
template<class WholeOf>
Outcome withWholes(const TopoDS_Shape& body, const std::vector<Shapes>& groups, const WholeOf& wholeOf)
{
  Outcome result = sameEntities(body, new BRepTools_History);
  TopTools_DataMapOfShapeShape wholes;   // the new face for the first piece of each group, null for its others
  for (const Shapes& group : groups)
  {
    const TopoDS_Shape whole = wholeOf(group);
    if (whole.IsNull())
      continue;
    for (const TopoDS_Shape& piece : group)
    {
      wholes.Bind(piece, piece.IsSame(group[0]) ? whole.Oriented(piece.Orientation()) : TopoDS_Shape());
      result.history->AddModified(piece, whole);
    }
  }
  if (!wholes.IsEmpty())
    result.shape = withReplacedFaces(body, [&](const TopoDS_Shape& face) -> Shapes {
      const TopoDS_Shape* const whole = wholes.Seek(face);
      return !whole ? Shapes{face} : whole->IsNull() ? Shapes{} : Shapes{*whole};
    });
  return result;
}

// Joins pieces with common edges. With `overSeam`, these are the edges at the seam of their surface, otherwise all others.
Outcome joinBorders(const TopoDS_Shape& body, const Shapes& given, const TopTools_MapOfShape& staying, bool overSeam,
                    const TopTools_MapOfShape& settled, bool isExaminedLater, const TopoDS_Face& ground = {})
{
  const TopTools_MapOfShape pieces = mapOf(given);
  TopTools_MapOfShape needless;
  const auto isNeedless = [&](const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other) {
    return pieces.Contains(one) && pieces.Contains(other) && !staying.Contains(edge) &&
           isSeam(edge, one, other) == overSeam && (!overSeam || haveOneSurface(one, other)) && needless.Add(edge);
  };

  Shapes ordered = entitiesOf(body, TopAbs_FACE);
  ordered.erase(
    std::remove_if(ordered.begin(), ordered.end(), [&](const auto& face) { return !pieces.Contains(face); }),
    ordered.end());
  std::vector<Shapes> groups = connectedFaces(compoundOf(ordered), isNeedless);
  SeamsAtVertices seamsAt;
  if (overSeam)
  {
    seamsAt = SeamsAtVertices(body, settled);
    TopTools_MapOfShape grouped;
    for (const Shapes& group : groups)
    {
      grouped.Unite(mapOf(group));
      needless.Unite(mapOf(apexEdgesWithin(group)));
      // The seam of a sphere, or of a torus that is covered all around, may end inside a piece.
      if (const TopoDS_Face& first = TopoDS::Face(group[0]);
          BRepAdaptor_Surface(first, false).GetType() == GeomAbs_Sphere ||
          goAroundInUAndV(group, BRep_Tool::Surface(first)))
        for (const TopoDS_Shape& piece : group)
          needless.Unite(seamAndPolesOf(piece));
    }
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      if (pieces.Contains(face) && !grouped.Contains(face))
        if (const Shapes seam = seamDividingBorder(TopoDS::Face(face), seamsAt); !seam.empty())
        {
          groups.push_back({face});
          needless.Unite(mapOf(seam));
        }
  }
  const Outcome result = withWholes(body, groups, [&](const Shapes& group) {
    return wholeOf(group, needless, overSeam, seamsAt, isExaminedLater, ground);
  });
  return isExaminedLater || result.shape.IsSame(body) ? result : acceptIfSound(result, {body});
}

// Makes one face from the pieces of a sphere. It is oriented like the first piece.
TopoDS_Shape wholeOnSphere(const Shapes& pieces, const TopTools_MapOfShape& needless, const EdgesAtVertices& edgesAt)
{
  Shapes borders, between;
  for (const TopoDS_Shape& piece : pieces)
  {
    const bool isAlike = piece.Orientation() == pieces[0].Orientation();
    for (TopExp_Explorer edge(piece.Oriented(isAlike ? TopAbs_FORWARD : TopAbs_REVERSED), TopAbs_EDGE); edge.More();
         edge.Next())
      (needless.Contains(edge.Current()) ? between : borders).push_back(edge.Current());
  }
  const gp_Sphere sphere = BRepAdaptor_Surface(TopoDS::Face(pieces[0]), false).Sphere();
  if (borders.empty())
    return BRepBuilderAPI_MakeFace(new Geom_SphericalSurface(sphere), Precision::Confusion()).Face();
  const Enclosed wanted{pieces, roughAreaOf(compoundOf(pieces)), areaErrorAlong(between), false};
  const auto enclosed = [&](const TopoDS_Face& ground, const Shapes& edges) {
    return enclosedOn(ground, edges, wanted);
  };
  return faceOnSphere(sphere, borders, between, edgesAt, enclosed, true);
}

}   // namespace

bool meetAtSeam(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other)
{
  // Planes have no seam. Skip them, because comparing two surfaces needs all edges of their faces.
  if (BRepAdaptor_Surface(one, false).GetType() == GeomAbs_Plane)
    return false;
  return haveOneSurface(one, other) && isSeam(edge, one, other);
}

std::vector<TopoDS_Shape> seamDividingBorder(const TopoDS_Face& face, const SeamsAtVertices& seamsAt)
{
  if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Sphere &&
      !goAroundInUAndV({face}, BRep_Tool::Surface(face)))
    return misplacedSeam(face, seamsAt);
  const TopTools_MapOfShape twice = seamAndPolesOf(face);
  std::vector<TopoDS_Shape> seam;
  TopTools_MapOfShape ends, endsOfSeam;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
  {
    if (twice.Contains(edge))
      seam.push_back(edge);
    (twice.Contains(edge) ? endsOfSeam : ends).Unite(mapOf(entitiesOf(edge, TopAbs_VERTEX)));
  }
  // A closed border edge needs a vertex somewhere; it is not divided by that.
  const auto isDivided = [&](const TopoDS_Shape& corner) {
    Shapes borders;
    for (const TopoDS_Shape& edge : seamsAt.edges.FindFromKey(corner))
      if (!twice.Contains(edge) && !seamsAt.movable.Contains(edge))
        borders.push_back(edge);
    return borders.size() != 1 || entitiesOf(borders[0], TopAbs_VERTEX).size() > 1;
  };
  if (std::none_of(endsOfSeam.cbegin(), endsOfSeam.cend(),
                   [&](const TopoDS_Shape& corner) { return ends.Contains(corner) && isDivided(corner); }))
    seam.clear();
  // If a border passes right through a pole, a vertex there is all that is left of the seam.
  if (const BRepAdaptor_Surface surface(face, false); surface.GetType() == GeomAbs_Sphere)
    for (const TopoDS_Shape& corner : entitiesOf(face, TopAbs_VERTEX))
    {
      const gp_Sphere sphere = surface.Sphere();
      const gp_Vec out(sphere.Location(), BRep_Tool::Pnt(TopoDS::Vertex(corner)));
      if (ends.Contains(corner) && seamsAt.edges.FindFromKey(corner).Extent() == 2 &&
          out.CrossMagnitude(sphere.Position().Direction()) < kSamePlace)
        seam.push_back(corner);
    }
  return seam;
}

Outcome joinPieces(const TopoDS_Shape& body, const Shapes& pieces, const TopTools_MapOfShape& staying,
                   bool isExaminedLater, const TopoDS_Face& ground)
{
  return joinBorders(body, pieces, staying, false, {}, isExaminedLater, ground);
}

Outcome joinOverSeams(const TopoDS_Shape& body, const Shapes& pieces, const TopTools_MapOfShape& settled,
                      bool isExaminedLater)
{
  return joinBorders(body, pieces, {}, true, settled, isExaminedLater);
}

Outcome joinOnSpheres(const TopoDS_Shape& body, const Shapes& pieces, const TopTools_MapOfShape& staying)
{
  const TopTools_MapOfShape known = mapOf(pieces);
  TopTools_MapOfShape needless;
  const std::vector<Shapes> groups =
    connectedFaces(body, [&](const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other) {
      return known.Contains(one) && known.Contains(other) && !staying.Contains(edge) && lieOnOneSphere(one, other) &&
             needless.Add(edge);
    });
  for (const Shapes& group : groups)
    for (const TopoDS_Shape& piece : group)
      needless.Unite(seamAndPolesOf(piece));
  const EdgesAtVertices edgesAt = edgesAtVertices(body);
  const Outcome result =
    withWholes(body, groups, [&](const Shapes& group) { return wholeOnSphere(group, needless, edgesAt); });
  return result.shape.IsSame(body) ? result : acceptIfSound(result, {body});
}

Outcome joinFacesOnOneSurface(const TopoDS_Shape& body, const TopTools_MapOfShape& staying)
{
  const auto isKnown = [](const TopoDS_Face& face) {
    return BRepAdaptor_Surface(face, false).GetType() <= GeomAbs_Torus;
  };
  Outcome result = sameEntities(body);
  for (const Shapes& pieces :
       connectedFaces(body, [&](const TopoDS_Edge&edge, const TopoDS_Face&one, const TopoDS_Face&other) {
         return !staying.Contains(edge) && isKnown(one) && haveOneSurface(one, other);
       }))
    if (Outcome joined = joinPieces(result.shape, pieces, staying); joined.status == Velt::Ok)
      result = then(std::move(result), std::move(joined));
  return result;
}

}   // namespace kel
