/*
 * Offsets a body whose holes or bosses stand in inner loops of other faces by moving these
 * features and the rest separately. The features are closed by lids to solids of their own and
 * offset, while the body without them is offset in turn, again separately if it still has
 * features. A boolean operation then subtracts the holes or unites the bosses, and the histories
 * are joined so that old faces can be traced to the result.
 */
#include "faceOffsetWays.h"

#include "../boolean/booleans.h"
#include "../rebuild/featureEdits.h"
#include "../rebuild/removal.h"
#include "../shape/descent.h"
#include "../shape/shapes.h"
#include "../solid/sheets.h"

#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>
#include <cmath>

namespace kel {

namespace {

bool isLoopInside(const TopoDS_Shape& face, const TopoDS_Shape& wire)
{
  return !wire.IsSame(BRepTools::OuterWire(TopoDS::Face(face)));
}

// True if the faces end only at inner loops of other faces.
bool standInLoops(const FacesAtEdges& facesAt, const Shapes& faces)
{
  const auto endsInside = [&](const TopoDS_Shape& face, const TopoDS_Shape& edge) {
    const TopoDS_Face next = faceAcross(facesAt, TopoDS::Edge(edge), face);
    // An edge does no harm if nothing lies across it or if the face there belongs to the set.
    // Otherwise it must not be on the outer loop of that face.
    return next.IsNull() || contains(faces, next) ||
           !contains(entitiesOf(BRepTools::OuterWire(next), TopAbs_EDGE), edge);
  };
  return std::all_of(faces.begin(), faces.end(), [&](const TopoDS_Shape& face) {
    const Shapes edges = entitiesOf(face, TopAbs_EDGE);
    return std::all_of(edges.begin(), edges.end(), [&](const TopoDS_Shape& edge) { return endsInside(face, edge); });
  });
}

// Groups grow from each face across corners of the given kind. Across concave edges, the walls and
// floor of a pocket come together and its convex rim stops the growth; for a boss it is the other
// way round. A group of all faces is no feature, as nothing would be left around it.
Shapes facesOfFeatures(const TopoDS_Shape& body, Across corners)
{
  const FacesAtEdges facesAt = facesAtEdges(body);
  const Shapes all = entitiesOf(body, TopAbs_FACE);
  Shapes found;
  TopTools_MapOfShape seen;
  for (const TopoDS_Shape& face : all)
    if (!seen.Contains(face))
    {
      const Shapes feature = withFollowingFaces(facesAt, {face}, corners);
      for (const TopoDS_Shape& part : feature)
        seen.Add(part);
      if (feature.size() < all.size() && standInLoops(facesAt, feature))
        found.insert(found.end(), feature.begin(), feature.end());
    }
  return found;
}

// Returns the features as solids. Their faces are closed by lids, which fill the inner loops of the faces around.
Outcome solidsOf(const TopoDS_Shape& body, const Shapes& features)
{
  const TopTools_MapOfShape borders = mapOf(entitiesOf(compoundOf(features), TopAbs_EDGE));
  const BRep_Builder builder;
  Shapes skin;
  // Feature faces are reversed, while lids keep the orientation of the face they fill. Around a
  // hole both then point out of the new solid, and around a boss both point into it, so the skin
  // is consistent either way.
  for (const TopoDS_Shape& face : entitiesOf(body, TopAbs_FACE))
    if (contains(features, face))
      skin.push_back(face.Reversed());
    else
      for (TopoDS_Iterator wire(face.Oriented(TopAbs_FORWARD)); wire.More(); wire.Next())
        if (isLoopInside(face, wire.Value()) && borders.Contains(entitiesOf(wire.Value(), TopAbs_EDGE).at(0)))
        {
          TopoDS_Shape lid = face.Oriented(TopAbs_FORWARD).EmptyCopied();
          builder.Add(lid, wire.Value().Reversed());
          skin.push_back(lid.Oriented(face.Orientation()));
        }
  return solidOf(bodyForm(compoundOf(shellsOf(skin))));
}

struct Features
{
  Shapes faces;
  bool areHoles;
};

// Returns the faces of all holes and pockets or, if there are none, of all bosses.
Features featuresOf(const TopoDS_Shape& body)
{
  Shapes holes = facesOfFeatures(body, Across::concaveEdges);
  if (!holes.empty())
    return {std::move(holes), true};
  return {facesOfFeatures(body, Across::convexEdges), false};
}

// Calls itself for the features left in the plain body, so holes and bosses are handled in
// successive rounds.
Outcome movedWithout(const Features& features, const TopoDS_Shape& body, double distance, const Shapes& still,
                     const OffsetFunction& move)
{
  const auto& [faces, areHoles] = features;
  Outcome solids = solidsOf(body, faces);
  constexpr double kReach = 2;      // in units of the distance; enough for inclined faces
  // If a body with a hole grows by 2, its surface rises above the lid of the hole, so the solid is
  // extended by 4 to still cut through. A boss needs the same when the body shrinks.
  if (areHoles == (distance > 0))   // the faces around move away from the ends of the features
    solids = extendedFeature(solids, faces, kReach * std::abs(distance));
  if (solids.status != Velt::Ok)
    return solids;
  // Moving the solids may separate their own features in turn, so these must have fewer faces than
  // the present ones.
  if (featuresOf(solids.shape).faces.size() >= faces.size())
    return internalFailure("the features would be taken apart without end");
  // Whatever does not come from a feature face is a lid and stays still. A hole moves by the
  // opposite distance, since it narrows as the body grows.
  const Shapes lids = without(entitiesOf(solids.shape, TopAbs_FACE), heirsOfAll(solids.history, faces));
  solids = then(solids, move(solids.shape, areHoles ? -distance : distance, lids));
  if (solids.status != Velt::Ok)
    return solids;

  Outcome plain = removeFaces(body, faces);
  if (plain.status != Velt::Ok)
    return internalFailure(plain.why);
  // Removal replaces faces, so those to be kept still are followed to their heirs.
  const Shapes rest = heirsOfAll(plain.history, without(still, faces));
  const Features others = featuresOf(plain.shape);
  plain = then(plain, others.faces.empty() ? move(plain.shape, distance, rest)
                                           : movedWithout(others, plain.shape, distance, rest, move));
  if (plain.status != Velt::Ok)
    return plain;
  Outcome result = combineInGivenPose(areHoles ? Combine::subtract : Combine::unite, plain.shape, solids.shape);
  // Feature faces are missing from the plain body. Their heirs in the moved solids are entered
  // before the histories are joined, so that the boolean operation's history can continue from
  // them.
  for (const TopoDS_Shape& face : faces)
    for (const TopoDS_Shape& heir : heirsOf(solids.history, face))
      plain.history->AddModified(face, heir);
  return then(std::move(plain), std::move(result));
}

}   // namespace

Outcome offsetFeaturesSeparately(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still,
                                 const OffsetFunction& move)
{
  const Features features = featuresOf(body);
  return features.faces.empty() ? internalFailure("no features stand in loops")
                                : movedWithout(features, body, distance, still, move);
}

}   // namespace kel
