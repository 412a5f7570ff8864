/*
 * Lets an edit work on faces or edges that have fillets beside them. The fillets are recognized by
 * their form and by how smoothly they meet their neighbours, taken away, and rounded again once
 * the edit has been done on the sharp body. For that each fillet remembers the faces it lay
 * between and a place near its edge, and the history of each step leads from the old faces to
 * those that now stand for them. Fillets that run over others come later, and in the end the
 * history links old fillets with new ones.
 */
#include "reblend.h"

#include "../shape/edgeSides.h"
#include "blends.h"
#include "collisions.h"
#include "descent.h"
#include "removal.h"
#include "resurface.h"
#include "roundForm.h"
#include "skins.h"

#include "../attempts.h"
#include "../measure/facePatch.h"
#include "../measure/nearest.h"
#include "../shape/places.h"
#include "../shape/shapes.h"
#include "../surf/splineFaces.h"
#include "../surf/wires.h"
#include "../tolerances.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <optional>

namespace kel {

namespace {

struct Ring
{
  gp_Ax1 axis;
  double tube;
};

// Also of what is left of a ring that has no hole: an arc turned about its axis.
std::optional<Ring> ringOf(const BRepAdaptor_Surface& surface)
{
  if (surface.GetType() == GeomAbs_Torus)
    return Ring{surface.Torus().Axis(), surface.Torus().MinorRadius()};
  // An arc turned about an axis has the form of a ring as well, with the radius of the arc as that
  // of the tube.
  if (surface.GetType() == GeomAbs_SurfaceOfRevolution && surface.BasisCurve()->GetType() == GeomAbs_Circle)
    return Ring{surface.AxeOfRevolution(), surface.BasisCurve()->Circle().Radius()};
  return {};
}

}   // namespace

// Tells the long borders of a rounding, where it touches the faces beside it, from the ends where
// it stops. Other faces have no long borders, so the answer for a plane without a round form is
// no.
bool roundsAlong(const FacesAtEdges& facesAt, const TopoDS_Face& face, const TopoDS_Edge& edge)
{
  const BRepAdaptor_Surface surface(face, false);
  const BRepAdaptor_Curve border(edge);
  // The straight lines on a cylinder run along its axis; its ends are arcs or other curves.
  if (surface.GetType() == GeomAbs_Cylinder)
    return border.GetType() == GeomAbs_Line;
  if (const std::optional<RoundForm> form = roundFormOf(facesAt, face))
  {
    // A negative bound means that the edge lies on no border of the range. Bounds 0 and 1 are the
    // long ones when the arc runs across u, the others when it runs across v.
    const int bound = boundOf(edge, face);
    return bound >= 0 && (bound < 2) == form->acrossU;
  }
  const std::optional<Ring> ring = ringOf(surface);
  // The first test asks whether the centre of the circle lies on the axis of the ring, the second
  // whether the circle turns about it, in either sense. The arcs at the ends of a ring fail, as
  // they turn about the tube.
  return ring && border.GetType() == GeomAbs_Circle &&
         ring->axis.IsCoaxial(gp_Ax1(border.Circle().Location(), ring->axis.Direction()), Precision::Angular(),
                              Precision::Confusion()) &&
         ring->axis.IsParallel(border.Circle().Axis(), Precision::Angular());
}

namespace {

// The radius of a face that may have rounded an edge.
std::optional<double> radiusOf(const FacesAtEdges& facesAt, const TopoDS_Face& face)
{
  // A radius alone does not make a fillet, as a bore has one too. Callers also look at how many
  // faces it lies between.
  const BRepAdaptor_Surface surface(face, false);
  if (surface.GetType() == GeomAbs_Cylinder)
    return surface.Cylinder().Radius();
  if (const std::optional<RoundForm> form = roundFormOf(facesAt, face))
    return form->radius;
  const std::optional<Ring> ring = ringOf(surface);
  return ring ? std::optional(ring->tube) : std::nullopt;
}

// Patches that a spline fills between others, and fillets of free form, are smooth to some hundredths.
bool goOnNearly(const TopoDS_Face& one, const TopoDS_Face& other, const TopoDS_Edge& edge)
{
  // If the normal on either side cannot be found, the faces do not count as going on.
  const auto here = sideAt(one, edge), there = sideAt(other, edge);
  return here && there && here->normal.Angle(there->normal) < kPatchKink;
}

// The face across the edge if the two continue each other, otherwise a null face. The wider
// tolerance is allowed only when one of the two has a round form, so that a slight kink between
// ordinary faces still counts as an edge.
TopoDS_Face smoothNeighbour(const FacesAtEdges& facesAt, const TopoDS_Shape& shape, const TopoDS_Edge& edge)
{
  const TopoDS_Face face = TopoDS::Face(shape), next = faceAcross(facesAt, edge, face);
  const bool goesOn =
    !next.IsNull() && (meetSmoothly(face, next, edge) ||
                       (goOnNearly(face, next, edge) && (roundFormOf(facesAt, face) || roundFormOf(facesAt, next))));
  return goesOn ? next : TopoDS_Face();
}

// The faces between which this one may be a fillet.
Shapes betweenWhich(const FacesAtEdges& facesAt, const TopoDS_Face& fillet)
{
  // Holds one entry for each long border with a smooth neighbour. A strip between a top and a side
  // gives two, as the arcs at its ends are passed over; callers take exactly two as the sign of a
  // plain fillet.
  Shapes between;
  for (const TopoDS_Shape& edge : entitiesOf(fillet, TopAbs_EDGE))
    if (const TopoDS_Face next = smoothNeighbour(facesAt, fillet, TopoDS::Edge(edge));
        !next.IsNull() && roundsAlong(facesAt, fillet, TopoDS::Edge(edge)))
      between.push_back(next);
  return between;
}

// Where one of some faces meets one of others, nearest to a place.
TopoDS_Shape nearestBetween(const std::vector<EdgeWithFaces>& edges, const Shapes& one, const Shapes& two,
                            const gp_Pnt& place)
{
  // Stays null when the two groups do not meet. Two faces may meet in several edges, for instance
  // on both sides of a slot, and the place then decides which one is meant.
  TopoDS_Shape nearest;
  double least = HUGE_VAL;
  for (const auto& [edge, a, b] : edges)
    if ((contains(one, a) && contains(two, b)) || (contains(one, b) && contains(two, a)))
      if (const double distance = nearestOn(BRepAdaptor_Curve(edge), place).distance; distance < least)
      {
        least = distance;
        nearest = edge;
      }
  return nearest;
}

// A fillet of an edge, between two faces; or of a corner, between other fillets.
struct Blend
{
  TopoDS_Face face;
  Shapes between;      // the faces that met in the edge
  Shapes beside;       // the fillets at its ends
  int round = 0;       // a fillet that runs over another one comes after it
  gp_Pnt place;        // near its edge
  TopoDS_Shape edge;   // while it is being rounded
  Shapes now;          // what stands for it again

