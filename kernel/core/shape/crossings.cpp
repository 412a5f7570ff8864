#include "facetTree.h"
#include "shapes.h"
#include "soundness.h"
#include "tolerances.h"

#include <BOPAlgo_ArgumentAnalyzer.hxx>
#include <BVH_Traverse.hxx>
#include <Precision.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// The search for faces that cross themselves or each other. It starts from each pair of facets that are close, and steps towards a
// point where their surfaces intersect at an angle. The faces cross if this point lies inside both of them. Neighbours need no
// special treatment, because they only meet on their borders.

using Place = SearchedFace::Place;
using Polygon = std::vector<gp_Pnt>;

gp_Pnt middleOf(const Polygon& polygon)
{
  gp_XYZ sum;
  for (const gp_Pnt& point : polygon)
    sum += point.XYZ();
  return sum / double(polygon.size());
}

double doubleAreaOf(const Polygon& polygon)
{
  gp_Vec sum;
  for (size_t i = 2; i < polygon.size(); ++i)
    sum += gp_Vec(polygon[0], polygon[i - 1]).Crossed(gp_Vec(polygon[0], polygon[i]));
  return sum.Magnitude();
}

// Cuts off the part of a polygon that lies outside a plane.
void cut(Polygon& polygon, const gp_Pnt& on, const gp_Vec& inward)
{
  Polygon rest;
  for (size_t i = 0; i < polygon.size(); ++i)
  {
    const gp_Pnt &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
    const double a = gp_Vec(on, from).Dot(inward), b = gp_Vec(on, to).Dot(inward);
    if (a >= 0)
      rest.push_back(from);
    if ((a < 0) != (b < 0))
      rest.push_back(from.XYZ() + (to.XYZ() - from.XYZ()) * (a / (a - b)));
  }
  polygon.swap(rest);
}

// Returns the part of a facet that lies within `height` above or below another facet, and at most `aside` beyond its sides.
Polygon partNear(const Facet& facet, const Facet& other, double height, double aside)
{
  Polygon part;
  for (const Facet::Corner& corner : facet.corners)
    part.push_back(corner.point);
  const gp_Vec up = other.normal * height;
  cut(part, other.corners[0].point.Translated(-up), other.normal);
  cut(part, other.corners[0].point.Translated(up), -other.normal);
  for (size_t i = 0; i < 3 && !part.empty(); ++i)
  {
    const gp_Pnt &from = other.corners[i].point, &to = other.corners[(i + 1) % 3].point;
    const gp_Vec inward = other.normal.Crossed(gp_Vec(from, to)).Normalized();
    cut(part, from.Translated(inward * -aside), inward);
  }
  return part;
}

bool areWellInside(SearchedFace& one, const Place& a, SearchedFace& other, const Place& b, double sine)
{
  if (one.countBorders() > other.countBorders())   // the face with fewer edges is checked faster
    return other.isWellInside(b, sine) && one.isWellInside(a, sine);
  return one.isWellInside(a, sine) && other.isWellInside(b, sine);
}

double longerOf(double one, double other)
{
  return std::abs(one) > std::abs(other) ? one : other;
}

// True if the search finds a point where two surfaces meet at an angle, inside both faces. It starts at a place on each surface,
// and goes no farther than `farthest`.
bool crossFrom(SearchedFace& one, Place a, SearchedFace& other, Place b, double farthest)
{
  constexpr int kMostSteps = 12;
  // Much smaller than the usual tolerance. Where surfaces only touch, a tightly curved one is within the usual tolerance of the
  // other even where the angle between them is still large, which would look like a crossing.
  const double met = Precision::Confusion() / 100;
  const gp_Pnt start = a.point;
  bool hasComeBack = false;
  for (int step = 0; step < kMostSteps; ++step)
  {
    const gp_Vec along = a.normal.Crossed(b.normal), gap(a.point, b.point);
    const double sine = along.Magnitude();
    if (sine < kSmoothAngle)
      return false;
    if (gap.Magnitude() < met)
    {
      if (areWellInside(one, a, other, b, sine))
        return true;
      // A face that folds may cross itself so close to the end of its surface that the point found lies beyond it. Move the point
      // back once, along the line where both parts cross.
      if (&one != &other || hasComeBack)
        return false;
      hasComeBack = true;
      const gp_Vec direction = along / sine;
      const gp_Pnt next = a.point.Translated(
        direction * longerOf(one.distanceIntoRange(a, direction), one.distanceIntoRange(b, direction)));
      a = one.stepTowards(a, next);
      b = one.stepTowards(b, next);
      continue;
    }
    // Go to the nearest point on the line where the two tangent planes intersect.
    const gp_Vec toLine = along.Crossed(a.normal) * gap.Dot(b.normal) + along * (gap.Dot(along) / 2);
    const gp_Pnt next = a.point.Translated(toLine / (sine * sine));
    if (next.Distance(start) > farthest)
      return false;
    a = one.stepTowards(a, next);
    b = other.stepTowards(b, next);
  }
  return false;
}

