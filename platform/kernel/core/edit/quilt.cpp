/*
 * Moves the skin of a smooth body by a distance, point by point, and fits new splines to where the
 * points arrive. A run first checks and collects the patches, then gives the corners directions,
 * which each bent patch blends over its inside. Next come the new surfaces, then the edges, taken
 * from the borders of those surfaces or shifted along with a plane, and last the faces. Each step
 * reads what earlier ones have stored, so their order is fixed, and a step that fails ends the run
 * before a body is built.
 */
#include "quilt.h"

#include "../measure/facePatch.h"
#include "../shape/edgeSides.h"
#include "../shape/shapes.h"
#include "../spans.h"
#include "../surf/splineFaces.h"
#include "../surf/splineSurfaces.h"
#include "../tolerances.h"
#include "descent.h"
#include "newPatches.h"
#include "offsetSurface.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElSLib.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <NCollection_DataMap.hxx>
#include <Precision.hxx>
#include <TopExp.hxx>
#include <TopTools_ShapeMapHasher.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>
#include <deque>

namespace kel {

namespace {

// A face with samples of its surface and one direction for each of four corners. The directions
// start as zero vectors and are set by takeWays, so wayAt and hasWays tell nothing before that. A
// flat patch has no samples, therefore nearest must not be asked of it.
class Patch
{
public:
  explicit Patch(const TopoDS_Face& face) : m_range(face), m_spline(splineUnder(face)), m_box(boxOf(face))
  {
    constexpr int kSteps = 16;
    if (!m_spline.IsNull())
      for (const double u : m_range.samples(true, kSteps))
        for (const double v : m_range.samples(false, kSteps))
          m_places.emplace_back(m_spline->Value(u, v), gp_Pnt2d(u, v));
  }

  const TopoDS_Face& face() const { return m_range.face(); }
  const Handle(Geom_BSplineSurface) & spline() const { return m_spline; }
  bool isFlat() const { return m_spline.IsNull(); }
  double low(int direction) const { return direction == 0 ? m_range.uFirst() : m_range.vFirst(); }
  double high(int direction) const { return direction == 0 ? m_range.uLast() : m_range.vLast(); }

  // Gives a zero vector where the surface has no normal. That adds nothing to a sum over patches,
  // and it fails the test in hasWays, as 0 is not greater than 0.
  gp_Vec normal(const gp_Pnt2d& place) const
  {
    const std::optional<gp_Dir> normal = m_range.normal(place.X(), place.Y());
    return normal ? gp_Vec(*normal) : gp_Vec();
  }

  gp_Pnt2d placeOf(const gp_Pnt& point) const
  {
    if (!isFlat())
      return nearest(point);
    double u = 0, v = 0;
    // What has no spline is a plane here, because takePatches refuses other faces before it makes
    // patches. The place may lie outside the face.
    ElSLib::Parameters(m_range.surface().Plane(), point, u, v);
    return {u, v};
  }

  // The nearest point of the patch, when it is nearer than that. Beyond the borders of a flat one others are nearer.
  std::optional<gp_Pnt> foot(const gp_Pnt& of, double nearerThan) const
  {
    // The box is no farther away than the patch in it, so this spares the search for patches that
    // cannot win.
    if (m_box.Distance(Bnd_Box(of, of)) >= nearerThan)
      return {};
    const gp_Pnt2d place = placeOf(of);
    // The search on a spline stays within its range, but a plane goes on without end. So only for
    // flat patches the place is also checked against the borders of the face.
    const gp_Pnt foot = m_range.surface().Value(place.X(), place.Y());
    return foot.Distance(of) < nearerThan && (!isFlat() || m_range.contains(place)) ? std::optional(foot)
                                                                                    : std::nullopt;
  }

  // Both shares are 0 or 1 at corners.
  gp_XY sharesOf(const gp_Pnt2d& place) const
  {
    // With u from 2 to 6, u = 3 has the share 0.25.
    return {(place.X() - low(0)) / (high(0) - low(0)), (place.Y() - low(1)) / (high(1) - low(1))};
  }

  // Where a point goes changes evenly between the corners.
  void setWay(bool atEndOfU, bool atEndOfV, const gp_Vec& way) { m_ways[atEndOfU][atEndOfV] = way; }
  // The first index of m_ways is the end of u, the second that of v. The result is shorter than
  // its corners where they differ: halfway between unit vectors 60 degrees apart it has length
  // 0.87. So callers scale it or compare it with its own length.
  gp_Vec wayAt(const gp_Pnt2d& place) const
  {
    const auto [x, y] = std::pair(sharesOf(place).X(), sharesOf(place).Y());
    return (m_ways[0][0] * (1 - y) + m_ways[0][1] * y) * (1 - x) + (m_ways[1][0] * (1 - y) + m_ways[1][1] * y) * x;
  }