  bool isCorner() const { return between.empty(); }

  // Other faces that go on smoothly, such as the flat sides of a slot beside its round ends, have never rounded anything.
  bool isFillet() const
  {
    // A corner has no long border with a smooth neighbour, so only its form can tell that it is
    // one. Anything else has to lie between exactly two faces.
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    return isCorner() ? type == GeomAbs_Sphere || type == GeomAbs_Torus : between.size() == 2;
  }
};

// Collects the fillets in its constructor and works through them once in run, which changes them
// on the way. A fillet is known by its face in the body at the start; what stands for it later is
// kept in `now`.
class Reblending
{
public:
  // With `all`, fillets that only run against those beside the faces take part as well.
  Reblending(const TopoDS_Shape& body, const Shapes& faces, bool all)
    : m_body(body), m_faces(faces), m_facesAt(facesAtEdges(body)), m_all(all)
  {
    for (const TopoDS_Shape& face : faces)
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
        if (const TopoDS_Face next = smoothNeighbour(m_facesAt, face, TopoDS::Edge(edge)); !next.IsNull())
          add(next);
    // Counted by index, because lookAround may add further fillets to the list, which are then
    // visited in their turn.
    for (size_t i = 0; i < m_blends.size(); i++)
      lookAround(i);
  }

  // For a body that moves along its normals but for some faces: the fillets that are free forms or lie beside such, but for those
  // below others, and what continues them.
  Reblending(const TopoDS_Shape& body, double distance, const Shapes& still)
    : m_body(body), m_faces(still), m_facesAt(facesAtEdges(body)), m_all(true), m_growth(distance)
  {
    const auto isSpline = [](const TopoDS_Shape& face) {
      return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType() == GeomAbs_BSplineSurface;
    };
    Shapes fillets, below;
    // A face is taken when it has a radius and lies between two others, and it or one of those is
    // a spline. The faces below it are noted, so that a fillet under another one is no starting
    // point.
    for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
      if (const Shapes between = betweenWhich(m_facesAt, TopoDS::Face(face));
          between.size() == 2 && radiusOf(m_facesAt, TopoDS::Face(face)) &&
          (isSpline(face) || std::any_of(between.begin(), between.end(), isSpline)))
      {
        fillets.push_back(face);
        below.insert(below.end(), between.begin(), between.end());
      }
    // Those left out here still come in through lookAround if they continue or meet one that was
    // added.
    for (const TopoDS_Shape& face : without(fillets, below))
      add(TopoDS::Face(face));
    for (size_t i = 0; i < m_blends.size(); i++)
      lookAround(i);
  }

