// Surfaces and solids through sections.
#pragma once

#include "matchSections.h"
#include "outcome.h"
#include "tangency.h"

#include <vector>

namespace kel {

struct LoftRow
{
  TopoDS_Shape section;   // a wire; the first and the last may be a point
  Tangency tangency;
};

struct LoftOptions
{
  bool solid = false;
  bool ruled = false;    // straight from section to section
  bool closed = false;   // continues from the last section back to the first
  bool smoothSeam = false;
  bool simplify = true;   // flat sides become planes
  MatchingOptions matching;
};

// With a path, the surface follows it from section to section. With guides, each of which passes through all sections,
// it also passes through these. The tangencies of the sections are ignored in both cases.
Outcome loft(const std::vector<LoftRow>& rows, const LoftOptions& options, const TopoDS_Shape& path = {},
             const std::vector<TopoDS_Wire>& guides = {});

}   // namespace kel
