// The check that every shape has to pass before it becomes a body. The engine reports success for results that cross themselves,
// are open or turned inside out, so every operation passes its result through `acceptIfSound`, and nothing else decides.
//
// In a sound shape, faces, edges and vertices fit together within their tolerances, the faces of a solid are closed and face
// outward, and it has a volume. Faces that are also in one of the inputs were checked when those were made, and are skipped, so a
// small change to a large body is checked fast. Whether faces far apart cross each other is not examined here; see crossesItself.
#pragma once

#include "../outcome.h"

namespace kel {

// Returns the result itself, or a failure that says what is wrong with it.
Outcome acceptIfSound(Outcome result, const std::vector<TopoDS_Shape>& inputs = {});

// Returns what is wrong with the shape; empty if nothing is.
std::string flawOf(const TopoDS_Shape& shape, const std::vector<TopoDS_Shape>& inputs = {});

// True if each edge is used as often forward as reversed.
bool isClosedSkin(const TopoDS_Shape& shell);

// Returns how far edges and vertices may lie from the faces that they bound.
double largestTolerance(const TopoDS_Shape& shape);
// Returns the gap up to which a shape made from this one is accepted in any case.
double toleranceAllowedBy(const TopoDS_Shape& input);

// True if faces cross each other or themselves, or lie on each other, away from their borders; also if edges without faces cross.
// Faces that touch at points or along lines are sound. Needed after sweeps, offsets and thickening; too slow for every boolean.
//
// Faces are not compared within `margin` of their borders, relative to the shape's size, because intersection curves are not exact.
inline constexpr double kCurveMargin = 1e-7;
inline constexpr double kBlendMargin = 1e-6;   // for fillets that run out in a tip, whose edges are less accurate
// With this margin, patches that deviate slightly to both sides of the face on which they end are ignored too.
inline constexpr double kWideMargin = 1e-4;
bool crossesItself(const TopoDS_Shape& shape, double margin = kCurveMargin);
// True if faces of two shapes cross. Neither shape may cross itself. Faces that both contain are ignored.
bool crossEachOther(const TopoDS_Shape& one, const TopoDS_Shape& other, bool onlyAtAnAngle);

}   // namespace kel