  // Takes all fillets away, edits the sharp body, and rounds the edges again in the order of their
  // dependence. What the edit receives are the heirs of the faces in the sharp body, not the faces
  // themselves.
  Outcome run(const FaceEdit& edit)
  {
    if (m_blends.empty())
      return noWay("no fillet lies beside the faces");
    if (m_freeCorners)
      return noWay("a corner between the fillets has a free form");
    Shapes rounds;
    for (const Blend& blend : m_blends)
    {
      // When the body moves, the radius changes by the whole distance, which fits only where both
      // sides of the fillet move. So one that touches a face that stands still is refused.
      if (!blend.isFillet() || (m_growth != 0 && !thoseIn(mapOf(m_faces), blend.between).empty()))
        return failure("a face continues its neighbour smoothly and cannot move alone");
      rounds.push_back(blend.face);
    }
    Outcome result = removeFaces(m_body, rounds);
    if (result.status != Velt::Ok)
      return failure("the fillets beside the faces cannot be taken away");
    if (!findEdges(result))
      return failure("a fillet beside the faces has no edge of its own");

    // A face has to come through the removal in one piece, since the edit is handed exactly one
    // face for each.
    Shapes now;
    for (const TopoDS_Shape& face : m_faces)
    {
      now.push_back(onlyHeir(result.history, face));
      if (now.back().IsNull())
        return failure("a face falls into pieces without the fillets beside it");
    }
    Outcome edited = edit(result.shape, asTheyStand(result.shape, now));
    if (edited.status != Velt::Ok)
      return edited;
    // The edit may have moved the edges, and later searches look for the one nearest to the place.
    // So the place is brought along to the middle of the edge as it is now. Corners and fillets
    // over others have no edge yet and keep theirs.
    for (Blend& blend : m_blends)
      if (!blend.edge.IsNull())
      {
        blend.edge = onlyHeir(edited.history, blend.edge);
        if (blend.edge.IsNull())
          return failure("an edge that was rounded is gone");
        blend.place = middleOf(TopoDS::Edge(blend.edge));
      }
    // Joined only here, as the loop above still reads the history of the edit alone.
    result = then(std::move(result), std::move(edited));

    orderRounds();
    // Each round that succeeds deals with at least one fillet, and one that finds none fails, so
    // the loop ends.
    for (int round = 0, left = int(m_blends.size()); left > 0; round++)
    {
      Outcome next = roundAgain(result, round, left);
      if (next.status != Velt::Ok)
        return next;
      result = then(std::move(result), std::move(next));
    }
    // The new faces are entered as changed forms of the old fillets, so that whoever refers to one
    // finds it again.
    for (const Blend& blend : m_blends)
      for (const TopoDS_Shape& now : blend.now)
        result.history->AddModified(blend.face, now);
    return result;
  }

private:
  // Corners between unequal fillets and those that were drawn back are filled by splines.
  bool isFreeCorner(const TopoDS_Face& face, const TopoDS_Edge& edge) const
  {
    // Surface types after the torus are those that are not elementary, such as splines. One
    // without a radius that continues the end of a fillet is a corner that cannot be rounded again
    // from edges.
    const TopoDS_Face next = faceAcross(m_facesAt, edge, face);
    return !next.IsNull() && BRepAdaptor_Surface(next, false).GetType() > GeomAbs_Torus && !radiusOf(m_facesAt, next) &&
           !roundsAlong(m_facesAt, face, edge) && goOnNearly(face, next, edge);
  }

