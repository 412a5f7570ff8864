/*
 * Rounds edges at once with the fillets of the same radius that lie at their ends, so that the
 * corners do not depend on which came first. The fillets and the patches between them are
 * collected, starting at the ends of the edges and spreading from face to face. They are then
 * removed, the sharp edges that reappear are found by the faces that meet there, and these are
 * blended in one call with the requested ones. Finally each new face is traced back to the fillet,
 * edge or patch of the given body that it stands for, so that the history skips the sharp body in
 * between.
 */
#include "blendLimits.h"
#include "blendSteps.h"
#include "filletForm.h"

#include "../attempts.h"
#include "../measure/nearest.h"
#include "../rebuild/collisions.h"
#include "../rebuild/filletsBetweenPlanes.h"
#include "../rebuild/resurface.h"
#include "../shape/descent.h"
#include "../shape/edgeSides.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../shape/wires.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>
#include <utility>

namespace kel {

namespace {

// An existing fillet, an edge that becomes one, or a patch in a corner between fillets, which disappears together with them.
struct Rounding
{
  // A face for an existing fillet or patch, an edge for one that is to be rounded.
  TopoDS_Shape what;
  Shapes between;   // the faces that meet in the edge
  // A point inside the face, or the middle of the edge. It tells apart several edges between the
  // same two faces.
  gp_Pnt place;

  // This also holds for an edge to round whose faces were cleared, so whoever needs a patch must
  // test the type of `what` as well.
  bool isCorner() const { return between.empty(); }
};

// The constructor only collects what has to be rounded, and `run` does the work. There must be at
// least one blend, all of one radius, and each edge must have two faces.
class RoundingTogether
{
public:
  RoundingTogether(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
    : m_body(body), m_blends(blends), m_radius(blends[0].radius), m_facesAt(facesAtEdges(body))
  {
    Shapes edges;
    for (const EdgeBlend& blend : blends)
      edges.push_back(blend.edge);
    for (const TopoDS_Shape& face :
         withAnyVertexOf(mapOf(entitiesOf(compoundOf(edges), TopAbs_VERTEX)), entitiesOf(body, TopAbs_FACE)))
      add(TopoDS::Face(face));
    // `add` appends to `m_former` during this loop, so the search spreads until no new fillet is
    // found. That is why it goes by index: iterators would not survive the growth. It may pass the
    // limit, which is how `run` knows that there were too many.
    for (size_t i = 0; i < m_former.size() && m_former.size() <= kMostFormer; ++i)
      for (const TopoDS_Shape& edge : entitiesOf(m_former[i], TopAbs_EDGE))
        if (const TopoDS_Face next = faceAcross(m_facesAt, TopoDS::Edge(edge), m_former[i]); !next.IsNull())
          add(next);
    for (const EdgeBlend& blend : blends)
    {
      const TopTools_ListOfShape& faces = m_facesAt.FindFromKey(blend.edge);
      m_roundings.push_back({blend.edge, {faces.First(), faces.Last()}, middleOf(blend.edge)});
    }
    // This has to wait until all fillets are known. A face that is itself removed has no place in
    // the sharp body, so no edge could be looked up beside it, and `run` skips the entry.
    const TopTools_MapOfShape former = mapOf(m_former);
    for (Rounding& one : m_roundings)
      if (!commonShapes(former, one.between)
             .empty())   // the edge runs around the end of an existing fillet, or along it
        one.between.clear();
  }

  Outcome run(const BlendFunction& blend)
  {
    if (m_former.empty())
      return internalFailure("no fillet as wide lies at the ends of the edges");
    if (m_former.size() > kMostFormer)
      return internalFailure("too many fillets hang together");
    Outcome result = tryWays({{"strips collapsed", [&] { return collapseToEdges(m_body, m_former); }},
                              {"flat faces meet", [&] { return removeFilletsBetweenPlanes(m_body, m_former); }}},
                             editCheck(m_body));
    if (result.status != Velt::Ok)
      return internalFailure("the fillets at the ends cannot be taken away");
    const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(result.shape));
    std::vector<EdgeBlend> now;
    std::vector<const Rounding*> from;
    for (const Rounding& one : m_roundings)
      if (!one.isCorner())
      {
        // The faces have changed where the fillets were taken away, so their heirs are searched
        // for a common edge, and the one nearest to the old place is taken.
        const TopoDS_Shape edge = nearestEdgeBetween(edges, heirsOf(result.history, one.between[0]),
                                                     heirsOf(result.history, one.between[1]), one.place);
        if (edge.IsNull())
          return failure("the blend leaves nothing of another edge");
        // Two entries can lead to one sharp edge, as when a fillet and a requested edge lie in one
        // line. Fillets come first in `m_roundings`, so the fillet then remains the source. If the
        // second is a fillet too, one new face would have to stand for both.
        const bool isKnown =
          std::any_of(now.begin(), now.end(), [&](const EdgeBlend& other) { return other.edge.IsSame(edge); });
        if (isKnown && one.what.ShapeType() == TopAbs_FACE)
          return internalFailure("a fillet was divided, and each piece has a look of its own");
        if (isKnown)
          continue;   // the edge continues in an existing fillet
        // `now` and `from` grow together, so an index into one is valid for the other. Setbacks
        // are not passed on, because `blendEdges` applies them to the final result.
        now.push_back({TopoDS::Edge(edge), m_radius});
        from.push_back(&one);
      }
    Outcome next = now.empty() ? internalFailure("no edge is left") : blend(result.shape, now);
    if (next.status != Velt::Ok)
      return next;

    const Shapes corners = entitiesOf(result.shape, TopAbs_VERTEX);
    // The sources are still edges and vertices of the sharp body, which the caller does not know.
    // They are replaced by entities of `m_body` before the two steps are put together.
    for (Made& made : next.made)
    {
      const auto edge =
        std::find_if(now.begin(), now.end(), [&](const EdgeBlend& one) { return one.edge.IsSame(made.sources[0]); });
      // A vertex is the source of a patch in a corner, but an edge that is not in `now` means that
      // the blend went further than asked.
      if (edge == now.end() && made.sources[0].ShapeType() != TopAbs_VERTEX)
        return failure("the fillets at the ends would run on along other edges");
      made.sources = {edge == now.end() ? standsIn(TopoDS::Vertex(made.sources[0]), corners)
                                        : from[size_t(edge - now.begin())]->what};
    }
    result = thenRestoringFaces(std::move(result), std::move(next));
    return keepsRest(result) ? result : failure("the blend does not fit the faces beside it");
  }

private:
  static constexpr size_t kMostFormer = 200;   // more would take too long to be made again

