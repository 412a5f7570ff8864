// A body whose faces have moved along their normals, and what to look at before and after.
#pragma once

#include "../outcome.h"
#include "../tolerances.h"

namespace kel {

// Corners stay sharp. Faces without room at the distance go, where those around can close the gap: rounds, holes, the walls of
// slots and ribs. Faces in `still` stay where they are. All others live on in their moved ones.
//
// The free borders of a sheet keep their place on its faces; for walls they go on to the corners where it is folded.
enum class FreeBorders { keepPlace, meetCorners };
Outcome parallelBody(const TopoDS_Shape& body, double distance, const std::vector<TopoDS_Shape>& still = {},
                     FreeBorders = FreeBorders::keepPlace);

// The same of a body whose faces are smooth patches all over: there is nothing that they could do alone. Borders of a sheet move along
// normals between its corners.
Outcome parallelTogether(const TopoDS_Shape& body, double distance);

// Openings of a sheet that reach over a bend: their borders part there when the faces move. `moved` is the sheet at the distance,
// maybe without some of these. They are cut again: on each face where they lay before, moved along its normals, and straight on from
// there to the bend.
Outcome openedAgain(const TopoDS_Shape& sheet, Outcome moved, double distance);

// Rounds, holes and balls that would have no radius left.
std::vector<TopoDS_Shape> swallowedFaces(const TopoDS_Shape& body, double distance);

// False when part of the moved faces is nearer to where they started from than the distance: then the skin has passed
// through itself. One place in each face and edge and all corners are looked at; they may be nearer by this share. What ends
// at an opening may come nearer there.
bool keepsDistance(const std::vector<TopoDS_Shape>& moved, const std::vector<TopoDS_Shape>& from, double distance,
                   const std::vector<TopoDS_Shape>& openings = {}, double share = kDistanceShare);

}   // namespace kel