  void add(const TopoDS_Face& face)
  {
    // Neither the faces given nor fillets already in the list are added, so the growing list comes
    // to an end.
    if (!contains(m_faces, face) && !find(face))
      m_blends.push_back({face, {}, {}, 0, {}, {}, {}});
  }

  // The pointer holds only until the next add, which may move the whole list.
  Blend* find(const TopoDS_Shape& face)
  {
    const auto found =
      std::find_if(m_blends.begin(), m_blends.end(), [&](const Blend& blend) { return blend.face.IsSame(face); });
    return found == m_blends.end() ? nullptr : &*found;
  }

  void lookAround(size_t index)
  {
    // Copied, since add may move the list while the edges are still being visited.
    const TopoDS_Face face = m_blends[index].face;
    for (const TopoDS_Shape& shape : entitiesOf(face, TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      m_freeCorners |= isFreeCorner(face, edge);
      const TopoDS_Face next = smoothNeighbour(m_facesAt, face, edge);
      if (next.IsNull())
      {
        // The edge is sharp here. A fillet on its other side takes part only with m_all, because
        // it ends against this one without continuing it.
        if (const TopoDS_Face against = faceAcross(m_facesAt, edge, face);
            m_all && !against.IsNull() && betweenWhich(m_facesAt, against).size() == 2)
          add(against);
        continue;
      }
      // A neighbour at a long border is one of the faces that were rounded. At an end it is a
      // fillet or corner that goes on from here, unless the edge is a long border of the
      // neighbour: then this face is one of those below it, and it is not added.
      if (roundsAlong(m_facesAt, face, edge))
        m_blends[index].between.push_back(next);
      else if (!roundsAlong(m_facesAt, next, edge))
      {
        add(next);
        m_blends[index].beside.push_back(next);
      }
    }
  }

  // Null both when nothing is left and when there are several, so callers treat a split like a
  // loss.
  static TopoDS_Shape onlyHeir(const Handle(BRepTools_History) & history, const TopoDS_Shape& entity)
  {
    const Shapes heirs = heirsOf(history, entity);
    return heirs.size() == 1 ? heirs[0] : TopoDS_Shape();
  }

  // Where the faces on both sides of a fillet meet, nearest to its place.
  TopoDS_Shape edgeOf(const Blend& blend, const Outcome& state, const std::vector<EdgeWithFaces>& edges)
  {
    // A side that is itself a fillet is represented by its new faces, which exist only after its
    // own round. Other sides are followed through the history.
    const auto now = [&](const TopoDS_Shape& face) {
      const Blend* other = find(face);
      return other ? other->now : heirsOf(state.history, face);
    };
    return nearestBetween(edges, now(blend.between[0]), now(blend.between[1]), blend.place);
  }

  // In the body without the fillets. Those that run over others have no edge there yet.
  bool findEdges(const Outcome& plain)
  {
    const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(plain.shape));
    for (Blend& blend : m_blends)
    {
      // The place is needed even for those that get no edge here, since roundAgain searches by it.
      const std::optional<FacePoint> middle = innerPoint(blend.face);
      if (!middle)
        return false;
      blend.place = middle->point;
      if (blend.isCorner() || find(blend.between[0]) || find(blend.between[1]))
        continue;
      blend.edge = edgeOf(blend, plain, edges);
      if (blend.edge.IsNull())
        return false;
    }
    return true;
  }

  // Fillets that continue each other are rounded together.
  void orderRounds()
  {
    // A fillet on plain faces has round 0, one that runs over it round 1, and one that continues
    // the latter is raised to 1 as well. One pass for each fillet is enough for the longest chain.
    // Where fillets lie over each other in a circle the rounds would grow on, and the fixed number
    // of passes stops that.
    for (size_t pass = 0; pass < m_blends.size(); pass++)
      for (Blend& blend : m_blends)
      {
        for (const TopoDS_Shape& face : blend.between)
          if (const Blend* below = find(face))
            blend.round = std::max(blend.round, below->round + 1);
        for (const TopoDS_Shape& face : blend.beside)
          if (const Blend* other = find(face))
            blend.round = std::max(blend.round, other->round);
      }
  }

