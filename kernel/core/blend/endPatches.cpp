/*
 * Replaces patches that a blend made at vertices and that fit badly by new fillings of the same
 * outline. withFittingPatches picks them, has a surface filled in, lays it on the patch's own
 * edges and measures the error again. The new body has to satisfy the caller and be without flaws;
 * otherwise the blend is returned as it came, with its tolerances restored. Patches bordered by an
 * edge of the original body are left alone.
 */
#include "blendSteps.h"

#include "../boolean/healing.h"
#include "../guarded.h"
#include "../rebuild/rebuild.h"
#include "../restorable.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../shape/soundness.h"
#include "../surf/patchWays.h"
#include "../tolerances.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <Precision.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <gp.hxx>
#include <gp_Ax2d.hxx>
#include <gp_Trsf2d.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

constexpr int kLooks = 64;             // samples along each edge
constexpr double kWorstShare = 1e-3;   // largest error, as a share of a blend's width or a patch's size

// Compares the curve with the surface point of the pcurve at equal parameters, at 65 places
// including both ends. The edge needs a curve and a pcurve on this face, so degenerate edges have
// to be removed before.
double missOf(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
  double first = 0, last = 0;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
  const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(edge, face, first, last);
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
  double miss = 0;
  for (int i = 0; i <= kLooks; ++i)
  {
    const double at = first + (last - first) * i / kLooks;
    const gp_Pnt2d place = path->Value(at);
    miss = std::max(miss, curve->Value(at).Distance(surface->Value(place.X(), place.Y())));
  }
  return miss;
}

double missOf(const TopoDS_Face& face)
{
  double miss = 0;
  for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    miss = std::max(miss, missOf(TopoDS::Edge(edge), face));
  return miss;
}

// Returns the borders of a patch, each with the face beside it if the two are smooth there.
std::vector<PatchBorder> bordersOf(const TopoDS_Face& patch, const FacesAtEdges& facesAt)
{
  std::vector<PatchBorder> borders;
  for (TopExp_Explorer walk(patch, TopAbs_EDGE); walk.More(); walk.Next())
  {
    PatchBorder border{TopoDS::Edge(walk.Current()), {}};
    if (BRep_Tool::Degenerated(border.edge))
      continue;
    const TopoDS_Face beside = faceAcross(facesAt, border.edge, patch);
    const auto own = sideAt(patch, border.edge);
    const auto other = beside.IsNull() ? std::nullopt : sideAt(beside, border.edge);
    // Where the normals differ more, or one of them cannot be found, the border is listed without
    // a neighbour and no smoothness is asked for.
    if (own && other && own->normal.Angle(other->normal) < kPatchKink)
      border.neighbours.push_back({TopoDS::Edge(border.edge.Reversed()), beside});
    borders.push_back(border);
  }
  return borders;
}

// Returns the patch without its degenerate edges.
TopoDS_Face withoutPoles(const TopoDS_Face& patch)
{
  Rebuild rebuild(patch);
  for (const TopoDS_Shape& edge : entitiesOf(patch, TopAbs_EDGE))
    if (BRep_Tool::Degenerated(TopoDS::Edge(edge)))
      rebuild.exchangeEdge(edge, {});
  return rebuild.withLoopsOf(patch, TopoDS::Face(patch.EmptyCopied().Oriented(TopAbs_FORWARD)));
}

// Fills the outline of a patch anew, smoothly if its corners allow it.
Outcome filled(const TopoDS_Face& patch, const FacesAtEdges& facesAt)
{
  // The first wire is the whole outline, because the caller only lets in patches with a single
  // wire.
  const TopoDS_Wire outline = TopoDS::Wire(entitiesOf(withoutPoles(patch), TopAbs_WIRE)[0]);
  std::vector<PatchBorder> borders = bordersOf(patch, facesAt);
  const Outcome smooth = guarded("patched smoothly", [&] { return smoothPatchIn(outline, borders, {}, kWorstShare); });
  if (smooth.status == Velt::Ok)
    return smooth;
  for (PatchBorder& border : borders)
    border.neighbours.clear();
  return guarded("patched", [&] { return smoothPatchIn(outline, borders, {}, kWorstShare); });
}

