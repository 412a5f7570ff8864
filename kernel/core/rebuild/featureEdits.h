// Edits of holes, pockets and bosses apart from their body: the feature is taken out, changed as a solid of its own and put back.
// So it may cross or leave other features, and reach places with other faces around it.
#pragma once

#include "../outcome.h"
#include "../shape/edgeSides.h"

namespace kel {

// Returns the faces together with all others that can be reached from them across concave edges, as in a pocket, or across convex
// ones, as on a boss. Smooth edges count as both.
enum class Across { concaveEdges, convexEdges };
std::vector<TopoDS_Shape> withFollowingFaces(const FacesAtEdges&, const std::vector<TopoDS_Shape>& faces,
                                             Across corners);

// Extends a feature, which is a solid of its own, by `reach` beyond its openings, or in the case of a boss deeper into the body.
// `faces` are the faces of the body that belong to the feature; all others of the solid are openings.
Outcome extendedFeature(const Outcome& feature, const std::vector<TopoDS_Shape>& faces, double reach);

struct Feature
{
  TopoDS_Shape solid;
  std::vector<TopoDS_Shape> faces;   // those to be edited
  bool isWhole;                      // `faces` are all faces of the feature but those that joined it to the body
  bool isHole;                       // in the body, the normals of its faces are reversed
};
using FeatureEdit = std::function<Outcome(const Feature&)>;

// True if the faces are exactly those of one hole, pocket or boss, so that it is edited as a whole.
bool areFeature(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

// Tries an edit in place, and if this fails, on the feature apart from the body. `faces` are all faces of a feature or some of
// them; the rest is found from the angles at their edges. `reach`: how far the edit may move the feature out of the faces on which
// it stands.
Outcome editInPlaceOrApart(const std::function<Outcome()>& inPlace, const TopoDS_Shape& body,
                           const std::vector<TopoDS_Shape>& faces, double reach, const FeatureEdit&);

}   // namespace kel
