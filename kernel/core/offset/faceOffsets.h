// Offsets of bodies by moving their faces along the normals, and the tests before and after.
#pragma once

#include "../outcome.h"
#include "../tolerances.h"

namespace kel {

// Returns the body with its faces offset. Edges stay sharp. Faces without room at the distance disappear if those around them can
// close the gap: rounds, holes, the side faces of slots and ribs. Faces in `still` keep their place. All others survive as their
// offset copies.
//
// The free edges of a sheet keep their place on its faces. With `meetCorners`, which is for the side faces of thickened sheets,
// they lead to where the vertices at folds have moved instead.
enum class FreeBorders { keepPlace, meetCorners };
Outcome offsetAllFaces(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still = {},
                       FreeBorders = FreeBorders::keepPlace);

// Offsets a body whose faces are patches that all join smoothly. They have to move together, because each by itself would part from
// its neighbours. Free edges of a sheet move along with the patches, not exactly along their normals.
Outcome offsetSmoothBody(const TopoDS_Shape& body, double distance);

// Cuts openings again that an offset sheet has lost. If an opening reaches across a fold, its edges part there when the faces move,
// so it may be missing in `moved`. It is cut into each face where it lay before, moved along the normals, and from there straight
// on to the fold.
Outcome restoreOpenings(const TopoDS_Shape& sheet, Outcome moved, double distance);

// Returns rounds, holes and spheres that would have no radius left at the distance, and small faces that fill corners between them
// or end them.
std::vector<TopoDS_Shape> swallowedFaces(const TopoDS_Shape& body, double distance);

// True if moved faces keep the distance from those they come from; otherwise the skin has passed through itself. Tests one point in
// each face and edge, and all vertices. They may be nearer by `share` of the distance, and also near openings.
bool keepsDistance(const std::vector<TopoDS_Shape>& moved, const std::vector<TopoDS_Shape>& from, double distance,
                   const std::vector<TopoDS_Shape>& openings = {}, double share = kDistanceShare);

}   // namespace kel
