#include "gatewayFlatten.h"

#include "kelDraw.h"
#include "kernelCall.h"

namespace VxApp = VxModeler::VxApp;

namespace VxDbKel {

ES flattenAHL(VxDbDatabase* drawing, const VxArray<const BODY*>& bodies, const VxArray<int>& counts,
              const VxArray<VxGeMatrix3d>& transforms, const VxGeVector3d& view, bool flagA, bool flagB,
              const VxGePlane& plane, bool flagC, VxArray<VxDbEntity*>& visible, VxArray<VxDbEntity*>& hidden,
              std::map<VxDbEntity*, int>* sources)
{
  return callStartedKernel([&] {
    return VxApp::flattenAHL(drawing, bodies, counts, transforms, view, flagA, flagB, plane, flagC, true, visible, true,
                             hidden, sources);
  });
}

ES tangentialEdgesAHL(VxDbDatabase* drawing, const VxArray<BODY*>& bodies, const VxGeVector3d& direction, bool flagA,
                      bool flagB, const VxGePlane& plane, VxArray<VxDbEntity*>& edges)
{
  return callStartedKernel(
    [&] { return VxApp::tangentialEdgesAHL(drawing, bodies, direction, flagA, flagB, plane, edges); });
}

ES solprofAHL(VxDbDatabase* drawing, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool flagA, bool flagB,
              bool flagC, const VxGePlane& plane, bool flagD, const VxDbObjectId& first, const VxDbObjectId& second,
              VxArray<VxDbObjectId>& visible, VxArray<VxDbObjectId>& hidden)
{
  return callStartedKernel([&] {
    return VxApp::solprofAHL(drawing, bodies, view, flagA, flagB, flagC, flagD, plane, first, second, visible, hidden);
  });
}

ES evaluateFaceSilhouettes(const FACE* face, const VxGeMatrix3d* matrix, const VxGiViewport& view,
                           VxArray<VxGeCurve3d*>& curves)
{
  return callStartedKernel([&] { return VxApp::evaluateFaceSilhouettes(face, matrix, view, curves); });
}

}   // namespace VxDbKel
