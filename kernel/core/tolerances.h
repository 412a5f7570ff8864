// Tolerances that several operations share, with their reasons.
//
// Lengths are in drawing units. A share is relative to the size of what is compared, so that it suits a watch as well as a bridge.
// The engine has tolerances of its own for equal points and equal directions: Precision::Confusion() and Angular(), 1e-7 and 1e-12.
// A tolerance that only one algorithm uses is defined there.
#pragma once

namespace kel {

// --- places ---

// Sizes, distances and radii below this are refused, because they would drown in the engine's own tolerance.
inline constexpr double kShortestLength = 1e-6;

// Points of curves and edges that were made independently coincide if they are nearer than this. What the engine fits to a curve is
// exact to a tenth of it.
inline constexpr double kSamePlace = 1e-6;

// Intersection curves miss their surfaces by up to this. So ends of wires, and edges of faces, are joined if they are as near to
// each other.
inline constexpr double kJoinGap = 1e-5;

// An iterative search for a point ends when its steps are shorter than this, a thousandth of the engine's own tolerance.
inline constexpr double kArrived = 1e-10;

// Edges of two sheets are joined if they are nearer than this share of the sheet's size. Patches of a mesh were rounded to the few
// digits in its file.
inline constexpr double kBorderShare = 1e-3;

// Curves that somebody has drawn to meet miss each other by up to this share of their length.
inline constexpr double kMeetingShare = 1e-3;

// An offset may be nearer than its distance by this share, because it is approximated and tested at samples.
inline constexpr double kDistanceShare = 1e-3;

// Positions, sizes and distances within a whole are equal if they differ by less than this share of its size, whatever was rounded
// on the way.
inline constexpr double kSameShare = 1e-6;

// Test points beside an edge, a vertex or a face are this share away from it: farther than curves miss each other, but near enough
// to show what lies directly beside it.
inline constexpr double kStepAside = 1e-3;

// --- directions, in radians or as the cosine of nearly a right angle ---

// Faces that meet at a smaller angle are tangent. Fillets and splines join their neighbours smoothly to some ten-thousandths.
inline constexpr double kSmoothAngle = 1e-3;

// Spline patches that fill a gap between others, and those of a body that was smooth, have kinks of up to this and still count as
// tangent.
inline constexpr double kPatchKink = 0.05;

// A curve that turns by more at one point has a corner there.
inline constexpr double kCornerAngle = 1e-4;

// Directions that differ by less are parallel, or perpendicular: a few matrices may add such an error.
inline constexpr double kParallel = 1e-6;

// --- whole bodies ---

// An operation that only represents a body by other surfaces or edges keeps its volume up to this share of the volume of its box.
// The box is the measure because a thin body has hardly any volume.
inline constexpr double kSameVolume = 1e-7;

// --- numbers ---

// Relative rounding error of sums and products of doubles. Parameters, scales and lengths that differ by less are equal.
inline constexpr double kRounding = 1e-9;

// The same for a single operation: a divisor or vector below this counts as zero.
inline constexpr double kNothing = 1e-12;

// The same for pivots in systems that contain sums of squares.
inline constexpr double kLeastPivot = 1e-14;

}   // namespace kel
