// gatewayFlatten.h
//
// Bodies laid flat on a plane as curves. Arguments and answers are those of the kernel's functions of the same names
// (kelDraw.h); flags without a name change nothing. Without a kernel the answer is KernelFailure; nothing here loads it.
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

// What a viewer sees to whom `view` points, and what is hidden from him. A count says how many times a body stands in the
// picture; each time has a transform.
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
