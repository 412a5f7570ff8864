/*
 * Cuts faces that turn by more than a full turn into shorter pieces, and makes whole faces of them
 * again after an operation. The angle is measured by sampling tangents, first to pick the faces
 * and then, more finely, to place the cuts. The division keeps a history from old shapes to their
 * parts, from which the edges created by the cuts are found. Rejoining first tries to put back the
 * original faces, which works only if no piece was changed. Otherwise it links the two histories,
 * joins the pieces face by face and fails if an edge of a cut is left.
 */
#include "windings.h"

#include "../join/pieceJoin.h"
#include "../shape/pieces.h"
#include "../shape/shapes.h"
#include "../spans.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Precision.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeUpgrade_FaceDivide.hxx>
#include <ShapeUpgrade_ShapeDivide.hxx>
#include <TColStd_HSequenceOfReal.hxx>
#include <TopTools_DataMapOfShapeShape.hxx>
#include <TopoDS.hxx>
#include <gp_Vec.hxx>

#include <algorithm>
#include <cmath>

namespace kel {
namespace {

// Returns the total angle by which an isoparametric curve through the middle of a surface turns between these
// parameters.
double turnAlong(const Adaptor3d_Surface& surface, bool isU, const std::vector<double>& places)
{
  const double middle = isU ? (surface.FirstVParameter() + surface.LastVParameter()) / 2
                            : (surface.FirstUParameter() + surface.LastUParameter()) / 2;
  double turned = 0;
  gp_Vec before;
  for (const double place : places)
  {
    const auto [point, u, v] = tangentPlaneAt(surface, isU ? place : middle, isU ? middle : place);
    const gp_Vec way = isU ? u : v;
    // The tangent vanishes where the surface is degenerate, and gp_Vec::Angle throws for a null
    // vector. Such places are skipped, and the next angle is taken from the last usable direction.
    if (way.Magnitude() <= gp::Resolution())
      continue;
    if (before.Magnitude() > gp::Resolution())
      turned += before.Angle(way);
    before = way;
  }
  return turned;
}

// True if a face makes more than one full turn in u or v.
bool winds(const TopoDS_Face& face)
{
  const BRepAdaptor_Surface surface(face);
  const auto windsAlong = [&](bool isU) {
    std::vector<double> places = eachDivided(spansOf(surface, isU), 4);
    places.pop_back();   // a closed surface has made one full turn there
    return turnAlong(surface, isU, places) > 2 * M_PI;
  };
  // The enumeration lists plane, cylinder, cone, sphere and torus first, so the comparison
  // excludes them all before anything is sampled.
  return surface.GetType() > GeomAbs_Torus && surface.GetType() != GeomAbs_SurfaceOfRevolution &&
         (windsAlong(true) || windsAlong(false));
}

class Cutter : public ShapeUpgrade_SplitSurface
{
public:
  explicit Cutter(double piece) : m_piece(piece) {}   // largest angle by which a piece may turn