  // Not where it turns around more than its corners tell. The cosine of the angle to the normal is at least this.
  bool hasWays(double alike) const
  {
    // The comparison is strict, so a way of length zero fails too, as where corners were not set.
    // A flat patch has no samples and passes.
    return std::all_of(m_places.begin(), m_places.end(), [&](const auto& place) {
      const gp_Vec way = wayAt(place.second);
      return way.Dot(normal(place.second)) > alike * way.Magnitude();
    });
  }

  // Itself and those that it meets, at least in a corner.
  std::vector<const Patch*> around;

private:
  // Newton's method on the squared distance, from the nearest sample. It ends when a step becomes
  // tiny against the range, or after kSteps, halved steps included.
  gp_Pnt2d nearest(const gp_Pnt& to) const
  {
    constexpr int kSteps = 20;
    constexpr double kFootFound = 1e-7;   // the distance is then exact to the square of that
    const auto start = std::min_element(m_places.begin(), m_places.end(), [&](const auto& one, const auto& other) {
      return one.first.SquareDistance(to) < other.first.SquareDistance(to);
    });
    double place[2] = {start->second.X(), start->second.Y()}, last[2] = {place[0], place[1]};
    double moved = 1, least = INFINITY;
    for (int i = 0; i < kSteps && moved > kFootFound; i++)
    {
      gp_Pnt foot;
      gp_Vec along[2], bend[2], twist;
      m_range.surface().D2(place[0], place[1], foot, along[0], along[1], bend[0], bend[1], twist);
      const gp_Vec gap(foot, to);
      // Goes back halfway to the last place that was accepted, and again if need be: from 0.2 a
      // step to 0.6 is cut to 0.4, then to 0.3. Since least is kept, the accepted distances do not
      // grow.
      if (gap.Magnitude() > least)   // the step was too long
      {
        for (const int k : {0, 1})
          place[k] = (place[k] + last[k]) / 2;
        moved /= 2;
        continue;
      }
      least = gap.Magnitude();
      // Both are zero where the gap stands upright on the surface, which is what the search looks
      // for.
      const double pull[2] = {gap.Dot(along[0]), gap.Dot(along[1])};
      // How fast the pull changes. Where the surface bends around the point, that of a flat one leads nearer.
      double size[2], shared = 0;
      // The first round takes the curvature into account, the second leaves it out. The first is
      // kept only if its matrix is positive definite, as otherwise the step could lead to a
      // farthest point or a saddle.
      for (const double bends : {1, 0})
      {
        for (const int k : {0, 1})
          size[k] = along[k].SquareMagnitude() - bends * gap.Dot(bend[k]);
        shared = along[0].Dot(along[1]) - bends * gap.Dot(twist);
        if (size[0] > 0 && size[0] * size[1] > shared * shared)
          break;
      }
      bool stays[2];   // at the border that it would cross
      for (const int k : {0, 1})
        stays[k] = pull[k] < 0 ? place[k] <= low(k) : place[k] >= high(k);
      // With one direction held at the border, the other has to move as if alone. Without the
      // mixed term the formula below becomes pull / size for it.
      if (stays[0] || stays[1])
        shared = 0;
      const double whole = size[0] * size[1] - shared * shared;
      moved = 0;
      for (const int k : {0, 1})
      {
        last[k] = place[k];
        if (!stays[k])
          place[k] = std::clamp(place[k] + (pull[k] * size[1 - k] - pull[1 - k] * shared) / whole, low(k), high(k));
        // Measured as a share of the range, so that the limit means the same for any
        // parametrization. When both directions stay at borders this is 0 and the search ends.
        moved = std::max(moved, std::abs(place[k] - last[k]) / (high(k) - low(k)));
      }
    }
    return {place[0], place[1]};
  }

  FacePatch m_range;
  Handle(Geom_BSplineSurface) m_spline;   // null for a flat one
  Bnd_Box m_box;
  std::vector<std::pair<gp_Pnt, gp_Pnt2d>> m_places;
  gp_Vec m_ways[2][2];
};

// Serves for one run: the patches, the fresh surfaces and the rebuild fill up on the way and are
// not reset.
class Quilt
{
public:
  Quilt(const TopoDS_Shape& body, double distance, Bends bends)
    : m_body(body), m_distance(distance), m_bends(bends), m_facesAt(facesAtEdges(body)), m_rebuild(body)
  {}

