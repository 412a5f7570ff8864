/*
 * Replaces flat four-cornered faces of a body by spline patches of degree 1 without changing their
 * shape. For each face, Square finds the corners and gives the vertices of the outline places in
 * the unit square; scaled by the number of spans, these are the ends of straight pcurves on the
 * new patch. All patches and edges are made first, and only then are the faces put together from
 * them. The first face or border that does not fit ends the work with a failure.
 */
#include "quiltPatch.h"

#include "../faceLoops.h"
#include "../rebuild/rebuild.h"
#include "../shape/shapes.h"
#include "../shape/splineSurfaces.h"
#include "../shape/splines.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_Vec.hxx>

#include <algorithm>

namespace kel {

namespace {

// Maps the vertices of a flat face with four corners onto the unit square: corners to its corners, all others to its
// sides.
class Square
{
public:
  explicit Square(const TopoDS_Face& face)
  {
    const std::vector<EdgeLoop> loops = visibleLoopsOf(TopoDS::Face(face.Oriented(TopAbs_FORWARD)));
    // More than one loop, or below other than four corners, leaves m_corners empty. Then isWhole
    // is false, and neither placeOf nor surface may be called.
    if (loops.size() != 1)
      return;
    std::vector<TopoDS_Vertex> outline;
    for (const EdgeUse& use : loops[0])
      outline.push_back(use.reversed ? TopExp::LastVertex(use.edge) : TopExp::FirstVertex(use.edge));
    const size_t count = outline.size();
    const auto pointAt = [&](size_t i) { return BRep_Tool::Pnt(outline[i % count]); };
    std::vector<size_t> corners;
    // The turn is measured between the chords to both neighbours. Adding count keeps the index
    // from falling below zero at the first vertex.
    for (size_t i = 0; i < count; ++i)
      if (gp_Vec(pointAt(i + count - 1), pointAt(i)).Angle(gp_Vec(pointAt(i), pointAt(i + 1))) > kSmoothAngle)
        corners.push_back(i);
    if (corners.size() != 4)
      return;
    const gp_XY ends[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    for (size_t side = 0; side < 4; ++side)
    {
      // The last side leads past the end of the list to the first corner, hence the indices modulo
      // count. With five vertices and corners 0, 1, 3 and 4, side 1 covers vertices 1 and 2, and
      // side 3 only vertex 4.
      const size_t from = corners[side], to = side < 3 ? corners[side + 1] : corners[0] + count;
      m_corners.push_back(pointAt(from));
      for (size_t i = from; i < to; ++i)
      {
        // A vertex 3 along a side of length 4 between corners 1 and 2 has the share 0.75 and so
        // the place (1, 0.75).
        const double share = pointAt(from).Distance(pointAt(i)) / pointAt(from).Distance(pointAt(to));
        m_places.Bind(outline[i % count], ends[side] * (1 - share) + ends[(side + 1) % 4] * share);
      }
    }
  }

  bool isWhole() const { return m_corners.size() == 4; }
  gp_XY placeOf(const TopoDS_Vertex& vertex) const { return m_places.Find(vertex); }

  Handle(Geom_BSplineSurface) surface(int spans) const
  {
    SplineNumbers numbers;
    for (const int k : {0, 1})
    {
      numbers.degree[k] = 1;
      numbers.count[k] = spans + 1;
      // For 3 spans this gives the knots 0, 0, 1, 2, 3, 3. Parameters thus run from 0 to spans
      // instead of 1, which is why places are multiplied by spans for the pcurves.
      for (int i = -1; i <= spans + 1; ++i)
        numbers.knots[k].push_back(std::clamp(i, 0, spans));
    }
    for (int i = 0; i <= spans; ++i)
      for (int k = 0; k <= spans; ++k)
      {
        const double u = double(i) / spans, v = double(k) / spans;
        numbers.points.emplace_back((m_corners[0].XYZ() * (1 - u) + m_corners[1].XYZ() * u) * (1 - v) +
                                    (m_corners[3].XYZ() * (1 - u) + m_corners[2].XYZ() * u) * v);
      }
    return surfaceFrom(numbers);
  }

private:
  std::vector<gp_Pnt> m_corners;
  OfShape<gp_XY> m_places;
};

// A straight pcurve fits only an edge whose points advance in proportion to its parameter.
// Comparison with the chord rejects bent edges as well as straight ones of uneven speed.
bool runsEvenly(const TopoDS_Edge& edge)
{
  const BRepAdaptor_Curve curve(edge);
  const double first = curve.FirstParameter(), last = curve.LastParameter();
  const gp_XYZ start = curve.Value(first).XYZ(), end = curve.Value(last).XYZ();
  const auto isAt = [&](double share) {
    return curve.Value(first + (last - first) * share).IsEqual(start + (end - start) * share, kSamePlace);
  };
  return isAt(0.25) && isAt(0.5) && isAt(0.75);
}

}   // namespace

Outcome withFlatFacesAsSplines(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& flat, int spans)
{
  const BRep_Builder builder;
  Rebuild rebuild(body);
  const auto ownEdge = [&](const TopoDS_Edge& old) {
    // An edge is copied only once, so two flat faces that share it add their pcurves to the same
    // copy, and the edge of the given body gets none.
    if (!rebuild.isExchanged(old))
    {
      // EmptyCopied drops the vertices. The old ones are added again, because placeOf looks them
      // up.
      TopoDS_Shape copy = old.Oriented(TopAbs_FORWARD).EmptyCopied();
      for (TopoDS_Iterator end(old.Oriented(TopAbs_FORWARD)); end.More(); end.Next())
        builder.Add(copy, end.Value());
      rebuild.exchangeEdge(old, TopoDS::Edge(copy));
    }
    return rebuild.edgeNow(old);
  };
  OfShape<TopoDS_Face> fresh;
  for (const TopoDS_Shape& face : flat)
  {
    const Square square(TopoDS::Face(face));
    const Handle(Geom_BSplineSurface) surface = square.isWhole() ? square.surface(spans) : nullptr;
    if (surface.IsNull())
      return internalFailure("a flat face has other than four corners");
    TopoDS_Face patch;
    builder.MakeFace(patch, surface, Precision::Confusion());
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge edge = ownEdge(TopoDS::Edge(shape));
      if (!runsEvenly(edge))
        return internalFailure("a border runs unevenly along a flat face");
      double first = 0, last = 0;
      BRep_Tool::Range(edge, first, last);
      // First and last vertex follow the direction of the curve, whatever the orientation of the
      // edge in the face, so the pcurve agrees with the range.
      builder.UpdateEdge(edge,
                         straightPcurve(square.placeOf(TopExp::FirstVertex(edge)) * spans,
                                        square.placeOf(TopExp::LastVertex(edge)) * spans, first, last),
                         patch, BRep_Tool::Tolerance(edge));
    }
    fresh.Bind(face, patch);
  }
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
  {
    const std::vector<TopoDS_Shape> edges = entitiesOf(face, TopAbs_EDGE);
    const TopoDS_Face* const patch = fresh.Seek(face);
    // Neighbours of flat faces keep their surface but must take over the exchanged edges, or they
    // would no longer share them with the patches.
    if (patch || std::any_of(edges.begin(), edges.end(), [&](const auto& edge) { return rebuild.isExchanged(edge); }))
      rebuild.exchangeFace(
        face, {rebuild.withLoopsOf(TopoDS::Face(face),
                                   patch ? *patch : TopoDS::Face(face.Oriented(TopAbs_FORWARD).EmptyCopied()))});
  }
  return rebuild.build();
}

}   // namespace kel
