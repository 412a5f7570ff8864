/*
 * Edits a feature of a solid as a solid of its own, as a second way beside the edit in place. The
 * faces asked for grow to the whole feature, the body is parted into what is left without it and
 * the feature, the edit runs on the feature, and the result is joined to the plain body again.
 * Histories are chained through these steps, so that faces of the body can be followed into the
 * result. The parting has to come first, since the later steps read both parts.
 */
#include "featureEdits.h"

#include "../shape/edgeSides.h"
#include "collisions.h"
#include "descent.h"
#include "offsetSurface.h"
#include "removal.h"
#include "resurface.h"

#include "../boolean/booleans.h"
#include "../planar.h"
#include "../shape/shapes.h"
#include "../tolerances.h"

#include <TopoDS.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

// The faces with all that continue them over inner corners, as in a pocket.
Shapes grown(const FacesAtEdges& facesAt, const Shapes& faces)
{
  // The list grows while it is walked, so faces added here are visited in turn. `all[i]` is looked
  // up anew because push_back may move the elements.
  Shapes all = faces;
  for (size_t i = 0; i < all.size(); i++)
    for (const TopoDS_Shape& shape : entitiesOf(all[i], TopAbs_EDGE))
    {
      const TopoDS_Edge& edge = TopoDS::Edge(shape);
      const TopoDS_Face next = faceAcross(facesAt, edge, all[i]);
      if (next.IsNull() || contains(all, next))
        continue;
      const auto here = sideAt(TopoDS::Face(all[i]), edge), there = sideAt(next, edge);
      // From a pocket's floor, with its normal up, the wall leads up: the product is 1 and the
      // wall is taken. From the top of the body the wall leads down: -1, and it is left out. Near
      // 0 the faces meet smoothly and are taken too.
      if (here && there && here->normal.Dot(there->into) > -kSmoothAngle)
        all.push_back(next);
    }
  return all;
}

