// inputNumbers.h
//
// By what numbers names know the lines that a body is made of: the edges of its profile and, of a sweep, the pieces of its
// path. Each edge makes a side along each piece.
#pragma once

#include "kernel/kelOwner.h"
#include "naming/profileEdgeNumbers.h"

class VxDbEntity;
class VxGeMatrix3d;

// With the edges that it has where the body is built, from where `moves` have brought it.
KelOwner<BODY> lineAsBuilt(const VxDbEntity* line, const VxGeMatrix3d& moves);

// They are their owner's.
struct InputLines
{
  const VxDbEntity* profile = nullptr;
  const VxDbEntity* path = nullptr;   // null for what is not swept along one
};

struct InputNumbers
{
  explicit InputNumbers(const VxDbObject& owner) : profile(owner), path(owner, ProfileEdgeNumbers::Line::Path) {}
  Velt::ErrorStatus write(VxDbObject& owner) const;

  // Other lines come in the place of some, which `moves` have brought from where the body is built to where they lie. The new
  // profile may have gone through a mirror since.
  void follow(const InputLines& before, const VxGeMatrix3d& moves, const InputLines& after, const VxGeMatrix3d& mirror);

  ProfileEdgeNumbers profile, path;
};
