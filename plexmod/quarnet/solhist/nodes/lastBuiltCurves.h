// lastBuiltCurves.h
//
// The profile and path from which the body of a step was last built, in the position where it is built. Their edges have numbers
// (inputEdgeNumbers.h) that name the faces. A new profile takes these numbers over only when a body has been built from it, since
// some profiles make no body and are replaced before that.
//
// Until then the drawing may be saved or copied, or changes may be undone. So these curves are kept in the extended data of the
// step, as the corners and midpoints of their edges.
#pragma once

#include "kernel/kelOwner.h"
#include "naming/profileOutlines.h"
#include "surfaces/fromProfiles/inputEdgeNumbers.h"

#include <optional>

class LastBuiltCurves
{
public:
  // `moves`: from the position where the body is built to the present one.
  LastBuiltCurves(const InputCurves& curves, const VxGeMatrix3d& moves);
  static std::optional<LastBuiltCurves> storedIn(const VxDbObject& step);

  Velt::ErrorStatus store(VxDbObject& step) const;
  static Velt::ErrorStatus removeFrom(VxDbObject& step);

  bool areSame(const LastBuiltCurves& other) const;
  void continueNumbers(InputEdgeNumbers& numbers, const LastBuiltCurves& next) const;

private:
  struct Input
  {
    ProfileOutlines outlines() const { return body ? ProfileOutlines(body.get()) : ProfileOutlines(points); }

    KelOwner<BODY> body;   // null if the points were read from extended data
    std::vector<ProfileOutlines::Points> points;
  };
  LastBuiltCurves() = default;

  Input m_profile, m_path;
};
