/*
 * Hands each call on the public surface action to its implementation object and returns what that
 * gives. The grip functions, the listing and the check of semi-associativity are virtual, so an
 * action class can replace them, while the functions for the resulting surface are not. Grips come
 * in two forms that the parameter types tell apart: grip data with flags, and points with indices.
 * This include must also bring in the public class, which is not included by itself.
 */
#include "dbImpAssocSurfaceActionBody.h"

using Velt::ErrorStatus;
using Body = VxDbAssocSurfaceActionBody;

// The implementation class given to the constructor macro must be the one that QUARNET_BASE_CLASS
// names in the header, as the calls below go to it.
QUARNET_DEFINE_CLASS(VxDbAssocSurfaceActionBody)
QUARNET_DEFINE_ASSOC_CONSTRUCTOR(VxDbAssocSurfaceActionBody, VxDbImpAssocSurfaceActionBody)

QUARNET_FORWARD(bool Body::isSemiAssociativitySatisfiedOverride(), isSemiAssociativitySatisfiedOverride())
QUARNET_FORWARD(ErrorStatus Body::getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                                const VxGeVector3d& viewDir, int flags),
                getGripPoints(grips, viewUnit, gripSize, viewDir, flags))
QUARNET_FORWARD(ErrorStatus Body::getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes,
                                                VxArray<int>& geomIds),
                getGripPoints(points, snapModes, geomIds))
QUARNET_FORWARD(ErrorStatus Body::moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags),
                moveGripPoints(appData, offset, flags))
QUARNET_FORWARD(ErrorStatus Body::moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset),
                moveGripPoints(indices, offset))
QUARNET_FORWARD(ErrorStatus Body::moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset),
                moveStretchPoints(indices, offset))
QUARNET_FORWARD(void Body::gripStatus(VxDb::GripStat status), gripStatus(status))
QUARNET_FORWARD(ErrorStatus Body::getGripEntityUCS(const void* appData, VxGeVector3d& normal, VxGePoint3d& origin,
                                                   VxGeVector3d& xAxis),
                getGripEntityUCS(appData, normal, origin, xAxis))
QUARNET_FORWARD(void Body::list(), list())
QUARNET_FORWARD(VxDbObjectId Body::resultingSurfaceDep(bool createIfNone, bool writeOnly),
                resultingSurfaceDep(createIfNone, writeOnly))
QUARNET_FORWARD(VxDbObjectId Body::resultingSurface() const, resultingSurface())
QUARNET_FORWARD(ErrorStatus Body::setResultingSurface(const VxDbObjectId& surface, bool writeOnly),
                setResultingSurface(surface, writeOnly))
QUARNET_FORWARD(bool Body::isSemiAssociative() const, isSemiAssociative())