  // Answers with noWay when the body is of another kind, and with failure when it is of the right
  // kind but this distance does not work out.
  Outcome moved()
  {
    if (!takePatches() || !takeWays())
      return noWay("the body is not made of smooth patches");
    // All bent patches come before the first edge, because an edge between two of them gets its
    // curve from their new surfaces.
    for (const Patch& patch : m_patches)
      if (!patch.isFlat() && !movePatch(patch))
        return failure("a face has no room at this distance");
    for (int i = 1; i <= m_facesAt.Extent(); i++)
      if (!moveEdge(TopoDS::Edge(m_facesAt.FindKey(i)), m_facesAt(i)))
        return failure("the faces would no longer meet");
    for (const Patch& patch : m_patches)
      moveFace(patch);
    return m_rebuild.build();
  }

private:
  template<class Value>
  using OfShape = NCollection_DataMap<TopoDS_Shape, Value, TopTools_ShapeMapHasher>;

  bool takePatches()
  {
    // A body of planes alone is refused in the end, even if all its edges pass.
    bool anyBent = false;
    for (const TopoDS_Shape& shape : entitiesOf(m_body, TopAbs_FACE))
    {
      const TopoDS_Face& face = TopoDS::Face(shape);
      const bool isBent = !splineUnder(face).IsNull();
      // Corners and samples are taken from the whole rectangle of u and v, so a spline that is
      // trimmed inside it cannot take part.
      if (isBent ? !fillsItsBounds(face) : BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane)
        return false;
      anyBent |= isBent;
    }
    for (int i = 1; i <= m_facesAt.Extent(); i++)
      if (!isSmooth(TopoDS::Edge(m_facesAt.FindKey(i)), m_facesAt(i)))
        return false;
    for (const TopoDS_Shape& face : entitiesOf(m_body, TopAbs_FACE))
      m_patchOf.Bind(face, &m_patches.emplace_back(TopoDS::Face(face)));
    return anyBent;
  }

  static bool isSmooth(const TopoDS_Edge& edge, const TopTools_ListOfShape& faces)
  {
    if (BRep_Tool::Degenerated(edge) || faces.Extent() > 2)
      return false;
    constexpr double kCornerKink = 0.3;   // near corners at which the mesh was pointed
    // Compares the normals in radians near both ends and in the middle of the edge. The limit of
    // 0.3, about 17 degrees, holds only at 0.1 and 0.9 of its length.
    for (const auto& [share, kink] : {std::pair(0.1, kCornerKink), {0.5, kPatchKink}, {0.9, kCornerKink}})
    {
      // When the edge is listed with one face only, both sides are asked of that face, as at the
      // seam of a closed one.
      const auto one = sideAt(TopoDS::Face(faces.First()), edge, share),
                 other = sideAt(TopoDS::Face(faces.Last()), edge, share, faces.Extent() == 1);
      if (!one || (other && one->normal.Angle(other->normal) > kink))
        return false;
    }
    return true;
  }

