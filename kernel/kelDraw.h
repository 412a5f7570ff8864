// Showing bodies: sub-entity ids, facets, drawing with a cache, silhouettes, and projection to flat curves.
//
// Bodies themselves are never faceted. Facets are kept in the graphics cache, which belongs to whoever draws the body
// and may be used from several threads.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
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

  void setBody(const BODY* body);
  void invalidate();   // forgets the body, but not how many faces it had
  int getNumberOfFaces() const { return m_faces; }

  ENTITY* kelSubentPtr(const VxDbSubentId& id) const;
  VxDbSubentId kelSubentId(const ENTITY* entity) const;

  void startIter(uint32_t);
  VxDbSubentId nextSubentId(uint32_t type, bool = false);   // returns the null id at the end

private:
  const BODY* m_body = nullptr;
  int m_faces = 0;
  size_t m_next = 0;
};

// Appends the vertices of a face, edge or vertex, and their selection markers.
KEL_API Velt::ErrorStatus getKelVertexData(BodySubentIds* ids, const BODY* body, const VxDbSubentId& id,
                                           VxArray<VxGePoint3d>& points, VxArray<Int64>& markers);

namespace Draw {

struct BodyGraphicsCache;

namespace BodyGraphicsCacheManager {
KEL_API void insure(BodyGraphicsCache*& cache);   // creates a cache if there is none
KEL_API void invalidate(BodyGraphicsCache*& cache);
KEL_API void dispose(BodyGraphicsCache*& cache);
KEL_API void copyFrom(BodyGraphicsCache*& cache, const BodyGraphicsCache* source, const BODY*, const BODY*);
KEL_API void setColor(BodyGraphicsCache*, const VxCmEntityColor&);
KEL_API void transform(BodyGraphicsCache* cache, const VxGeMatrix3d& matrix, bool = false);
KEL_API Velt::ErrorStatus dwgOut(const BodyGraphicsCache*, VxDbDwgFiler* filer, bool, VxDbDatabase*);
KEL_API Velt::ErrorStatus dwgIn(BodyGraphicsCache*& cache, VxDbDwgFiler* filer);
KEL_API void setIsOverridingIsolines(BodyGraphicsCache* cache, bool on, int uCount, int vCount);
// 0: isolines; 1: on spline surfaces, the curves at their knots instead.
KEL_API void setWireframeType(BodyGraphicsCache* cache, int type);
}   // namespace BodyGraphicsCacheManager

// Draw by the settings of the database. Materials of faces are looked up in the drawing of `owner`, if one is given. Selection
// markers contain the number of the `primitive`, a step of a history; 0 if there is none. If `analysis` is not 0, the curvature of
// the faces is added to the statistics below.
KEL_API bool worldDrawBody(const BODY* body, VxGiWorldDraw* draw, const VxCmEntityColor& color,
                           const VxDbObjectId& material, BodyGraphicsCache* cache, BodySubentIds* ids, bool bothSides,
                           int primitive, bool, UInt32 analysis, VxDbDatabase* database, const VxDbObjectId& owner,
                           int gripSize);
KEL_API bool worldDrawBodyEdges(const BODY* body, VxGiWorldDraw* draw);
KEL_API bool vportDrawBody(const BODY* body, VxGiViewportDraw* draw, const VxCmEntityColor& color,
                           BodyGraphicsCache* cache, bool, int primitive, bool, VxDbDatabase* database,
                           const VxDbObjectId& owner);
KEL_API bool disableDrawingVertexMarkers(bool disable);   // returns the previous setting

}   // namespace Draw

namespace Facet {

struct Settings
{
  int kind = 0;          // 2: triangles only; otherwise also quadrangles
  double chord = 0;      // largest distance from the surface; 0: chosen by size
  double angleDeg = 0;   // largest angle between neighbouring facets; 0: 20 degrees
  double maxEdge = 0;    // longest edge; 0: any
  double aspect = 0;     // longest edge of a facet divided by its shortest; 0: any
  unsigned limit = 0;    // largest number of mesh lines across a surface; 0: any
};

// Returns a body as one connected mesh. The face data (colours, materials, mappers) belongs to the caller. The pointers
// to edge and vertex data are not changed. NullBody if there is no body.
KEL_API Velt::ErrorStatus getBodyFacets(const BODY* body, VxDbDatabase* database, const Settings& settings,
                                        VxArray<VxGePoint3d>& points, VxArray<int>& faceList, VxGiFaceData*& faceData,
                                        VxGiEdgeData*&, VxGiVertexData*&);
// Binary files hold numbers of single precision: KernelFailure if the body is so far from the origin that different
// vertices would coincide.
KEL_API Velt::ErrorStatus writeStlFile(const BODY* body, const VxGeMatrix3d& matrix, FILE* file, bool ascii,
                                       double tolerance, int& error);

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
KEL_API ES evaluateFaceSilhouettes(const FACE* face, const VxGeMatrix3d* matrix, const VxGiViewport& viewport,
                                   VxArray<VxGeCurve3d*>& curves);

// Projects bodies onto the plane as lines, arcs, ellipses and splines that do not overlap. `view` points to the viewer.
// `sources` receives the index of the body for each curve. Degenerate if some bodies or curves are missing.
KEL_API ES flattenAHL(VxDbDatabase*, const VxArray<const BODY*>& bodies, const VxArray<int>& counts,
                      const VxArray<VxGeMatrix3d>& transforms, const VxGeVector3d& view, bool, bool,
                      const VxGePlane& plane, bool, bool wantVisible, VxArray<VxDbEntity*>& visible, bool wantHidden,
                      VxArray<VxDbEntity*>& hidden, std::map<VxDbEntity*, int>* sources);
// Projects the visible edges between tangent faces. The viewer is on the other side of the plane than the bodies,
// whichever way `view` points.
KEL_API ES tangentialEdgesAHL(VxDbDatabase*, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool,
                              const VxGePlane& plane, VxArray<VxDbEntity*>& edges);
KEL_API ES solprofAHL(VxDbDatabase*, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool, bool, bool,
                      const VxGePlane&, const VxDbObjectId&, const VxDbObjectId&, VxArray<VxDbObjectId>&,
                      VxArray<VxDbObjectId>&);   // not offered: Velt::NotApplicable

}   // namespace VxApp
}   // namespace VxModeler