  Outcome roundAgain(const Outcome& state, int round, int& left)
  {
    // Found anew in each round, because the previous one has replaced edges and faces of the body.
    const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(state.shape));
    std::vector<EdgeBlend> fillets;
    for (Blend& blend : m_blends)
      if (blend.round == round && !blend.isCorner())
      {
        blend.edge = edgeOf(blend, state, edges);
        if (blend.edge.IsNull())
          return failure("an edge that was rounded is gone");
        fillets.push_back({TopoDS::Edge(blend.edge), radiusNow(blend.face)});
      }
    if (fillets.empty())
      return failure("the fillets beside the faces hang together in a way that is not known");
    // All edges of the round go in together, so that they can form common corners.
    Outcome rounded = blendEdges(state.shape, fillets);
    if (rounded.status != Velt::Ok)
      return rounded;

    // This round may have trimmed or split the faces of earlier ones. The new faces are added only
    // afterwards, as they already belong to the result.
    for (Blend& blend : m_blends)
      blend.now = heirsOfAll(rounded.history, blend.now);
    std::vector<Made> strangers;
    for (const Made& made : rounded.made)
    {
      const TopoDS_Shape& source = made.sources[0];
      const auto old = std::find_if(m_blends.begin(), m_blends.end(), [&](const Blend& blend) {
        // A face made from an edge belongs to the fillet of that edge, one made from a vertex to
        // the corner where its fillets end.
        return blend.round == round && (blend.isCorner() ? isAt(blend, source) : blend.edge.IsSame(source));
      });
      // A new face from an unknown edge means that the rounding has spread to where no fillet was.
      // One from an unknown vertex is accepted and stays listed as made.
      if (old == m_blends.end() && source.ShapeType() == TopAbs_EDGE)
        return failure("the fillets beside the faces would run on along other edges");
      if (old == m_blends.end())
        strangers.push_back(made);
      else
        old->now.push_back(made.what);
    }
    rounded.made = strangers;
    // Even when the rounding succeeds, each fillet and corner of the round needs a face that
    // stands for it. Otherwise the old one would vanish without an heir.
    for (const Blend& blend : m_blends)
      if (blend.round == round)
      {
        left--;
        if (blend.now.empty())
          return failure("a fillet beside the faces would have no place");
      }
    return rounded;
  }

  // With a growth of 0.5, a radius of 3 becomes 3.5 on a fillet that bulges out and 2.5 on a
  // hollow one, so that it stays parallel to the old one. For an edit of single faces the growth
  // is 0 and the radius stays.
  double radiusNow(const TopoDS_Face& fillet) const
  {
    const std::optional<RoundForm> form = roundFormOf(m_facesAt, fillet);
    return *radiusOf(m_facesAt, fillet) + ((form ? form->bulgesOut : bulgesOut(fillet)) ? m_growth : -m_growth);
  }

  // Whether all fillets beside that of a corner end there.
  bool isAt(const Blend& corner, const TopoDS_Shape& vertex)
  {
    // Compares with the edges as they are in this round, so these have to be set before corners
    // are matched.
    return vertex.ShapeType() == TopAbs_VERTEX &&
           std::all_of(corner.beside.begin(), corner.beside.end(), [&](const TopoDS_Shape& face) {
             const Blend* blend = find(face);
             return blend && !blend->edge.IsNull() && contains(entitiesOf(blend->edge, TopAbs_VERTEX), vertex);
           });
  }