  // Corners go along the mean normal of the patches around, but flat ones stay flat; in tight bends they go between the sides.
  bool takeWays()
  {
    // Unique ancestors list a face once for a corner, though it reaches it by several edges.
    // Otherwise its normal would count more than once in the sum.
    TopTools_IndexedDataMapOfShapeListOfShape facesAround;
    TopExp::MapShapesAndUniqueAncestors(m_body, TopAbs_VERTEX, TopAbs_FACE, facesAround);
    OfShape<gp_Vec> ways;
    for (int i = 1; i <= facesAround.Extent(); i++)
    {
      const gp_Pnt corner = BRep_Tool::Pnt(TopoDS::Vertex(facesAround.FindKey(i)));
      gp_Vec bent, flat;
      for (const TopoDS_Shape& face : facesAround(i))
      {
        Patch& patch = *m_patchOf.Find(face);
        (patch.isFlat() ? flat : bent) += patch.normal(patch.placeOf(corner));
        // Collects for each patch all that share a corner with it, itself included. Later moved()
        // measures the distance only to these.
        for (const TopoDS_Shape& other : facesAround(i))
          if (const Patch* beside = m_patchOf.Find(other);
              std::find(patch.around.begin(), patch.around.end(), beside) == patch.around.end())
            patch.around.push_back(beside);
      }
      // As soon as a flat patch meets the corner, the bent ones have no say, since a plane stays a
      // plane only if its corners move along its own normal.
      const gp_Vec normal = (flat.Magnitude() > 0 ? flat : bent).Normalized();
      ways.Bind(facesAround.FindKey(i), m_bends == Bends::tight ? wayBetweenSides(corner, normal) : normal);
    }

    // A corner of others within the side of a patch follows the ends of that side. So they are looked at twice.
    for (int pass = 0; pass < 2; pass++)
      for (Patch& patch : m_patches)
      {
        std::vector<std::pair<TopoDS_Shape, gp_Pnt2d>> within;
        for (const TopoDS_Shape& vertex : entitiesOf(patch.face(), TopAbs_VERTEX))
        {
          const gp_Pnt2d place = patch.placeOf(BRep_Tool::Pnt(TopoDS::Vertex(vertex)));
          const gp_XY shares = patch.sharesOf(place);
          const auto isEnd = [](double share) { return std::min(share, 1 - share) < kSamePlace; };
          // A vertex at an end of both u and v sets one of the four directions; one elsewhere on a
          // bent patch waits until they are all known.
          if (isEnd(shares.X()) && isEnd(shares.Y()))
            patch.setWay(shares.X() > 0.5, shares.Y() > 0.5, ways.Find(vertex));
          else if (!patch.isFlat())
            within.emplace_back(vertex, place);
        }
        // Replaces the direction that the vertex had from its own normals. Halfway along a side it
        // becomes the mean of the two ends, so that the patches on both sides of it move alike
        // there.
        for (const auto& [vertex, place] : within)
          ways.Bind(vertex, patch.wayAt(place));
      }
    // These cosines allow about 84 degrees from the normal in tight bends and 60 otherwise.
    const double alike = m_bends == Bends::tight ? 0.1 : 0.5;
    return std::all_of(m_patches.begin(), m_patches.end(), [&](const Patch& patch) { return patch.hasWays(alike); });
  }

  // To where it leads to go on away from the nearest patches, until all are twice as far as they have to be. In a tight bend
  // that is soon its middle, and along this from there on.
  gp_Vec wayBetweenSides(const gp_Pnt& corner, const gp_Vec& normal) const
  {
    constexpr int kSteps = 32;
    constexpr double kLeastPush = 0.1;   // less is left where they face each other
    // For a distance of 2 the depth is 4 and a step 0.5. With a negative distance the walk goes
    // against the normal.
    const double depth = 2 * std::abs(m_distance), step = depth / 8, side = m_distance < 0 ? -1 : 1;
    // Starts one step off the corner, as on the skin itself the gap would have no length and so no
    // direction.
    gp_Pnt point = corner.Translated(normal * (side * step));
    for (int i = 0; i < kSteps; i++)
    {
      std::vector<gp_Vec> gaps;
      double least = INFINITY;
      for (const Patch& patch : m_patches)
        if (const std::optional<gp_Pnt> foot = patch.foot(point, least + step))
        {
          gaps.emplace_back(*foot, point);
          least = std::min(least, gaps.back().Magnitude());
        }
      gp_Vec push;
      double shares = 0;
      // The nearest patch counts with a whole step, one that is a step farther with nothing: for a
      // step of 0.5, gaps of 1.0 and 1.3 get the shares 0.5 and 0.2. The check is needed since
      // least may have shrunk after a gap was stored.
      for (const gp_Vec& gap : gaps)
        if (const double share = least + step - gap.Magnitude(); share > 0)
        {
          push += gap.Normalized() * share;
          shares += share;
        }
      // Pushes from opposite sides cancel out, and then no direction leads farther away.
      if (least > depth || push.Magnitude() <= kLeastPush * shares)
        break;
      point.Translate(push.Normalized() * step);
    }
    // Turned back to the side of the normal, because hasWays compares it with that and moved()
    // applies the sign of the distance itself.
    return gp_Vec(corner, point).Normalized() * side;
  }

