// Showing bodies: sub-entity ids, facets, drawing with a cache, silhouettes, and projection to flat curves.
//
// Bodies themselves are never faceted. Facets are kept in the graphics cache, which belongs to whoever draws the body
// and may be used from several threads.
#pragma once

#include "kelTypes.h"

#include <cstdio>
#include <map>

class VxCmEntityColor;
class VxDbDatabase;
class VxDbDwgFiler;
class VxDbEntity;
class VxDbObjectId;
class VxDbSubentId;
class VxGeCurve3d;
class VxGePlane;
class VxGiEdgeData;
class VxGiFaceData;
class VxGiVertexData;
class VxGiViewport;
class VxGiViewportDraw;
class VxGiWorldDraw;

namespace VxModeler {

// Sub-entity ids of a body: type 1 face, 2 edge, 3 vertex; the index is the place in body order, from 1.
class KEL_API BodySubentIds
{
public:
  BodySubentIds() = default;   // does not need the kernel to be loaded
  explicit BodySubentIds(const BODY* body);

  void setBody(const BODY*);
  void invalidate();   // forgets the body, but not how many faces it had
  int getNumberOfFaces() const { return m_faces; }

  ENTITY* kelSubentPtr(const VxDbSubentId&) const;
  VxDbSubentId kelSubentId(const ENTITY*) const;

  void startIter(uint32_t type);
  VxDbSubentId nextSubentId(uint32_t type, bool = false);   // returns the null id at the end

private:
  const BODY* m_body = nullptr;
  int m_faces = 0;
  size_t m_next = 0;
};

// Appends the vertices of a face, edge or vertex, and their selection markers.
KEL_API Velt::ErrorStatus getKelVertexData(BodySubentIds*, const BODY*, const VxDbSubentId&, VxArray<VxGePoint3d>&,
                                           VxArray<Int64>& markers);

namespace Draw {

struct BodyGraphicsCache;

namespace BodyGraphicsCacheManager {
KEL_API void insure(BodyGraphicsCache*&);   // creates a cache if there is none
KEL_API void invalidate(BodyGraphicsCache*&);
KEL_API void dispose(BodyGraphicsCache*&);
KEL_API void copyFrom(BodyGraphicsCache*&, const BodyGraphicsCache*, const BODY* body, const BODY* sourceBody);
KEL_API void setColor(BodyGraphicsCache*, const VxCmEntityColor&);
KEL_API void transform(BodyGraphicsCache*, const VxGeMatrix3d&, bool = false);
KEL_API Velt::ErrorStatus dwgOut(const BodyGraphicsCache*, VxDbDwgFiler*, bool keepIsolines, VxDbDatabase*);
KEL_API Velt::ErrorStatus dwgIn(BodyGraphicsCache*&, VxDbDwgFiler*);
KEL_API void setIsOverridingIsolines(BodyGraphicsCache*, bool on, int uCount, int vCount);
// 0: isolines; 1: on spline surfaces, the curves at their knots instead.
KEL_API void setWireframeType(BodyGraphicsCache*, int type);
}   // namespace BodyGraphicsCacheManager

// Draws by the settings of the database. Materials of faces are looked up in the drawing of `owner`, if one is given.
KEL_API bool worldDrawBody(const BODY*, VxGiWorldDraw*, const VxCmEntityColor&, const VxDbObjectId& material,
                           BodyGraphicsCache*, BodySubentIds*, bool option, int primitive, bool, UInt32 analysis,
                           VxDbDatabase*, const VxDbObjectId& owner, int gripSize);
KEL_API bool worldDrawBodyEdges(const BODY*, VxGiWorldDraw*);
KEL_API bool vportDrawBody(const BODY*, VxGiViewportDraw*, const VxCmEntityColor&, BodyGraphicsCache*, bool option,
                           int primitive, bool, VxDbDatabase*, const VxDbObjectId& owner);
KEL_API bool disableDrawingVertexMarkers(bool);   // returns the previous setting

}   // namespace Draw

namespace Facet {

struct Settings
{
  int kind = 0;       // 2: triangles only; otherwise also quadrangles
  double chord = 0;   // largest distance from the surface; 0: chosen by size
  double angleDeg = 0;
  double maxEdge = 0;
  double aspect = 0;
  unsigned limit = 0;
};

// Returns a body as one connected mesh. The face data (colours, materials, mappers) belongs to the caller. The pointers
// to edge and vertex data are not changed. NullBody if there is no body.
KEL_API Velt::ErrorStatus getBodyFacets(const BODY*, VxDbDatabase*, const Settings&, VxArray<VxGePoint3d>& points,
                                        VxArray<int>& faceList, VxGiFaceData*&, VxGiEdgeData*&, VxGiVertexData*&);
// Binary files hold numbers of single precision: KernelFailure if the body is so far from the origin that different
// vertices would coincide.
KEL_API Velt::ErrorStatus writeStlFile(const BODY*, const VxGeMatrix3d&, FILE*, bool ascii, double tolerance,
                                       int& error);

}   // namespace Facet

// Return the range, or the deviation and mean, of the Gaussian curvature of all faces that were drawn with `analysis`
// since the last reset.
KEL_API bool modelerSurfaceAnalysisGetMaxMinCurvature(double& maximum, double& minimum);
KEL_API bool modelerSurfaceAnalysisGetStandardDeviation(double& deviation, double& mean);
KEL_API void modelerSurfaceAnalysisResetCurvCalculation();

namespace VxApp {

using ES = Velt::ErrorStatus;

// Returns the silhouettes of a face in its own coordinates, in the same order for the same view. The matrix transforms
// these coordinates to those of the viewport.
KEL_API ES evaluateFaceSilhouettes(const FACE*, const VxGeMatrix3d*, const VxGiViewport&, VxArray<VxGeCurve3d*>&);

// Projects bodies onto the plane as lines, arcs, ellipses and splines that do not overlap. `view` points to the viewer.
// `sources` receives the index of the body for each curve. Degenerate if some bodies or curves are missing.
KEL_API ES flattenAHL(VxDbDatabase*, const VxArray<const BODY*>& bodies, const VxArray<int>& counts,
                      const VxArray<VxGeMatrix3d>& transforms, const VxGeVector3d& view, bool, bool, const VxGePlane&,
                      bool, bool wantVisible, VxArray<VxDbEntity*>& visible, bool wantHidden,
                      VxArray<VxDbEntity*>& hidden, std::map<VxDbEntity*, int>* sources);
// Projects the visible edges between tangent faces. The viewer is on the other side of the plane than the bodies,
// whichever way `view` points.
KEL_API ES tangentialEdgesAHL(VxDbDatabase*, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool,
                              const VxGePlane&, VxArray<VxDbEntity*>&);
KEL_API ES solprofAHL(VxDbDatabase*, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool, bool, bool,
                      const VxGePlane&, const VxDbObjectId&, const VxDbObjectId&, VxArray<VxDbObjectId>&,
                      VxArray<VxDbObjectId>&);   // not offered: Velt::NotApplicable

}   // namespace VxApp
}   // namespace VxModeler
