// Decides what may become a body. The engine reports success for results that cross themselves, are open or turned
// inside out, so every operation passes its result through `accept`, and nothing else decides.
//
// Sound means: faces, edges and vertices fit together within their tolerances, the faces of a solid close and face
// outward, and it has a volume. Faces that are also in one of the inputs were looked at when those were made and are
// passed over; the price of a small change to a large body is thus that of the change. Whether faces far apart run
// through each other is not examined here; see crossesItself.
#pragma once

#include "../outcome.h"

namespace kel {

// The result itself, or a failure that says what is wrong with it.
Outcome accept(Outcome result, const std::vector<TopoDS_Shape>& inputs = {});

// What is wrong with the shape; empty when nothing is.
std::string flawOf(const TopoDS_Shape& shape, const std::vector<TopoDS_Shape>& inputs = {});

// Whether each edge is passed as often one way as the other.
bool isClosedSkin(const TopoDS_Shape& shell);

// How far edges and vertices may lie from the faces that they bound.
double gapOf(const TopoDS_Shape& shape);
// The widest that what is made of a shape may have.
double gapAllowedBy(const TopoDS_Shape& input);

// True when faces cross away from their borders, also one face itself, or lie on each other; and when edges without faces
// cross. Faces that touch at points or along lines are sound. Needed after sweeps, offsets and thickening; too slow for
// every boolean.
// Within `margin` of their borders, as a share of the shape's size, faces are not compared: curves in which surfaces meet miss
// them by a little.
inline constexpr double kCurveShare = 1e-7;
inline constexpr double kBlendShare = 1e-6;   // blends that run out in a tip miss them by some more than other faces
inline constexpr double kSureShare = 1e-4;   // nor do patches count that sway about the face on which they end
bool crossesItself(const TopoDS_Shape& shape, double margin = kCurveShare);
// True when faces of two shapes, neither of which crosses itself, cross. Those that both have do not count.
bool crossEachOther(const TopoDS_Shape& one, const TopoDS_Shape& other, bool onlyAtAnAngle);

}   // namespace kel
