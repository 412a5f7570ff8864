/*
 * Connects the public class to its implementation: each method passes its arguments on and returns
 * the result. The two forms of setInputPaths are told apart by the type of their argument, path
 * references or an array of edge references for each path. Where the implementation takes a string
 * that the public method does not have, as for the path parameters and the input points, an empty
 * one is passed.
 */
#include "dbAssocPathBasedSurfaceActionBody.h"

#include "dbImpAssocPathBasedSurfaceActionBody.h"

using Velt::ErrorStatus;
using Body = VxDbAssocPathBasedSurfaceActionBody;

QUARNET_DEFINE_CLASS(VxDbAssocPathBasedSurfaceActionBody)
QUARNET_DEFINE_ASSOC_CONSTRUCTOR(VxDbAssocPathBasedSurfaceActionBody, VxDbImpAssocPathBasedSurfaceActionBody)

QUARNET_FORWARD(ErrorStatus Body::getInputPathParams(VxArray<VxDbObjectId>& params) const,
                getInputPathParams(params, VxString()))
QUARNET_FORWARD(ErrorStatus Body::getInputVertexParams(VxArray<VxDbObjectId>& params) const,
                getInputVertexParams(params))
QUARNET_FORWARD(ErrorStatus Body::removeAllPathParams(), removeAllPathParams())
QUARNET_FORWARD(ErrorStatus Body::removeAllVertexParams(), removeAllVertexParams())
QUARNET_FORWARD(ErrorStatus Body::setInputPaths(const VxArray<VxDbPathRef>& paths), setInputPaths(paths))
QUARNET_FORWARD(ErrorStatus Body::setInputPaths(const VxArray<VxArray<VxDbEdgeRef>>& paths), setInputPaths(paths))
QUARNET_FORWARD(ErrorStatus Body::updateInputPath(int index, const VxDbPathRef& path), updateInputPath(index, path))
QUARNET_FORWARD(ErrorStatus Body::getInputPoints(VxArray<VxDbVertexRef>& points) const, getInputPoints(points))
QUARNET_FORWARD(ErrorStatus Body::setInputPoints(const VxArray<VxDbVertexRef>& points),
                setInputPoints(points, VxString()))
QUARNET_FORWARD(ErrorStatus Body::makeInputPathsDrawOnTopOfResultingSurface(),
                makeInputPathsDrawOnTopOfResultingSurface())
