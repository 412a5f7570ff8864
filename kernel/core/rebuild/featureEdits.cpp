#include "featureEdits.h"

#include "collisions.h"
#include "offsetSheets.h"
#include "offsetSurface.h"
#include "removal.h"
#include "resurface.h"

#include "../boolean/booleans.h"
#include "../budget.h"
#include "../join/cleaning.h"
#include "../planar.h"
#include "../shape/descent.h"
#include "../shape/pointsOnFaces.h"
#include "../shape/shapes.h"
#include "../solid/sheets.h"
#include "../tolerances.h"

#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

Shapes withFollowingFaces(const FacesAtEdges& facesAt, const Shapes& faces, Across corners)
{
  Shapes all = faces;
  for (size_t i = 0; i < all.size(); ++i)
    for (const TopoDS_Shape& shape : entitiesOf(all[i], TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      const TopoDS_Face next = faceAcross(facesAt, edge, all[i]);
      if (next.IsNull() || contains(all, next))
        continue;
      const auto here = sideAt(TopoDS::Face(all[i]), edge), there = sideAt(next, edge);
      if (here && there && here->normal.Dot(there->into) * (corners == Across::concaveEdges ? 1 : -1) > -kSmoothAngle)
        all.push_back(next);
    }
  return all;
}

Outcome extendedFeature(const Outcome& feature, const Shapes& faces, double reach)
{
  if (reach <= 0)
    return feature;
  const Shapes own = heirsOfAll(feature.history, faces);
  std::vector<NewSurface> lids;
  for (const TopoDS_Shape& face : entitiesOf(feature.shape, TopAbs_FACE))
    if (!contains(own, face))
    {
      lids.push_back({face, offsetSurface(TopoDS::Face(face), reach)});
      if (lids.back().surface.IsNull())
        lids.back().surface = offsetSpline(TopoDS::Face(face), reach);
      if (lids.back().surface.IsNull())
        return failure("an opening has no room");
    }
  return then(feature, editCheck(feature.shape)(resurface(feature.shape, lids)));
}

namespace {

gp_Pnt middleOf(const TopoDS_Shape& face)
{
  const Bnd_Box box = boxOf(face);
  return gp_Pnt((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
}

// True if the operation's budget allows for another step that takes as long as all steps since `since`, a value of Budget::spent().
bool isTimeForAsMuch(double since)
{
  const Budget& budget = Budget::ofOperation();
  return budget.left() > budget.spent() - since;
}

// Returns the whole solid that the surfaces of the feature enclose, if the body has only a part of it: a bore that lies half
// outside, or is in pieces because others cross it.
Outcome completed(const Outcome& feature, const Shapes& faces, double reach)
{
  constexpr size_t kMostSheets = 8;   // more of them would cross in too many places
  const double size = sizeOf(feature.shape) + 2 * reach;
  const Shapes own = heirsOfAll(feature.history, faces);
  std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> wide;   // faces, and the sheet on the whole surface of each
  Shapes sheets;
  for (const TopoDS_Shape& shape : entitiesOf(feature.shape, TopAbs_FACE))
  {
    const TopoDS_Face& face = TopoDS::Face(shape);
    const auto same = std::find_if(wide.begin(), wide.end(),
                                   [&](const auto& one) { return lieOnOneSurface(TopoDS::Face(one.first), face); });
    if (same != wide.end())
    {
      wide.emplace_back(face, same->second);
      continue;
    }
    const Handle(Geom_Surface) surface = contains(own, face) ? BRep_Tool::Surface(face) : offsetSurface(face, reach);
    if (surface.IsNull())
      continue;   // the side face of another hole that crosses the feature: the feature continues through it
    if (GeomAdaptor_Surface(surface).GetType() > GeomAbs_Torus)
      return internalFailure("a face has no more than it shows");
    const TopoDS_Face sheet = sheetAround(surface, face, face, size);
    wide.emplace_back(face, sheet);
    sheets.push_back(sheet);
    if (sheets.size() > kMostSheets)
      return internalFailure("the feature has too many faces");
  }
  Outcome all;
  all.shape = compoundOf(sheets);
  all.history = new BRepTools_History;
  for (const auto& [face, sheet] : wide)
    all.history->AddModified(face, sheet);
  Outcome solid = enclosedVolume(sheets);
  if (solid.status == Velt::Ok && entitiesOf(solid.shape, TopAbs_SOLID).size() != 1)
    return internalFailure("the surfaces of the feature enclose nothing");
  return then(feature, then(std::move(all), std::move(solid)));
}

// A feature that is edited apart from its body: taken out, changed and put back.
class Apart
{
public:
  Apart(const TopoDS_Shape& body, const Shapes& faces) : m_body(body), m_faces(faces) {}

  Outcome edited(const Shapes& meant, double reach, const FeatureEdit& edit)
  {
    const double before = Budget::ofOperation().spent();
    const Outcome own = takenOut();
    if (own.status != Velt::Ok)
      return own;
    if (!isTimeForAsMuch(before))
      return outOfTimeFailure();
    const bool isWhole = meant.size() == m_faces.size();
    // The feature may have to reach beyond its openings, or to be completed if other features cross it or the body ends there.
    return tryWays({{"standing out of its openings", [&] { return extendedFeature(own, m_faces, reach); }},
                    {"completed",
                     [&] {
                       return isWhole && reach > 0 ? completed(own, m_faces, reach)
                                                   : internalFailure("the feature stays in its place");
                     }},
                    {"as it is", [&] { return own; }}},
                   [&](const Outcome& feature) {
                     if (feature.status != Velt::Ok)
                       return feature;
                     if (!makesTheSame(feature))
                       return internalFailure("the feature does not fit where it was");
                     // A face that lies in one plane with another may not be part of the feature: removing it has only extended the
                     // other one.
                     const TopTools_MapOfShape there = mapOf(entitiesOf(feature.shape, TopAbs_FACE));
                     for (const TopoDS_Shape& face : meant)
                       if (heirsAmong(there, feature.history, face).empty())
                         return internalFailure("not all of the faces belong to the feature");
                     const Shapes faces = orientedAsIn(feature.shape, heirsOfAll(feature.history, meant));
                     Outcome changed = edit({feature.shape, faces, isWhole, m_isHole});
                     if (changed.status != Velt::Ok)
                       return changed;
                     const auto stays = [&](const TopoDS_Shape& face) {
                       const Shapes now = heirsOf(changed.history, face);
                       return std::all_of(now.begin(), now.end(), [&](const TopoDS_Shape& heir) {
                         return lieOnOneSurface(TopoDS::Face(face), TopoDS::Face(heir));
                       });
                     };
                     // Look at all faces of the feature, not only at the edited ones: a face that is shifted within its own plane
                     // stays on it, but moves those around it.
                     const Shapes all = entitiesOf(feature.shape, TopAbs_FACE);
                     return std::all_of(all.begin(), all.end(), stays)
                              ? internalFailure("nothing would move")
                              : setIn(then(feature, std::move(changed)), isWhole);
                   });
  }

private:
  Outcome takenOut()
  {
    const double before = Budget::ofOperation().spent();
    m_plain = removeFaces(m_body, m_faces);
    if (m_plain.status != Velt::Ok)
      return internalFailure(
        m_plain.why);   // for the journal only, because the user has not asked for faces to be removed
    if (!isTimeForAsMuch(before))
      return outOfTimeFailure();
    m_isHole = volumeChange(m_body, m_plain.shape) > 0;
    const Outcome feature = m_isHole ? combineInGivenPose(Combine::subtract, m_plain.shape, m_body)
                                     : combineInGivenPose(Combine::subtract, m_body, m_plain.shape);
    return feature.status == Velt::Ok && !hasEntities(feature.shape, TopAbs_SOLID)
             ? internalFailure("the faces are no feature that could be edited apart")
             : feature;
  }

  Outcome joinedWith(const TopoDS_Shape& feature) const
  {
    return combineInGivenPose(m_isHole ? Combine::subtract : Combine::unite, m_plain.shape, feature);
  }

  bool isSame(const TopoDS_Shape& one, const TopoDS_Shape& other) const
  {
    return std::abs(volumeChange(one, other)) < kSameVolume * boxVolumeOf(m_body);
  }

  bool makesTheSame(const Outcome& feature) const
  {
    const Outcome same = joinedWith(feature.shape);
    return same.status == Velt::Ok && isSame(m_body, same.shape);
  }

  // True if a flat face has moved outwards along its normal. If the body has no such face any more, this one has passed the end of
  // the body, like the floor of a pocket that is raised above its opening. A feature that moves as a whole is not tested in this
  // way, because it may also lie partly outside or within another one.
  static bool comesOut(const TopoDS_Shape& face, const Shapes& moved)
  {
    const std::optional<FacePoint> before = innerPoint(TopoDS::Face(face));
    return before && planeOf(TopoDS::Face(face)) &&
           std::any_of(moved.begin(), moved.end(), [&](const TopoDS_Shape& one) {
             const std::optional<FacePoint> now = innerPoint(TopoDS::Face(one));
             return now && gp_Vec(before->point, now->point).Dot(before->normal) > kSamePlace;
           });
  }

  Outcome setIn(const Outcome& feature, bool isWhole) const
  {
    Outcome plain = m_plain;
    plain.history = new BRepTools_History;
    if (!m_plain.history.IsNull())
      plain.history->Merge(m_plain.history);
    const Outcome set = joinedWith(feature.shape);
    if (set.status != Velt::Ok)
      return set;
    if (entitiesOf(set.shape, TopAbs_SOLID).size() != entitiesOf(m_body, TopAbs_SOLID).size())
      return failure("the feature would leave the body");

    // Of the feature, only its own faces may appear on the body, not those that joined it to the body before.
    const Shapes after = entitiesOf(set.shape, TopAbs_FACE);
    Shapes shown = heirsOfAll(set.history, entitiesOf(plain.shape, TopAbs_FACE));
    std::vector<std::pair<TopoDS_Shape, Shapes>> heirs;
    for (const TopoDS_Shape& face : m_faces)
    {
      Shapes now = commonShapes(mapOf(after), heirsOfAll(set.history, heirsOf(feature.history, face)));
      if (now.empty() && m_isHole && !isWhole && comesOut(face, heirsOf(feature.history, face)))
        return failure("a face would leave the body");
      if (now.empty())
        continue;   // the face lies outside the body, or within another feature
      shown.insert(shown.end(), now.begin(), now.end());
      heirs.emplace_back(face, std::move(now));
    }
    // If the volume is the same as without the feature, it has left the body. But if all its faces are there nevertheless, it
    // coincides with an equal feature, which is allowed.
    if (heirs.empty() || (heirs.size() < m_faces.size() && isSame(plain.shape, set.shape)))
      return failure("the feature would leave the body");
    // A face that has gone although the volume is what it was has only joined another one in its plane.
    if (!isWhole && heirs.size() < m_faces.size() && isSame(m_body, set.shape))
      return internalFailure("nothing would move");
    for (const TopoDS_Shape& face : after)
      if (!contains(shown, face))
        return failure("the feature would come off the face it stands on");

    // If a side face is in several pieces, and there are as many as before, each old piece lives on as the nearest new one.
    for (const auto& [face, now] : heirs)
    {
      const auto isShared = [&, &now = now](const auto& other) { return other.second[0].IsSame(now[0]); };
      const bool oneEach = size_t(std::count_if(heirs.begin(), heirs.end(), isShared)) == now.size();
      const auto nearer = [middle = middleOf(face)](const TopoDS_Shape& a, const TopoDS_Shape& b) {
        return middleOf(a).SquareDistance(middle) < middleOf(b).SquareDistance(middle);
      };
      if (oneEach)
        plain.history->AddModified(face, *std::min_element(now.begin(), now.end(), nearer));
      else
        for (const TopoDS_Shape& heir : now)
          plain.history->AddModified(face, heir);
    }
    return then(std::move(plain), set);
  }

  TopoDS_Shape m_body;
  Shapes m_faces;
  Outcome m_plain;
  bool m_isHole = false;
};

}   // namespace

bool areFeature(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const auto hangTogether = [&](Across corners) {
    const Shapes all = withFollowingFaces(facesAt, {faces[0]}, corners);
    return all.size() == faces.size() && without(all, faces).empty();
  };
  return hangTogether(Across::concaveEdges) || hangTogether(Across::convexEdges);
}

Outcome editInPlaceOrApart(const std::function<Outcome()>& inPlace, const TopoDS_Shape& body,
                           const std::vector<TopoDS_Shape>& faces, double reach, const FeatureEdit& edit)
{
  if (kindOf(body) != BodyKind::solid)
    return inPlace();
  const auto apart = [&](Across corners) {
    const FacesAtEdges facesAt = facesAtEdges(body);
    const Shapes all = withFollowingFaces(facesAt, faces, corners);
    // The faces of a feature meet those around it at an angle.
    if (all.size() == entitiesOf(body, TopAbs_FACE).size() || haveSmoothNeighbours(facesAt, all))
      return internalFailure("the faces belong to no feature");
    return editCheck(body)(Apart(body, all).edited(faces, reach, edit));
  };
  return tryWays({{"in place", inPlace},
                  {"pocket apart", [&] { return apart(Across::concaveEdges); }},
                  {"boss apart", [&] { return apart(Across::convexEdges); }}});
}

}   // namespace kel
