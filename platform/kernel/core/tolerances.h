// How near counts as the same, and why: the one place for tolerances that several operations share.
//
// Lengths are in drawing units. A share is a part of the size of what is compared, so that it holds for a watch and for a
// bridge. What the engine takes for one point or one direction it says itself: Precision::Confusion() and Angular(), 1e-7
// and 1e-12. A number that only one algorithm has use for stands there, with a name.
#pragma once

namespace kel {

// --- places ---

// Sizes, distances and radii below this are refused. Less would drown in the engine's own tolerance.
inline constexpr double kShortestLength = 1e-6;

// Points of curves and borders that came about apart are one from here on: what the engine fits to a curve is exact to a
// tenth of this.
inline constexpr double kSamePlace = 1e-6;

// Curves in which surfaces meet miss those by up to this. So ends of wires and borders of faces that are as near are joined
// to one edge.
inline constexpr double kJoinGap = 1e-5;

// A search for a place has arrived when its steps are shorter: a thousandth of what the engine takes for one point.
inline constexpr double kArrived = 1e-10;

// Borders of two sheets become one edge when they are nearer than this share of the sheet. Patches of a mesh were rounded to
// the few digits of its file.
inline constexpr double kBorderShare = 1e-3;

// Curves that somebody has drawn to meet miss each other by up to this share of their length.
inline constexpr double kMeetingShare = 1e-3;

// A parallel may be nearer than its distance by this share, for what is fitted and sampled on the way.
inline constexpr double kDistanceShare = 1e-3;

// Places, sizes and distances of a whole that differ by less of it are equal, whatever was rounded on the way.
inline constexpr double kSameShare = 1e-6;

// What lies beside a border, a corner or a face is looked at this share away: clear of what curves miss each other by, and near
// enough to tell.
inline constexpr double kStepAside = 1e-3;

// --- directions, in radians or as the cosine of nearly a right angle ---

// Faces that meet at less go on smoothly in each other. Fillets and splines are smooth to some ten thousandths.
inline constexpr double kSmoothAngle = 1e-3;

// Patches that a spline fills between others, and those of a body that was smooth, kink by up to this and still count as
// smooth.
inline constexpr double kPatchKink = 0.05;

// A curve that turns by more at one point has a corner there.
inline constexpr double kCornerAngle = 1e-4;

// Directions that came through a few matrices are still parallel, or at right angles.
inline constexpr double kParallel = 1e-6;

// --- wholes ---

// A body that is described anew keeps its volume to this share: of its box, for a thin body has hardly a volume.
inline constexpr double kSameVolume = 1e-7;

// --- numbers ---

// What sums and products of doubles may lose, as a share. Parameters, scales and lengths that differ by less are the same.
inline constexpr double kRounding = 1e-9;

// The same for single steps: below this a divisor or a vector counts as nothing.
inline constexpr double kNothing = 1e-12;

// And for pivots among sums of squares.
inline constexpr double kLeastPivot = 1e-14;

}   // namespace kel
