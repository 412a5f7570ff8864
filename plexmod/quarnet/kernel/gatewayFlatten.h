// gatewayFlatten.h
//
// Functions that project bodies onto a plane as curves. Arguments and results are those of the kernel functions with the same names
// (kelDraw.h); flags without a name have no effect. If the kernel has not been started, they return KernelFailure and do not start
// it.
#pragma once

#include "dbTypes.h"
#include "kelTypes.h"
#include "quarnetApi.h"

#include <map>

class VxDbEntity;
class VxGeCurve3d;
class VxGePlane;
class VxGiViewport;

namespace VxDbKel {

using ES = Velt::ErrorStatus;

// Returns the visible and the hidden edges, for a viewer towards whom `view` points. `counts` tells for each body how many
// instances of it there are; `transforms` holds one transformation for each instance.
QUARNET_API ES flattenAHL(VxDbDatabase* drawing, const VxArray<const BODY*>& bodies, const VxArray<int>& counts,
                          const VxArray<VxGeMatrix3d>& transforms, const VxGeVector3d& view, bool, bool,
                          const VxGePlane& plane, bool, VxArray<VxDbEntity*>& visible, VxArray<VxDbEntity*>& hidden,
                          std::map<VxDbEntity*, int>* sources);
QUARNET_API ES tangentialEdgesAHL(VxDbDatabase* drawing, const VxArray<BODY*>& bodies, const VxGeVector3d& direction,
                                  bool, bool, const VxGePlane& plane, VxArray<VxDbEntity*>& edges);
QUARNET_API ES solprofAHL(VxDbDatabase* drawing, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool,
                          bool, const VxGePlane& plane, bool, const VxDbObjectId& first, const VxDbObjectId& second,
                          VxArray<VxDbObjectId>& visible, VxArray<VxDbObjectId>& hidden);
QUARNET_API ES evaluateFaceSilhouettes(const FACE* face, const VxGeMatrix3d* matrix, const VxGiViewport& view,
                                       VxArray<VxGeCurve3d*>& curves);

}   // namespace VxDbKel