// True if two faces coincide at these facets, on more than a point or a line. `touch` is twice the smallest area that counts.
bool coincide(const Facet& a, const Facet& b, double touch)
{
  constexpr double kAlongside = 0.35, kAnyAngle = 1;
  // Smallest common share of the smaller facet's area; where surfaces only touch along a line, facets share less.
  constexpr double kLeastShare = 0.1;
  if (a.face == b.face || a.normal.CrossMagnitude(b.normal) > kAlongside)
    return false;
  const Polygon part = partNear(a, b, a.maxDeviation + b.maxDeviation + Precision::Confusion(), 0);
  if (doubleAreaOf(part) < std::max(touch, kLeastShare * std::min(a.doubleArea, b.doubleArea)))
    return false;
  const auto meetAt = [&](const gp_Pnt& point) {
    const Place here = a.placeOf(point);
    Place there = b.placeOf(here.point);
    for (int step = 0; step < 3; ++step)
      there = b.face->stepTowards(there, here.point);
    return here.point.Distance(there.point) < Precision::Confusion() &&
           areWellInside(*a.face, here, *b.face, there, kAnyAngle);
  };
  const gp_Pnt middle = middleOf(part);
  return meetAt(middle) && std::all_of(part.begin(), part.end(),
                                       [&](const gp_Pnt& corner) { return meetAt((corner.XYZ() + middle.XYZ()) / 2); });
}

enum class Crossing {
  atAnAngle,
  any   // also faces that lie on each other
};

bool cross(const Facet& a, const Facet& b, Crossing kind, double touch)
{
  if (a.face == b.face && !a.face->mayCrossItself())
    return false;
  const gp_Pnt* shared = nullptr;
  for (const Facet::Corner& corner : a.corners)
    for (const Facet::Corner& there : b.corners)
      if (corner.point.IsEqual(there.point, Precision::Confusion()))
      {
        if (shared || a.face == b.face)   // neighbouring facets do not cross, but may coincide
          return kind == Crossing::any && coincide(a, b, touch);
        shared = &corner.point;
      }
  const double reach = a.maxDeviation + b.maxDeviation + Precision::Confusion();
  const Polygon part = partNear(a, b, reach, reach);
  if (part.empty() || (shared && std::all_of(part.begin(), part.end(),
                                             [&](const gp_Pnt& point) { return point.Distance(*shared) < 4 * reach; })))
    return false;
  const gp_Pnt middle = middleOf(part);
  return crossFrom(*a.face, a.placeOf(middle), *b.face, b.placeOf(middle), std::max(a.longestSide, b.longestSide)) ||
         (kind == Crossing::any && coincide(a, b, touch));
}

// Examines all pairs of facets that are close, until two cross.
class Search : public BVH_PairTraverse<double, 3, FacetTree>
{
public:
  Search(FacetTree& facets, Crossing kind, double size)
    : m_kind(kind), m_touch(4 * M_PI * Precision::Confusion() * size)
  {
    SetBVHSets(&facets, &facets);
  }