  void Compute(bool segment) override
  {
    ShapeUpgrade_SplitSurface::Compute(segment);
    // Only spline surfaces get cuts; others keep the split values of the base class.
    if (Handle(Geom_BSplineSurface)::DownCast(mySurface).IsNull())
      return;
    cut(true, *myUSplitValues);
    cut(false, *myVSplitValues);
  }

private:
  // Divides one direction of the surface if it makes more than a full turn. A closed surface makes just one.
  void cut(bool isU, TColStd_SequenceOfReal& bounds) const
  {
    constexpr int kSamples = 400;
    // More than a full turn, so that a closed surface, whose samples here include the end, is not
    // cut. A face that turns by 2.1 * pi passes winds() but stays whole.
    constexpr double kWinding = 2.2 * M_PI;
    constexpr double kAside = 0.37;   // as a share of a piece; keeps cuts away from round angles, where seams lie
    // A direction that already has cuts between its bounds is left alone.
    if (bounds.Length() != 2)
      return;
    const double first = bounds.First(), length = bounds.Last() - first;
    const GeomAdaptor_Surface surface(mySurface, myUSplitValues->First(), myUSplitValues->Last(),
                                      myVSplitValues->First(), myVSplitValues->Last());
    const double turned = turnAlong(surface, isU, eachDivided({first, bounds.Last()}, kSamples));
    // The first piece is shorter than the others by kAside. Three turns with pieces of up to one
    // turn give ceil(3 + 0.37) = 4 pieces, with cuts after about 0.52, 1.35 and 2.17 turns. Adding
    // kAside before rounding up keeps the longer pieces, here 3 / 3.63 = 0.83 turns, within
    // m_piece if the surface turns evenly.
    const int pieces = turned > kWinding ? int(std::ceil(turned / m_piece + kAside)) : 1;
    for (int i = 1; i < pieces; ++i)
      bounds.InsertBefore(bounds.Length(), first + length * (i - kAside) / (pieces - kAside));
  }

  double m_piece;
};

// Puts a part of an edge on the curve of the whole edge again, so that the parts can be joined. Does nothing if the two
// curves differ.
void takeCurveOf(const TopoDS_Edge& whole, const TopoDS_Edge& part)
{
  double first = 0, last = 0;
  const Handle(Geom_Curve) own = BRep_Tool::Curve(part, first, last);
  double start = 0, end = 0;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(whole, start, end);
  // The part keeps its parameters, so the curves must agree at equal parameters. This is tested at
  // the middle only, after the range has been found to lie within that of the whole edge.
  const double middle = (first + last) / 2;
  if (own.IsNull() || curve.IsNull() || first < start - Precision::PConfusion() ||
      last > end + Precision::PConfusion() ||
      own->Value(middle).Distance(curve->Value(middle)) > Precision::Confusion())
    return;
  const BRep_Builder builder;
  builder.UpdateEdge(part, curve, BRep_Tool::Tolerance(part));
  // Limits the whole curve to the part again. The last argument restricts this to the curve in
  // space and leaves the ranges of the curves on the faces as they are.
  builder.Range(part, first, last, true);
}

// Returns the result with each divided face as it was. Null if any piece of such a face has changed.
TopoDS_Shape withFacesBack(const TopoDS_Shape& result, const TopoDS_Shape& body, BRepTools_History& parting)
{
  TopTools_DataMapOfShapeShape wholes;
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    for (const TopoDS_Shape& piece : parting.Modified(face))
      wholes.Bind(piece, face);
  int untouched = 0;
  TopTools_MapOfShape back;
  const TopoDS_Shape whole = withReplacedFaces(result, [&](const TopoDS_Shape& piece) -> std::vector<TopoDS_Shape> {
    const TopoDS_Shape* const face = wholes.Seek(piece);
    if (!face)
      return {piece};
    ++untouched;
    // The first piece that is met brings back the whole face, with the orientation of that piece;
    // the others vanish.
    return back.Add(*face) ? std::vector{face->Oriented(piece.Orientation())} : std::vector<TopoDS_Shape>();
  });
  // If a face was cut into four pieces and the operation changed or removed one, only three are
  // counted and the result is null.
  return untouched == wholes.Extent() ? whole : TopoDS_Shape();
}

}   // namespace

Outcome divideFaces(const TopoDS_Shape& shape, const Handle(ShapeUpgrade_SplitSurface) & tool)
{
  const Handle(ShapeUpgrade_FaceDivide) faces = new ShapeUpgrade_FaceDivide;
  faces->SetSplitSurfaceTool(tool);
  ShapeUpgrade_ShapeDivide division(shape);
  division.SetSplitFaceTool(faces);
  Outcome divided;
  divided.shape = shape;
  if (!division.Perform())
    return divided;
  divided.shape = division.Result();
  divided.history = new BRepTools_History;
  // A face next to a divided one may be listed too, because dividing a common edge replaces it as
  // well.
  for (const TopAbs_ShapeEnum kind : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX})
    for (const TopoDS_Shape& old : entitiesOf(shape, kind))
      if (const TopoDS_Shape now = division.GetContext()->Apply(old); !now.IsNull() && !now.IsSame(old))
        for (const TopoDS_Shape& part : entitiesOf(now, kind))
          divided.history->AddModified(old, part);
  return divided;
}

