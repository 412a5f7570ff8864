// latestLines.h
//
// The lines that the body of a step was last made of, where it is built. Others may come in their place that make nothing, and
// then have no names to pass on. So the numbers of a step's lines (inputNumbers.h) stay those of the latest ones until a
// body has been made of others.
//
// Meanwhile the drawing may be saved or copied, or what was done taken back. So they are kept in the step's extended data,
// as corners and middles of their sides.
#pragma once

#include "kernel/kelOwner.h"
#include "naming/profileOutlines.h"
#include "surfaces/fromProfiles/inputNumbers.h"

#include <optional>

class LatestLines
{
public:
  LatestLines(const InputLines& lines, const VxGeMatrix3d& moves);   // `moves`: from where the body is built
  static std::optional<LatestLines> keptBy(const VxDbObject& step);

  Velt::ErrorStatus keep(VxDbObject& step) const;
  static Velt::ErrorStatus forget(VxDbObject& step);

  bool areSame(const LatestLines& other) const;
  void passOn(InputNumbers& numbers, const LatestLines& next) const;

private:
  struct Line
  {
    ProfileOutlines outlines() const { return body ? ProfileOutlines(body.get()) : ProfileOutlines(points); }

    KelOwner<BODY> body;   // none of lines that were kept
    std::vector<ProfileOutlines::Points> points;
  };
  LatestLines() = default;

  Line m_profile, m_path;
};