  // Takes a face if it is a fillet as wide as the new ones with two faces beside it, or a patch in
  // a corner, which is stored without such faces. Each face is examined once, and this also ends
  // the search in the constructor.
  void add(const TopoDS_Face& face)
  {
    if (!m_known.Add(face))
      return;
    const std::optional<FilletForm> form = filletFormOf(m_facesAt, face);
    // A fillet of another radius gets no faces here, so it is not taken as a fillet.
    const Shapes between = form && isAsWide(form->radius) ? supportFacesOf(m_facesAt, face) : Shapes();
    const std::optional<FacePoint> middle = innerPoint(face);
    if (!middle || (between.size() != 2 && !isInCorner(face, form, between)))
      return;
    // Both lists are extended here and the edges to round are added later, so `m_roundings` starts
    // with the fillets and patches.
    m_former.push_back(face);
    m_roundings.push_back({face, between.size() == 2 ? between : Shapes(), middle->point});
  }

  // The tolerance grows with the radius, so small and large fillets are compared equally strictly.
  bool isAsWide(double radius) const { return std::abs(radius - m_radius) < kSameShare * m_radius; }

  // True for pieces of spheres in corners, for what is left of a fillet between others, and for patches that the engine fits where
  // convex and concave fillets meet.
  bool isInCorner(const TopoDS_Face& face, const std::optional<FilletForm>& form, const Shapes& between) const
  {
    constexpr double kMostSize = 8;   // as a share of the radius
    const BRepAdaptor_Surface surface(face, false);
    // A sphere must have the right radius. A face with the form of a fillet must have at least one
    // face beside it, and one without must be a B-spline surface.
    const bool mayBe = surface.GetType() == GeomAbs_Sphere ? isAsWide(surface.Sphere().Radius())
                       : form                              ? !between.empty()
                                                           : surface.GetType() == GeomAbs_BSplineSurface;
    // With a radius of 2, a face larger than 16 is no patch in a corner.
    if (!mayBe || sizeOf(face) > kMostSize * m_radius)
      return false;
    const bool isBall = surface.GetType() == GeomAbs_Sphere;   // other spheres may stand where fillets end
    // For a B-spline patch, the values true, true and false pass, as 2 of 3 are like the first.
    // Three times true does not, as 3 is not less than 3.
    std::vector<bool> bulgeOut;                                // one for each fillet that ends there
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      const TopoDS_Face next = faceAcross(m_facesAt, edge, face);
      const std::optional<FilletForm> fillet = next.IsNull() ? std::nullopt : filletFormOf(m_facesAt, next);
      // A neighbour counts if it is as wide and ends at this edge instead of running along it.
      if (fillet && isAsWide(fillet->radius) && !mayBeFilletAlong(m_facesAt, next, edge) &&
          (!isBall || meetNearlySmoothly(face, next, edge)))
        bulgeOut.push_back(fillet->bulgesOut);
    }
    // Between fillets that are all convex or all concave lies a sphere. Any other patch there comes from setbacks, and is left
    // alone.
    return bulgeOut.size() > 1 &&
           (isBall || form ||
            std::count(bulgeOut.begin(), bulgeOut.end(), bulgeOut[0]) < std::ptrdiff_t(bulgeOut.size()));
  }

