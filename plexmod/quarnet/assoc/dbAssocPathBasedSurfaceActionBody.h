// dbAssocPathBasedSurfaceActionBody.h
//
// Actions on surfaces whose inputs are curves, edges and points. Everything is done by the implementation
// (dbImpAssocPathBasedSurfaceActionBody.h).
#pragma once

#include "dbAssocSurfaceActionBody.h"

class VxDbEdgeRef;
class VxDbImpAssocPathBasedSurfaceActionBody;
class VxDbPathRef;
class VxDbVertexRef;

class QUARNET_API VxDbAssocPathBasedSurfaceActionBody : public VxDbAssocSurfaceActionBody
{
  QUARNET_BASE_CLASS(VxDbAssocPathBasedSurfaceActionBody, VxDbAssocSurfaceActionBody,
                     VxDbImpAssocPathBasedSurfaceActionBody)
public:
  explicit VxDbAssocPathBasedSurfaceActionBody(VxDbAssocCreateImpObject create);

  Velt::ErrorStatus getInputPathParams(VxArray<VxDbObjectId>& params) const;
  Velt::ErrorStatus getInputVertexParams(VxArray<VxDbObjectId>& params) const;
  Velt::ErrorStatus removeAllPathParams();
  Velt::ErrorStatus removeAllVertexParams();

  // All functions that replace inputs mark the action as changed, so that the next evaluation rebuilds the surface.
  Velt::ErrorStatus setInputPaths(const VxArray<VxDbPathRef>& paths);
  Velt::ErrorStatus setInputPaths(const VxArray<VxArray<VxDbEdgeRef>>& paths);
  Velt::ErrorStatus updateInputPath(int index, const VxDbPathRef& path);
  Velt::ErrorStatus getInputPoints(VxArray<VxDbVertexRef>& points) const;
  Velt::ErrorStatus setInputPoints(const VxArray<VxDbVertexRef>& points);

  Velt::ErrorStatus makeInputPathsDrawOnTopOfResultingSurface();
};
