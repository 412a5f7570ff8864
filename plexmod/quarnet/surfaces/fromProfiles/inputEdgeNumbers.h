// inputEdgeNumbers.h
//
// The numbers by which persistent names refer to the curves that a body is made from: the edges of its profile and, for a
// sweep, the segments of its path. Each profile edge makes a side face along each path segment.
#pragma once

#include "kernel/kelOwner.h"
#include "naming/profileEdgeNumbers.h"

class VxDbEntity;
class VxGeMatrix3d;

// Returns the kernel body of a profile or path, with numbered edges, at the place where the surface's body is built.
// `moves` has transformed the curve from there.
KelOwner<BODY> numberedCurveAsBuilt(const VxDbEntity* curve, const VxGeMatrix3d& moves);

// Pointers to the inputs of a surface, which owns them.
struct InputCurves
{
  const VxDbEntity* profile = nullptr;
  const VxDbEntity* path = nullptr;   // null if the body is not swept along a path
};

struct InputEdgeNumbers
{
  explicit InputEdgeNumbers(const VxDbObject& owner) : profile(owner), path(owner, ProfileEdgeNumbers::Line::Path) {}
  // Reads the numbers of the owner's present curves. In earlier releases a spline with corners was a single edge: its edges are
  // numbered as pieces of that edge.
  InputEdgeNumbers(const VxDbObject& owner, const InputCurves& present);
  Velt::ErrorStatus write(VxDbObject& owner) const;

  // Numbers the edges of new curves: an edge that continues an old one gets its number. `moves` has transformed the old
  // curves from where the body is built to where they lie. `mirror` is a mirroring that the new profile has undergone
  // since, but not the path.
  void follow(const InputCurves& before, const VxGeMatrix3d& moves, const InputCurves& after,
              const VxGeMatrix3d& mirror);

  ProfileEdgeNumbers profile, path;
};