  // Along its way to the distance from all around; none when it comes no farther away.
  std::optional<gp_Pnt> moved(const Patch& patch, const gp_Pnt2d& place) const
  {
    constexpr int kSteps = 30;
    constexpr double kLeastSlope = 0.03, kFarthest = 6;
    const double wanted = std::abs(m_distance);
    const gp_Pnt from = patch.spline()->Value(place.X(), place.Y());
    const gp_Vec way = patch.wayAt(place).Normalized() * (m_distance < 0 ? -1 : 1);
    double length = wanted;
    // The farthest length is six times the distance. A distance of 0 finds nothing, as the loop
    // does not begin.
    for (int i = 0; i < kSteps && length < kFarthest * wanted; i++)
    {
      const gp_Pnt point = from.Translated(way * length);
      // The starting point is on the patch and serves as the first foot; a neighbour replaces it
      // only by a nearer one.
      gp_Pnt foot = from;
      for (const Patch* beside : patch.around)
        foot = beside->foot(point, foot.Distance(point)).value_or(foot);
      // The slope is the cosine between the way and the direction from the foot, which is how fast
      // the distance grows along the way. With 2 wanted, 1.8 reached and a slope of 0.8, the
      // length grows by 0.25.
      const double reached = foot.Distance(point), slope = gp_Vec(foot, point).Dot(way) / reached;
      if (std::abs(wanted - reached) < 0.01 * Precision::Confusion())
        return point;
      // Written with a negation so that a slope that is not a number, from a point lying on its
      // foot, also ends the search.
      if (!(slope > kLeastSlope))
        return {};
      length += (wanted - reached) / slope;
    }
    return {};
  }

  bool movePatch(const Patch& patch)
  {
    constexpr int kDegree = 3;
    const int degrees[2] = {kDegree, kDegree};
    const int pieces = m_bends == Bends::tight ? 2 : 1;
    std::vector<double> knots[2];
    for (const int k : {0, 1})
    {
      // The new surface keeps the spans of the old one, split in tight bends to follow ridges. The
      // ends are then repeated for a cubic that reaches its borders: 0, 1 becomes 0, 0, 0, 0, 1,
      // 1, 1, 1.
      knots[k] = eachDivided(spansOf(GeomAdaptor_Surface(patch.spline()), k == 0, patch.low(k), patch.high(k)), pieces);
      knots[k].insert(knots[k].begin(), kDegree, patch.low(k));
      knots[k].insert(knots[k].end(), kDegree, patch.high(k));
    }
    bool hasRoom = true;
    const Handle(Geom_BSplineSurface) surface = surfaceLike(
      [&](double u, double v) {
        // After the first point without room no other is searched for. The rest are filled with
        // the origin, and the surface goes unused since the method returns false.
        const std::optional<gp_Pnt> point = hasRoom ? moved(patch, {u, v}) : std::nullopt;
        hasRoom &= point.has_value();
        return point.value_or(gp_Pnt());
      },
      degrees, knots);
    m_fresh.add(patch.face(), surface);
    return hasRoom && !surface.IsNull();
  }

  // To the border of its new surfaces, which are the same there but for what fitting leaves.
  bool moveEdge(const TopoDS_Edge& old, const TopTools_ListOfShape& faces)
  {
    double first = 0, last = 0;
    Handle(Geom_Curve) curve = BRep_Tool::Curve(old, first, last);
    // A flat neighbour decides, as its edge must stay exactly in the shifted plane. The curve
    // keeps its parameters, so first and last still hold.
    const auto flat =
      std::find_if(faces.begin(), faces.end(), [&](const auto& face) { return m_patchOf.Find(face)->isFlat(); });
    if (flat != faces.end())
      curve = Handle(Geom_Curve)::DownCast(curve->Translated(m_patchOf.Find(*flat)->normal({0, 0}) * m_distance));
    else
      curve = m_fresh.borderAt(old, faces);
    if (curve.IsNull())
      return false;
    m_fresh.exchangeEdge(old, faces, curve, first, last);
    return true;
  }

  void moveFace(const Patch& patch)
  {
    if (!patch.isFlat())
      return m_fresh.exchangeFace(patch.face());
    // The shifted plane is bounded anew after the edges have been exchanged.
    TopoDS_Face fresh;
    BRep_Builder().MakeFace(fresh, offsetSurface(patch.face(), m_distance), Precision::Confusion());
    m_rebuild.exchangeFace(patch.face(), {m_rebuild.bounded(patch.face(), fresh)});
  }

  TopoDS_Shape m_body;
  double m_distance;
  Bends m_bends;
  FacesAtEdges m_facesAt;
  Rebuild m_rebuild;
  // A deque, since m_patchOf and the lists in around point to its elements, which must not move
  // when more are added.
  std::deque<Patch> m_patches;
  OfShape<Patch*> m_patchOf;
  // Made from m_rebuild, so it has to be declared after it.
  NewPatches m_fresh{m_rebuild};   // bent ones
};

}   // namespace

Outcome parallelOfQuilt(const TopoDS_Shape& body, double distance, Bends bends)
{
  return Quilt(body, distance, bends).moved();
}

}   // namespace kel