  // Returns the source of a new patch in a corner: the patch that was there before, or else the nearest of the edges.
  TopoDS_Shape standsIn(const TopoDS_Vertex& corner, const Shapes& corners) const
  {
    const gp_Pnt place = BRep_Tool::Pnt(corner);
    // A patch belongs to this corner if no vertex of the sharp body is nearer to it. If the patch
    // is 1 away from this corner and 3 from the next, it is returned; with another vertex at 0.5
    // it is not. The corner itself is in the list as well, but is not nearer than itself.
    for (const Rounding& one : m_roundings)
      if (one.isCorner() && one.what.ShapeType() == TopAbs_FACE &&
          std::none_of(corners.begin(), corners.end(), [&](const TopoDS_Shape& other) {
            return one.place.Distance(BRep_Tool::Pnt(TopoDS::Vertex(other))) < one.place.Distance(place);
          }))
        return one.what;
    const auto distance = [&](const EdgeBlend& one) { return nearestOn(BRepAdaptor_Curve(one.edge), place).distance; };
    // There is at least one blend, so a nearest edge exists.
    return std::min_element(m_blends.begin(), m_blends.end(),
                            [&](const EdgeBlend& a, const EdgeBlend& b) { return distance(a) < distance(b); })
      ->edge;
  }

  // True if the body has only changed along the edges.
  bool keepsRest(const Outcome& result) const
  {
    // Only the requested edges add to the change that is allowed. The fillets that were made again
    // add nothing.
    BlendLimits limits(m_body);
    for (const EdgeBlend& blend : m_blends)
      limits.add(blend.edge, m_facesAt, blend.radius);
    return limits.allowAmountOfChange(m_body, result.shape);
  }

