/*
 * Splits a body by tools, building on the intersections that a filler already holds.
 */
#include "splitting.h"

#include "../shape/shapes.h"
#include "faceDivider.h"
#include "meetings.h"

namespace kel {

Splitting::Splitting(const TopoDS_Shape& body, const std::vector<TopoDS_Shape>& tools, const BOPAlgo_PaveFiller& filler)
{
  SetArguments(listOf({body}));
  SetTools(listOf(tools));
  putTogether(*this, filler);
}

void Splitting::BuildSplitFaces(const Message_ProgressRange& progress)
{
  // The engine's own division has to come first: it fills myImages, on which the next step works.
  BOPAlgo_Splitter::BuildSplitFaces(progress);
  divideTouchedFaces(*myDS, myContext, myImages, true);
}

}   // namespace kel
