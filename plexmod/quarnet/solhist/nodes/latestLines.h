// latestLines.h
//
// The profile and path from which the body of a step was last built, in the position where it is built. Their edges have numbers
// (inputNumbers.h) that name the faces. A new profile takes these numbers over only when a body has been built from it, since some
// profiles make no body and are replaced before that.
//
// Until then the drawing may be saved or copied, or changes may be undone. So the latest curves are kept in the extended data of
// the step, as the corners and midpoints of their edges.
#pragma once

#include "kernel/kelOwner.h"
#include "naming/profileOutlines.h"
#include "surfaces/fromProfiles/inputNumbers.h"

#include <optional>

class LatestLines
{
public:
  // `moves`: from the position where the body is built to the present one.
  LatestLines(const InputLines& lines, const VxGeMatrix3d& moves);
  static std::optional<LatestLines> keptBy(const VxDbObject& step);

  Velt::ErrorStatus keep(VxDbObject& step) const;
  static Velt::ErrorStatus forget(VxDbObject& step);

  bool areSame(const LatestLines& other) const;
  void passOn(InputNumbers& numbers, const LatestLines& next) const;

private:
  struct Line
  {
    ProfileOutlines outlines() const { return body ? ProfileOutlines(body.get()) : ProfileOutlines(points); }

    KelOwner<BODY> body;   // null if the points were read from extended data
    std::vector<ProfileOutlines::Points> points;
  };
  LatestLines() = default;

  Line m_profile, m_path;
};