  TopoDS_Shape m_body;
  // The faces to be edited, or those that stand still when the body moves. Neither are taken for
  // fillets.
  Shapes m_faces;
  FacesAtEdges m_facesAt;
  std::vector<Blend> m_blends;
  bool m_all, m_freeCorners = false;
  double m_growth = 0;   // by which the body moves
};

// A fillet, or an edge that becomes one.
struct Rounding
{
  // For a fillet this is its face, for an edge to be rounded the edge. blendBelowOthers tells the
  // two apart by the type of shape.
  TopoDS_Shape what;
  Shapes between;   // the faces that meet in the edge
  gp_Pnt place;
  double radius;
};

std::optional<Rounding> roundingOf(const FacesAtEdges& facesAt, const TopoDS_Face& face)
{
  const Shapes between = betweenWhich(facesAt, face);
  const std::optional<double> radius = radiusOf(facesAt, face);
  const std::optional<FacePoint> middle = innerPoint(face);
  // Without exactly two sides there is no single edge that could be rounded again.
  if (!radius || !middle || between.size() != 2)
    return {};
  return Rounding{face, between, middle->point, *radius};
}

// The fillets at the ends of edges that are no wider than what these become, and all that continue them or meet them.
std::vector<Rounding> filletsAtEnds(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  Shapes edges, known;
  double widest = 0;
  for (const EdgeBlend& blend : blends)
  {
    edges.push_back(blend.edge);
    widest = std::max(widest, blend.radius);
  }
  std::vector<Rounding> fillets;
  // A face is noted as known even when it is refused, so it is judged once, with the limit that
  // applied then.
  const auto add = [&](const TopoDS_Face& face, double most) {
    if (contains(known, face))
      return;
    known.push_back(face);
    if (std::optional<Rounding> fillet = roundingOf(facesAt, face); fillet && fillet->radius < most)
      fillets.push_back(std::move(*fillet));
  };
  // Candidates touch an end of the chosen edges but have none of these edges themselves, as the
  // faces beside an edge are not fillets at its end.
  const TopTools_MapOfShape chosen = mapOf(edges), ends = mapOf(entitiesOf(compoundOf(edges), TopAbs_VERTEX));
  for (const TopoDS_Shape& face : withAnyOf(ends, entitiesOf(body, TopAbs_FACE)))
    if (!chosen.HasIntersection(mapOf(entitiesOf(face, TopAbs_EDGE))))
      add(TopoDS::Face(face), widest * (1 + kSameShare));
  // The list grows while it is walked through, so whole chains are found. From here on the radius
  // does not matter, but the faces below a fillet are left out.
  for (size_t i = 0; i < fillets.size(); i++)
    for (const TopoDS_Shape& edge : entitiesOf(fillets[i].what, TopAbs_EDGE))
      if (const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), fillets[i].what);
          !next.IsNull() && !contains(fillets[i].between, next))
        add(next, HUGE_VAL);
  return fillets;
}

// Their edges as they are now. Nothing where one is gone.
std::vector<EdgeBlend> edgesNow(const Outcome& state, const std::vector<Rounding>& roundings)
{
  const std::vector<EdgeWithFaces> edges = edgesBetween(facesAtEdges(state.shape));
  std::vector<EdgeBlend> now;
  for (const Rounding& one : roundings)
  {
    const TopoDS_Shape edge =
      nearestBetween(edges, heirsOf(state.history, one.between[0]), heirsOf(state.history, one.between[1]), one.place);
    // One missing edge empties the whole result, as rounding only some of them would lose a
    // fillet. Callers take the empty list as failure.
    if (edge.IsNull())
      return {};
    now.push_back({TopoDS::Edge(edge), one.radius});
  }
  return now;
}

}   // namespace