// Returns the patch on the surface of `filling`, whose borders are copies of the patch's own.
TopoDS_Face laidOn(const TopoDS_Face& filling, const TopoDS_Face& patch)
{
  const BRep_Builder builder;
  // The lists are paired by index, so both have to name the edges in the same order.
  const std::vector<TopoDS_Shape> edges = entitiesOf(patch, TopAbs_EDGE), copies = entitiesOf(filling, TopAbs_EDGE);
  const auto faceOn = [&](const Handle(Geom_Surface) & surface, const gp_Trsf2d& way) {
    TopoDS_Face face;
    builder.MakeFace(face, surface, Precision::Confusion());
    for (size_t i = 0; i < edges.size(); ++i)
    {
      double first = 0, last = 0;
      const Handle(Geom2d_Curve) path = BRep_Tool::CurveOnSurface(TopoDS::Edge(copies[i]), filling, first, last);
      // The patch's own edges get a further pcurve for the new surface, so they can stay shared
      // with the faces beside them.
      builder.UpdateEdge(TopoDS::Edge(edges[i]), Handle(Geom2d_Curve)::DownCast(path->Transformed(way)), face,
                         Precision::Confusion());
    }
    return Rebuild(patch).withLoopsOf(patch, face);
  };
  const Handle(Geom_Surface) surface = BRep_Tool::Surface(filling);
  const TopoDS_Face face = faceOn(surface, {});
  // If the infinite point is not outside, the loop runs the wrong way round in the parameter
  // plane.
  const BRepTopAdaptor_FClass2d sides(TopoDS::Face(face.Oriented(TopAbs_FORWARD)), Precision::PConfusion());
  if (sides.PerformInfinitePoint() == TopAbs_OUT)
    return face;
  gp_Trsf2d mirror;   // the surface is oriented the wrong way
  // Reversing U takes u to UReversedParameter(0) - u, which is a mirror at half that value. If U
  // runs from 0 to 1, the axis is at 0.5 and 0.2 becomes 0.8.
  mirror.SetMirror(gp_Ax2d({surface->UReversedParameter(0) / 2, 0}, gp::DY2d()));
  return faceOn(surface->UReversed(), mirror);
}

// True if a patch passes through a face beside it. This can happen where the patch runs out in a tip.
bool passesNeighbours(const TopoDS_Face& patch, const FacesAtEdges& facesAt)
{
  std::vector<TopoDS_Shape> faces = {patch};
  for (const TopoDS_Shape& edge : entitiesOf(patch, TopAbs_EDGE))
    if (const TopoDS_Face beside = faceAcross(facesAt, TopoDS::Edge(edge), patch); !beside.IsNull())
      faces.push_back(beside);
  return crossesItself(compoundOf(faces), kBlendMargin);
}

}   // namespace

Outcome withFittingPatches(const TopoDS_Shape& body, Outcome blended, double width,
                           const std::function<bool(const TopoDS_Shape& blended)>& isWanted)
{
  const FacesAtEdges facesAt = facesAtEdges(blended.shape);
  Rebuild rebuild(blended.shape);
  std::vector<TopoDS_Face> fresh;
  const TopTools_MapOfShape old = mapOf(entitiesOf(body, TopAbs_EDGE));   // these must not change
  for (const Made& made : blended.made)
  {
    if (made.sources[0].ShapeType() != TopAbs_VERTEX || made.what.NbChildren() != 1 ||
        BRepAdaptor_Surface(TopoDS::Face(made.what), false).GetType() != GeomAbs_BSplineSurface)
      continue;
    const TopoDS_Face& patch = TopoDS::Face(made.what);
    // Poles have no curve that missOf could measure.
    const TopoDS_Face bounded = withoutPoles(patch);
    const std::vector<TopoDS_Shape> edges = entitiesOf(bounded, TopAbs_EDGE);
    // With a width of 2, an error of 0.002 or more calls for a new patch; below that, only one
    // that passes through a neighbour does. Edges of the body rule a patch out because laidOn
    // writes to its edges.
    if (edges.size() < 3 || old.HasIntersection(mapOf(edges)) ||
        (missOf(bounded) < kWorstShare * width && !passesNeighbours(patch, facesAt)))
      continue;
    const Outcome better = filled(patch, facesAt);
    if (better.status != Velt::Ok)
      continue;
    const TopoDS_Face face = laidOn(TopoDS::Face(entitiesOf(better.shape, TopAbs_FACE)[0]), bounded);
    if (missOf(face) > kWorstShare * width)
      continue;
    rebuild.exchangeFace(patch, {face});
    fresh.push_back(face);
  }
  if (fresh.empty())
    return blended;
  Outcome exchanged = rebuild.build();
  if (!isWanted(exchanged.shape))
    return blended;
  // The blend is copied here, not moved, because it is still returned if a flaw turns up below.
  Outcome result = then(blended, std::move(exchanged));

  // The edges and vertices of the new patches are new as well. Reduce their tolerances to what they need now.
  const Restorable before(compoundOf({fresh.begin(), fresh.end()}));
  const FacesAtEdges now = facesAtEdges(result.shape);
  for (const TopoDS_Face& face : fresh)
    for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
    {
      double miss = 0;
      // The tolerance has to cover the gap to each face at the edge, the neighbour as well as the
      // new patch.
      for (const TopoDS_Shape& side : now.FindFromKey(edge))
        miss = std::max(miss, missOf(TopoDS::Edge(edge), TopoDS::Face(side)));
      // The factor 2 leaves room for larger errors between the samples: a miss of 1e-5 gives 2e-5,
      // and none at all gives 1e-7.
      ShapeFix_ShapeTolerance().SetTolerance(edge, std::max(2 * miss, Precision::Confusion()), TopAbs_EDGE);
    }
  // Vertices follow the edges, because the tolerance of a vertex must not be below that of its
  // edges.
  reduceVertexTolerances(result.shape, {body});
  if (flawOf(result.shape, {body}).empty())
    return result;
  // The tolerances were changed in edges that the old blend shares, so they are put back before it
  // is returned.
  before.restore();
  return blended;
}

}   // namespace kel