  bool RejectNode(const BVH_Vec3d& lowA, const BVH_Vec3d& highA, const BVH_Vec3d& lowB, const BVH_Vec3d& highB,
                  double&) const override
  {
    return BVH_Box<double, 3>(lowA, highA).IsOut(lowB, highB);
  }

  bool Accept(int a, int b) override
  {
    m_found = a < b && !myBVHSet1->Box(a).IsOut(myBVHSet1->Box(b)) &&
              cross(myBVHSet1->Element(a), myBVHSet1->Element(b), m_kind, m_touch);
    return m_found;
  }

  bool Stop() const override { return m_found; }

private:
  Crossing m_kind;
  // Twice the area on which a sphere as large as the body is within tolerance of a plane that it touches. Where surfaces only touch
  // in a point, the engine mistakes them for one surface on such an area.
  double m_touch;
  bool m_found = false;
};

// True if edges that bound no face cross. The engine's own check is reliable for these.
bool looseEdgesCross(const TopoDS_Shape& shape)
{
  const std::vector<TopoDS_Shape> edges = entitiesOf(shape, TopAbs_EDGE, TopAbs_FACE);
  if (edges.empty())
    return false;
  BOPAlgo_ArgumentAnalyzer analyzer;
  analyzer.SetShape1(compoundOf(edges));
  analyzer.OperationType() = BOPAlgo_UNKNOWN;
  analyzer.ArgumentTypeMode() = false;
  analyzer.SelfInterMode() = true;
  analyzer.StopOnFirstFaulty() = true;
  analyzer.Perform();
  return analyzer.HasFaulty();
}

// Returns the faces whose extents do not rule out that they cross another face or themselves. In most bodies there are none. If
// there are two shapes, faces of one are only compared with those of the other.
std::vector<TopoDS_Shape> suspectsOf(const std::vector<TopoDS_Shape>& shapes)
{
  struct Suspect
  {
    TopoDS_Shape face;
    size_t owner;
    FaceReach reach;
    bool may;
  };
  const bool isAlone = shapes.size() == 1;
  std::vector<Suspect> all;
  for (size_t owner = 0; owner < shapes.size(); ++owner)
    for (const TopoDS_Shape& face : entitiesOf(shapes[owner], TopAbs_FACE))
    {
      const FaceReach reach(TopoDS::Face(face));
      all.push_back({face, owner, reach, isAlone && reach.mayCrossItself()});
    }
  // Sort the faces by x, so that each is only compared with those that begin before it ends.
  std::sort(all.begin(), all.end(),
            [](const Suspect& a, const Suspect& b) { return a.reach.box()[0].low < b.reach.box()[0].low; });
  for (auto one = all.begin(); one != all.end(); ++one)
    for (auto other = one + 1;
         other != all.end() && other->reach.box()[0].low <= one->reach.box()[0].high + Precision::Confusion(); ++other)
      if (!(one->may && other->may) && (isAlone || (one->owner != other->owner && !one->face.IsSame(other->face))) &&
          one->reach.mayCross(other->reach))
        one->may = other->may = true;
  std::vector<TopoDS_Shape> suspects;
  TopTools_MapOfShape known;   // a face that both shapes contain is listed once
  for (const Suspect& one : all)
    if (one.may && known.Add(one.face))
      suspects.push_back(one.face);
  return suspects;
}

bool anyCross(const std::vector<TopoDS_Shape>& suspects, double size, double margin, Crossing kind)
{
  if (suspects.empty())
    return false;
  FacetTree facets(suspects, size, margin);
  return facets.Size() > 0 && Search(facets, kind, size).Select() > 0;
}

}   // namespace

bool crossesItself(const TopoDS_Shape& shape, double margin)
{
  return looseEdgesCross(shape) || anyCross(suspectsOf({shape}), sizeOf(shape), margin, Crossing::any);
}

bool crossEachOther(const TopoDS_Shape& one, const TopoDS_Shape& other, bool onlyAtAnAngle)
{
  return anyCross(suspectsOf({one, other}), sizeOf(compoundOf({one, other})), kCurveMargin,
                  onlyAtAnAngle ? Crossing::atAnAngle : Crossing::any);
}

}   // namespace kel