WindingDivision::WindingDivision(const TopoDS_Shape& body, const TopoDS_Shape& other) : m_body(body)
{
  // Set first, so that divided() returns the body after each early return.
  m_divided.shape = body;
  std::vector<TopoDS_Shape> faces = entitiesOf(body, TopAbs_FACE);
  faces.erase(std::remove_if(faces.begin(), faces.end(), [](const auto& face) { return !winds(TopoDS::Face(face)); }),
              faces.end());
  if (faces.empty() || mapOf(faces).HasIntersection(mapOf(entitiesOf(other, TopAbs_FACE))))
    return;
  m_divided = divideFaces(body, new Cutter(2 * M_PI));
  if (m_divided.history.IsNull())
    return;
  // Starts with all edges of the divided body and removes the old ones and their parts. What
  // remains was created inside faces by the cuts.
  m_cuts = mapOf(entitiesOf(m_divided.shape, TopAbs_EDGE));
  for (const TopoDS_Shape& edge : entitiesOf(body, TopAbs_EDGE))
  {
    m_cuts.Remove(edge);
    for (const TopoDS_Shape& part : m_divided.history->Modified(edge))
      m_cuts.Remove(part);
  }
}

Outcome WindingDivision::rejoined(Outcome result) const
{
  if (m_cuts.IsEmpty())
    return result;
  if (const TopoDS_Shape whole = withFacesBack(result.shape, m_body, *m_divided.history); !whole.IsNull())
  {
    result.shape = whole;
    return result;
  }
  // Edges that may stay: all those of the result except the cuts and what the operation made of
  // them.
  TopTools_MapOfShape others = mapOf(entitiesOf(result.shape, TopAbs_EDGE));
  for (TopTools_MapOfShape::Iterator cut(m_cuts); cut.More(); cut.Next())
  {
    others.Remove(cut.Value());
    for (const TopoDS_Shape& part : result.history->Modified(cut.Value()))
      others.Remove(part);
  }
  // From here on the history leads from the undivided body to the result. The loop above has to
  // run earlier, because it asks for edges of the divided body.
  result = then(m_divided, std::move(result));
  for (const TopoDS_Shape& edge : entitiesOf(m_body, TopAbs_EDGE))
    for (const TopoDS_Shape& part : result.history->Modified(edge))
      takeCurveOf(TopoDS::Edge(edge), TopoDS::Edge(part));
  // Each join extends the history, so the next face finds its current pieces. The list is a copy,
  // as the result is replaced meanwhile.
  for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
    if (const TopTools_ListOfShape pieces = result.history->Modified(face); pieces.Extent() > 1)
      result = then(result, joinPieces(result.shape, {pieces.begin(), pieces.end()}, others, true, TopoDS::Face(face)));
  const std::vector<TopoDS_Shape> left = entitiesOf(result.shape, TopAbs_EDGE);
  return std::all_of(left.begin(), left.end(), [&](const TopoDS_Shape& edge) { return others.Contains(edge); })
           ? result
           : internalFailure("a face that winds stays in pieces");
}

TopoDS_Shape divideWindingFaces(const TopoDS_Shape& shape)
{
  // Pieces turn by at most 0.35 of a turn, but only faces beyond the limit in Cutter are cut. The
  // history is dropped, so these pieces cannot be rejoined.
  return divideFaces(shape, new Cutter(0.7 * M_PI)).shape;
}

}   // namespace kel
