// Statistics of the Gaussian curvature of faces that were drawn for an analysis.
#pragma once

#include "measure/facets.h"

namespace kel {

// Adds the Gaussian curvature at the vertices of all facets.
void addToCurvatureStatistics(const Body&, const Facets&);

}   // namespace kel
