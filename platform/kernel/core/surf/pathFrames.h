// How a section moves along a path: as many images of it as the path's bends and the section's own changes need.
//
// A frame with as little roll as possible is carried along the path. On a helix that would turn the section a little
// more with every winding, so where a path has the same slope all the way the section keeps upright. Or it rolls to keep
// a given direction upright, or to lean into the bends. On top of that it may twist and change its size. At a corner it
// lies in the plane that halves the corner, sheared so that both pieces meet there.
#pragma once

#include "patchwork.h"
#include "skin.h"

#include <TopoDS_Edge.hxx>
#include <gp_GTrsf.hxx>
#include <gp_Vec.hxx>

#include <vector>

namespace kel {

struct PathMotion
{
  enum class Roll { least, upright, bank };   // `least` is upright on a helix

  Roll roll = Roll::least;
  gp_Vec up;          // for `upright`; where the path runs along it, the least roll is taken
  double twist = 0;   // over the whole path, counter-clockwise seen against it
  double scale = 1;   // at its end
};

struct PathStation
{
  double length;     // from the start of the path
  gp_GTrsf motion;   // of the section as it stands at the start
};

// What is carried from station to station on splines of this degree stays true to the path in between.
inline constexpr int kMotionDegree = 5;

// One strip for each edge of the path, from its start to its end. Throws when the path folds back or does not fit the
// motion.
std::vector<std::vector<PathStation>> stationsAlong(const std::vector<TopoDS_Edge>& path, bool closed,
                                                    const PathMotion& motion);

// Whether the section turns about the path itself, which sets out in the given direction, beside turning with it.
bool rolls(const std::vector<std::vector<PathStation>>& strips, const gp_Vec& start);

// Sections carried along a path, changing from one to the next on their way. Section k stands at lengths[k] of the path.
// `sections` holds it as it would look at the path's start, one ribbon for each side. One strip of surfaces for each strip of
// stations.
SurfaceGrid carriedAlong(const std::vector<Ribbon>& sections, const std::vector<double>& lengths,
                         const std::vector<std::vector<PathStation>>& strips);

std::vector<Pole> moved(const std::vector<Pole>& row, const gp_GTrsf& motion);

double lengthOf(const std::vector<TopoDS_Edge>& path);
gp_Vec tangentAtStart(const std::vector<TopoDS_Edge>& path);
double turnBetween(const TopoDS_Edge& edge, const TopoDS_Edge& next);   // where one goes over into the next
bool hasCorners(const std::vector<TopoDS_Edge>& path, bool closed);

// The same path with an edge less smooth than that divided at its corners.
std::vector<TopoDS_Edge> smoothPieces(const std::vector<TopoDS_Edge>& path);
// The same path as lines and arcs, also those that were joined to one curve. Nothing where it is more than that.
std::vector<TopoDS_Edge> linesAndArcs(const std::vector<TopoDS_Edge>& path);

// The length at which the path comes nearest to a point.
double nearestLength(const std::vector<TopoDS_Edge>& path, const gp_Pnt& point);
// The path from the first length to the last, with a joint at each of them.
std::vector<TopoDS_Edge> cutAt(const std::vector<TopoDS_Edge>& path, const std::vector<double>& lengths);

// False when a section that reaches this far from the path can certainly not meet itself on its way.
bool mayMeetItself(const std::vector<TopoDS_Edge>& path, bool closed, double reach);

}   // namespace kel