  TopoDS_Shape m_body;
  std::vector<EdgeBlend> m_blends;
  double m_radius;
  // This describes `m_body` only; once the fillets are gone, `run` needs a new map.
  FacesAtEdges m_facesAt;
  // All faces that were examined, including those that were not taken.
  TopTools_MapOfShape m_known;
  Shapes m_former;                     // fillets, and what lies between them
  std::vector<Rounding> m_roundings;   // the same, and the edges to round
};

// False for an edge that does not have exactly two faces, so after this test both `First` and
// `Last` can be relied on as different sides.
bool isSharp(const FacesAtEdges& facesAt, const TopoDS_Edge& edge)
{
  const TopTools_ListOfShape& faces = facesAt.FindFromKey(edge);
  return faces.Extent() == 2 && !meetNearlySmoothly(TopoDS::Face(faces.First()), TopoDS::Face(faces.Last()), edge);
}

// Returns the edges with those that continue them smoothly. The engine knows these as well, but may follow them forever.
std::vector<EdgeBlend> withContinuations(const TopoDS_Shape& body, const FacesAtEdges& facesAt,
                                         std::vector<EdgeBlend> blends)
{
  const EdgesAtVertices edgesAt = edgesAtVertices(body);
  TopTools_MapOfShape known;
  // The given edges are known from the start, so none is added twice, and a closed chain comes to
  // an end.
  for (const EdgeBlend& blend : blends)
    known.Add(blend.edge);
  // Edges that are added here are visited later in the same loop, so a chain is followed to its
  // end. Both tangents are taken from the shared corner, so they are opposite where one edge
  // continues the other, as (1, 0, 0) and (-1, 0, 0) are. A new edge gets the radius of the one it
  // continues.
  for (size_t i = 0; i < blends.size(); ++i)
    for (const TopoDS_Shape& corner : entitiesOf(blends[i].edge, TopAbs_VERTEX))
      for (const TopoDS_Shape& next : edgesAt.FindFromKey(corner))
        if (!known.Contains(next) && isSharp(facesAt, TopoDS::Edge(next)) &&
            tangentFromEnd(TopoDS::Edge(next), corner).IsOpposite(tangentFromEnd(blends[i].edge, corner), kSmoothAngle))
        {
          known.Add(next);
          blends.push_back({TopoDS::Edge(next), blends[i].radius});
        }
  return blends;
}

}   // namespace

// True if an edge to round, or one that continues it, touches a fillet of the same radius that is
// concave where the edge is convex, or the other way round. `blendEdges` then tries rounding all
// at once first.
bool meetsOppositeFillet(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const Shapes faces = entitiesOf(body, TopAbs_FACE);
  const std::vector<EdgeBlend> all = withContinuations(body, facesAt, blends);
  return std::any_of(all.begin(), all.end(), [&](const EdgeBlend& blend) {
    const TopTools_ListOfShape& beside = facesAt.FindFromKey(blend.edge);
    const auto one = sideAt(TopoDS::Face(beside.First()), blend.edge);
    const auto other = sideAt(TopoDS::Face(beside.Last()), blend.edge, 0.5, beside.Extent() == 1);
    if (!one || !other)
      return false;
    // On top of a box the normal is (0, 0, 1) and the side leads down, (0, 0, -1), so the product
    // is -1 and the edge is convex. At the foot of a wall the other face leads up, and the product
    // is 1.
    const bool isConvex = one->normal.Dot(other->into) < 0;
    const Shapes atEnds = withAnyVertexOf(mapOf(entitiesOf(blend.edge, TopAbs_VERTEX)), faces);
    return std::any_of(atEnds.begin(), atEnds.end(), [&](const TopoDS_Shape& face) {
      const std::optional<FilletForm> form = filletFormOf(facesAt, TopoDS::Face(face));
      return form && form->bulgesOut != isConvex && std::abs(form->radius - blend.radius) < kSameShare * blend.radius &&
             !supportFacesOf(facesAt, TopoDS::Face(face)).empty();
    });
  });
}

Outcome blendWithFillets(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const BlendFunction& blend)
{
  // The radii must be exactly equal, because the first one is used for all edges and a different
  // one would be lost.
  if (std::any_of(blends.begin(), blends.end(), [&](const EdgeBlend& one) { return one.radius != blends[0].radius; }))
    return internalFailure("the edges become fillets of several radii");
  // This comes before `RoundingTogether`, whose constructor takes the first and last face beside
  // each edge for its two sides.
  const FacesAtEdges facesAt = facesAtEdges(body);
  if (!std::all_of(blends.begin(), blends.end(), [&](const EdgeBlend& one) { return isSharp(facesAt, one.edge); }))
    return internalFailure("an edge lies between faces that go on smoothly: nothing is left to be rounded");
  return editCheck(body)(RoundingTogether(body, blends).run(blend));
}

}   // namespace kel