gp_Pnt middleOf(const TopoDS_Shape& face)
{
  const Bnd_Box box = boxOf(face);
  return gp_Pnt((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2);
}

// A body without its feature, and the feature itself.
struct Parts
{
  Outcome plain, feature;
  bool isHole = false;

  Outcome joined(const TopoDS_Shape& solid) const
  {
    return combineAsLaid(isHole ? Combine::subtract : Combine::unite, plain.shape, solid);
  }
};

Parts takenApart(const TopoDS_Shape& body, const Shapes& faces)
{
  Parts parts;
  parts.plain = removeFaces(body, faces);
  if (parts.plain.status != Velt::Ok)
    return parts;
  // Taking a hole away adds material, taking a boss away loses it: a body of 950 that becomes 1000
  // had a hole of 50. The sign also sets which shape is cut from the other, and later whether
  // joined() subtracts or unites.
  parts.isHole = volumeChange(body, parts.plain.shape) > 0;
  parts.feature = parts.isHole ? combineAsLaid(Combine::subtract, parts.plain.shape, body)
                               : combineAsLaid(Combine::subtract, body, parts.plain.shape);
  if (parts.feature.status == Velt::Ok && !hasEntities(parts.feature.shape, TopAbs_SOLID))
    parts.feature = noWay("the faces are no feature that could be edited apart");
  return parts;
}

// The feature standing out of its openings, or deeper in the body.
Outcome reachingOut(const Outcome& feature, const Shapes& faces, double reach)
{
  if (reach <= 0)
    return feature;
  // Faces of the feature that do not come from `faces` are the cuts where it met the body. Moving
  // these by `reach`, with the others left on their surfaces, makes the feature longer.
  const Shapes own = heirsOfAll(feature.history, faces);
  std::vector<NewSurface> lids;
  for (const TopoDS_Shape& face : entitiesOf(feature.shape, TopAbs_FACE))
    if (!contains(own, face))
    {
      lids.push_back({face, offsetSurface(TopoDS::Face(face), reach)});
      if (lids.back().surface.IsNull())
        return failure("an opening has no room");
    }
  return then(feature, soundEdit(feature.shape)(resurface(feature.shape, lids)));
}

class Apart
{
public:
  Apart(const TopoDS_Shape& body, const Shapes& faces) : m_body(body), m_faces(faces) {}

  Outcome edited(const Shapes& meant, double reach, const FeatureEdit& edit)
  {
    m_parts = takenApart(m_body, m_faces);
    if (m_parts.plain.status != Velt::Ok)
      return noWay(m_parts.plain.why);   // nobody has asked for faces to be taken away
    if (m_parts.feature.status != Velt::Ok)
      return m_parts.feature;
    // It may have to stand out of its openings, or be whole where others cross it.
    return tryWays({{"standing out of its openings", [&] { return reachingOut(m_parts.feature, m_faces, reach); }},
                    {"whole", [&] { return withoutCrossings(reach); }},
                    {"as it is", [&] { return m_parts.feature; }}},
                   [&](const Outcome& feature) {
                     if (feature.status != Velt::Ok)
                       return feature;
                     // Joined back unedited, the feature must give the old volume, or its
                     // lengthened or completed form would change the body even without the edit.
                     if (!makesTheSame(feature))
                       return noWay("the feature does not fit where it was");
                     const Shapes own = asTheyStand(feature.shape, heirsOfAll(feature.history, meant));
                     // m_faces holds `meant` and what grew from it, so equal sizes tell the edit
                     // that the whole feature is meant.
                     Outcome changed = edit({feature.shape, own, meant.size() == m_faces.size(), m_parts.isHole});
                     return changed.status == Velt::Ok ? setIn(then(feature, std::move(changed))) : changed;
                   });
  }

private:
  bool makesTheSame(const Outcome& feature) const
  {
    const Outcome same = m_parts.joined(feature.shape);
    return same.status == Velt::Ok && std::abs(volumeChange(m_body, same.shape)) < kSameVolume * boxVolumeOf(m_body);
  }

  // A bore that others cross is in pieces. It is whole in the body without them.
  Outcome withoutCrossings(double reach) const
  {
    const FacesAtEdges facesAt = facesAtEdges(m_body);
    TopTools_MapOfShape known = mapOf(m_faces);
    Outcome simple;
    simple.shape = m_body;
    for (const TopoDS_Shape& face : m_faces)
      for (const TopoDS_Shape& edge : entitiesOf(face, TopAbs_EDGE))
      {
        const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), face);
        if (next.IsNull() || known.Contains(next))
          continue;
        const Shapes crossing = grown(facesAt, {next});
        // A lone flat face is what the feature opens on, not something that crosses it. Add is
        // false for a face known before, so a group that runs into the feature or an earlier group
        // is no other; `&=` still adds the rest of its faces.
        bool isOther = crossing.size() > 1 || !planeOf(next);
        for (const TopoDS_Shape& part : crossing)
          isOther &= known.Add(part);
        if (!isOther)
          continue;
        // Earlier removals may have replaced these faces, so their heirs are taken. A removal that
        // fails is passed over and the next one goes on from the same shape.
        Outcome less = removeFaces(simple.shape, heirsOfAll(simple.history, crossing));
        if (less.status == Velt::Ok)
          simple = then(std::move(simple), std::move(less));
      }
    if (simple.shape.IsSame(m_body))
      return noWay("nothing crosses the feature");
    const Shapes own = heirsOfAll(simple.history, m_faces);
    // The crossings are gone from `simple` alone. setIn joins the feature to m_parts.plain, made
    // by removing m_faces and nothing else.
    const Parts parts = takenApart(simple.shape, own);
    if (parts.plain.status != Velt::Ok || parts.isHole != m_parts.isHole || parts.feature.status != Velt::Ok)
      return noWay("the feature is not whole without what crosses it");
    return then(std::move(simple), reachingOut(parts.feature, own, reach));
  }

  Outcome setIn(const Outcome& feature) const
  {
    Outcome plain = m_parts.plain;
    // Copying an Outcome copies the handle to its history. A new one keeps the entries added below
    // out of m_parts, which another way may still use.
    plain.history = new BRepTools_History;
    if (!m_parts.plain.history.IsNull())
      plain.history->Merge(m_parts.plain.history);
    const Outcome set = m_parts.joined(feature.shape);
    if (set.status != Velt::Ok)
      return set;
    if (entitiesOf(set.shape, TopAbs_SOLID).size() != entitiesOf(m_body, TopAbs_SOLID).size())
      return failure("the feature would leave the body");

    // Of the feature only its own faces may show, not those by which it was joined to the body.
    const Shapes after = entitiesOf(set.shape, TopAbs_FACE);
    Shapes shown = heirsOfAll(set.history, entitiesOf(plain.shape, TopAbs_FACE));
    std::vector<std::pair<TopoDS_Shape, Shapes>> heirs;
    for (const TopoDS_Shape& face : m_faces)
    {
      Shapes now;
      for (const TopoDS_Shape& heir : heirsOfAll(set.history, heirsOf(feature.history, face)))
        if (contains(after, heir))
          now.push_back(heir);
      if (now.empty())
        continue;   // it lies outside, or in another feature
      shown.insert(shown.end(), now.begin(), now.end());
      heirs.emplace_back(face, std::move(now));
    }
    if (heirs.empty())
      return failure("the feature would leave the body");
    // Faces that come neither from the plain body nor from m_faces are cuts of the feature that
    // now lie open.
    for (const TopoDS_Shape& face : after)
      if (!contains(shown, face))
        return failure("the feature would come off the face it stands on");

    // Pieces of one wall each go on as themselves where there are as many as before.
    for (const auto& [face, now] : heirs)
    {
      // A wall in two pieces that was made whole is one face in the feature and may be cut in two
      // again when set in. Both old pieces then share their heirs: two entries, two heirs, so each
      // takes the nearest. With two entries and three heirs, each is given all three. Empty lists
      // were skipped above, so there is a first heir to compare.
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
  Parts m_parts;
};

}   // namespace

Outcome alsoApart(const std::function<Outcome()>& inPlace, const TopoDS_Shape& body,
                  const std::vector<TopoDS_Shape>& faces, double reach, const FeatureEdit& edit)
{
  if (kindOf(body) != BodyKind::solid)
    return inPlace();
  const auto apart = [&] {
    const FacesAtEdges facesAt = facesAtEdges(body);
    const Shapes all = grown(facesAt, faces);
    // A feature ends where its faces meet others at an angle.
    if (all.size() == entitiesOf(body, TopAbs_FACE).size() || goOnSmoothly(facesAt, all))
      return noWay("the faces belong to no feature");
    return soundEdit(body)(Apart(body, all).edited(faces, reach, edit));
  };
  return tryWays({{"in place", inPlace}, {"apart", apart}});
}

}   // namespace kel