Outcome blendBelowOthers(const TopoDS_Shape& body, const std::vector<EdgeBlend>& blends, const Blender& blend)
{
  // These are taken away first and rounded again last, so that they run over the new blends and
  // not the other way round.
  const std::vector<Rounding> others = filletsAtEnds(body, blends);
  if (others.empty())
    return noWay("no fillet lies at the ends of the edges");
  Shapes strips;
  for (const Rounding& other : others)
    strips.push_back(other.what);
  Outcome result = soundEdit(body)(collapse(body, strips));
  if (result.status != Velt::Ok)
    return noWay("the fillets at the ends cannot be taken away");

  const FacesAtEdges facesAt = facesAtEdges(body);
  std::vector<Rounding> own;
  for (const EdgeBlend& one : blends)
  {
    // The edges must belong to the body, as the search by key demands. The faces are those before
    // the removal; edgesNow follows them through the history.
    const TopTools_ListOfShape& faces = facesAt.FindFromKey(one.edge);
    own.push_back({one.edge, {faces.First(), faces.Last()}, middleOf(one.edge), one.radius});
  }
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> again;
  // The second pass works on the result of the first and looks up its edges there.
  for (const std::vector<Rounding>* const roundings : {&std::as_const(own), &others})
  {
    const std::vector<EdgeBlend> edges = edgesNow(result, *roundings);
    if (edges.empty())
      return failure("the blend leaves nothing of another edge");
    Outcome next = blend(result.shape, edges);
    if (next.status != Velt::Ok)
      return next;
    std::vector<Made> fresh;
    for (Made& made : next.made)
    {
      const TopoDS_Shape& from = made.sources[0];
      const auto edge =
        std::find_if(edges.begin(), edges.end(), [&](const EdgeBlend& one) { return one.edge.IsSame(from); });
      // A face may also arise from an edge or vertex of a blend made in the first pass. It then
      // inherits the sources of that blend, since the caller does not know the shapes in between.
      const auto below = std::find_if(result.made.begin(), result.made.end(), [&](const Made& one) {
        return contains(entitiesOf(one.what, from.ShapeType()), from);
      });
      if (edge != edges.end())
        made.sources = {(*roundings)[size_t(edge - edges.begin())].what};
      else if (below != result.made.end())
        made.sources = below->sources;
      else if (roundings == &own)
        made.sources = {blends[0].edge};
      else
        return failure("the fillets at the ends would run on along other edges");
      // A face as source stands for a fillet that was there before. It goes into the history as
      // its changed form and is not reported as something new.
      if (made.sources[0].ShapeType() == TopAbs_FACE)
        again.emplace_back(made.sources[0], made.what);
      else
        fresh.push_back(made);
    }
    next.made = fresh;
    result = then(std::move(result), std::move(next));
  }
  for (const auto& [old, now] : again)
    result.history->AddModified(old, now);
  // Numbers the faces that share a source, as several may do after the sources were exchanged: for
  // sources A, B, A the parts are 0, 0, 1.
  for (size_t i = 0; i < result.made.size(); i++)
    result.made[i].part =
      uint32_t(std::count_if(result.made.begin(), result.made.begin() + std::ptrdiff_t(i),
                             [&](const Made& other) { return other.sources[0].IsSame(result.made[i].sources[0]); }));
  return result;
}

std::optional<FacePoint> middleOfFillet(const TopoDS_Shape& body, const TopoDS_Face& face, const gp_Pnt& near)
{
  const FacePatch patch(face);
  const std::optional<gp_Pnt2d> foot = patch.foot(near);
  const FacesAtEdges facesAt = facesAtEdges(body);
  // Nothing for faces without a radius, for those that lie between fewer than two others, and when
  // the place has no foot on the surface.
  if (!radiusOf(facesAt, face) || betweenWhich(facesAt, face).size() < 2 || !foot)
    return {};
  const std::optional<RoundForm> form = roundFormOf(facesAt, face);
  // On a cylinder u is the angle, so the arc runs across u. On a ring u turns about the axis and
  // the arc of the tube is v.
  const bool acrossU = form ? form->acrossU : patch.surface().GetType() == GeomAbs_Cylinder;
  // Across the arc the middle of the range is taken, along the fillet the foot of the place, held
  // within the range. With the arc from 0 to 1.5 and a foot at 0.2, u becomes 0.75.
  const double u =
    acrossU ? (patch.uFirst() + patch.uLast()) / 2 : std::clamp(foot->X(), patch.uFirst(), patch.uLast());
  const double v =
    acrossU ? std::clamp(foot->Y(), patch.vFirst(), patch.vLast()) : (patch.vFirst() + patch.vLast()) / 2;
  const std::optional<gp_Dir> normal = patch.normal(u, v);
  return normal ? std::optional(FacePoint{patch.surface().Value(u, v), *normal}) : std::nullopt;
}

Outcome movedBetweenBlends(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still,
                           const FaceEdit& move)
{
  // The distance also becomes the growth of the radii, and the faces in `still` are the ones
  // handed to the move.
  return Reblending(body, distance, still).run(move);
}

Outcome alsoBetweenBlends(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces, const FaceEdit& edit)
{
  // Goes from the least change to the greatest. Each way is a function, so fillets are not even
  // collected before its turn comes.
  return tryWays({{"as they are", [&] { return edit(body, faces); }},
                  {"between fillets", [&] { return Reblending(body, faces, false).run(edit); }},
                  {"with the fillets that they meet", [&] { return Reblending(body, faces, true).run(edit); }}});
}

}   // namespace kel
