// How a section moves along a path: a series of stations, as many as the bends of the path and the changes of the section need.
//
// A frame that rolls as little as possible is carried along the path. On a helix it would turn the section a little more with every
// winding, so on a path of constant slope the section stays upright instead. On request it keeps a given direction upright, or
// leans into the bends. It may also twist and change its size. At a corner it lies in the plane that bisects the corner, sheared so
// that both pieces meet there.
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
  double scale = 1;   // size of the section at the end of the path, relative to its start
};

struct PathStation
{
  double length;     // from the start of the path
  gp_GTrsf motion;   // moves the section from the start of the path to here
};

// Splines of this degree through the stations also follow the path between them.
inline constexpr int kMotionDegree = 5;

// Returns the stations on each edge of the path, from its start to its end. Throws if the path folds back or does not fit the
// motion.
std::vector<std::vector<PathStation>> stationsAlong(const std::vector<TopoDS_Edge>& path, bool closed,
                                                    const PathMotion& motion);

// True if the section rotates about the tangent of the path, besides following it.
bool hasRollAboutPath(const std::vector<std::vector<PathStation>>& strips, const gp_Vec& startTangent);

// Returns the surfaces of sections that are carried along a path and change from one into the next on the way. Section k is at
// lengths[k] of the path. `sections` has one ribbon for each side, with the sections as they would be at the start of the path. The
// result has one surface for each side and each strip of stations.
SurfaceGrid sweptSurfaces(const std::vector<Ribbon>& sections, const std::vector<double>& lengths,
                          const std::vector<std::vector<PathStation>>& strips);

std::vector<Pole> moved(const std::vector<Pole>& row, const gp_GTrsf& motion);

double lengthOf(const std::vector<TopoDS_Edge>& path);
gp_Vec tangentAtStart(const std::vector<TopoDS_Edge>& path);
double turnBetween(const TopoDS_Edge& edge, const TopoDS_Edge& next);   // angle between their tangents where they meet
bool hasCorners(const std::vector<TopoDS_Edge>& path, bool closed);

// Returns the path with its edges divided at corners inside them. Pieces that are straight or round become lines and arcs.
std::vector<TopoDS_Edge> smoothPieces(const std::vector<TopoDS_Edge>& path);
// Returns the path as lines and arcs, also if these were joined to one curve. Empty if it contains other curves.
std::vector<TopoDS_Edge> linesAndArcs(const std::vector<TopoDS_Edge>& path);

// Returns the length at which the path comes nearest to a point.
double nearestLength(const std::vector<TopoDS_Edge>& path, const gp_Pnt& point);
// Returns the path between the first and the last length, divided at each of those between them.
std::vector<TopoDS_Edge> cutAt(const std::vector<TopoDS_Edge>& path, const std::vector<double>& lengths);

// False if a section that extends this far from the path certainly cannot meet itself on its way.
bool mayMeetItself(const std::vector<TopoDS_Edge>& path, bool closed, double reach);

}   // namespace kel
