// The range of curvature over the faces that have been drawn for an analysis.
#pragma once

#include "measure/facets.h"

namespace kel {

// Takes the Gaussian curvature at the corners of all facets into account.
void countCurvature(const Body&, const Facets&);

}   // namespace kel
