// Holes, pockets and bosses edited apart from their body: taken out, changed as a solid of their own and set in again. So
// they may come to cross other features or leave them, and reach places where other faces are around them.
#pragma once

#include "../outcome.h"
#include "../shape/edgeSides.h"

namespace kel {

// The faces with all that continue them over inner corners, as in a pocket, or over outer ones, as on a boss.
enum class Over { innerCorners, outerCorners };
std::vector<TopoDS_Shape> grown(const FacesAtEdges&, const std::vector<TopoDS_Shape>& faces, Over corners);

// A feature, which is a solid of its own, standing out of its openings, or deeper in the body. `faces` are those that it has
// there.
Outcome reachingOut(const Outcome& feature, const std::vector<TopoDS_Shape>& faces, double reach);

struct Feature
{
  TopoDS_Shape solid;
  std::vector<TopoDS_Shape> faces;   // those to be edited
  bool isWhole;                      // they are all but those by which it stands on the body
  bool isHole;                       // its faces look the other way in the body
};
using FeatureEdit = std::function<Outcome(const Feature&)>;

// Whether the faces are all of a hole, pocket or boss, which goes as a whole.
bool areFeature(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& faces);

// An edit with everything in its place, and where that fails, of the feature apart. The faces are all of a feature, or some
// of them; the rest is found by how they meet. `reach`: how far the edit may take a feature out of the faces that it stands
// on.
Outcome alsoApart(const std::function<Outcome()>& inPlace, const TopoDS_Shape& body,
                  const std::vector<TopoDS_Shape>& faces, double reach, const FeatureEdit&);

}   // namespace kel
