// Showing bodies: sub-entity ids, facets, drawing with a cache, silhouettes, and projection to flat curves.
//
// A body is never faceted in place. Facets live in the graphics cache, which belongs to whoever draws the body and may
// be used from several threads.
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
  BodySubentIds() = default;   // needs no kernel
  explicit BodySubentIds(const BODY* body);

  void setBody(const BODY*);
  void invalidate();   // forgets the body, but not how many faces it had
  int getNumberOfFaces() const { return m_faces; }

  ENTITY* kelSubentPtr(const VxDbSubentId&) const;
  VxDbSubentId kelSubentId(const ENTITY*) const;

  void startIter(uint32_t type);
  VxDbSubentId nextSubentId(uint32_t type, bool = false);   // the null id ends it

private:
  const BODY* m_body = nullptr;
  int m_faces = 0;
  size_t m_next = 0;
};

// The vertices of a face, edge or vertex with their markers, appended.
KEL_API Velt::ErrorStatus getKelVertexData(BodySubentIds*, const BODY*, const VxDbSubentId&, VxArray<VxGePoint3d>&,
                                           VxArray<Int64>& markers);

namespace Draw {

struct BodyGraphicsCache;

namespace BodyGraphicsCacheManager {
KEL_API void insure(BodyGraphicsCache*&);   // makes one when there is none
KEL_API void invalidate(BodyGraphicsCache*&);
KEL_API void dispose(BodyGraphicsCache*&);
KEL_API void copyFrom(BodyGraphicsCache*&, const BodyGraphicsCache*, const BODY* body, const BODY* sourceBody);
KEL_API void setColor(BodyGraphicsCache*, const VxCmEntityColor&);
KEL_API void transform(BodyGraphicsCache*, const VxGeMatrix3d&, bool = false);
KEL_API Velt::ErrorStatus dwgOut(const BodyGraphicsCache*, VxDbDwgFiler*, bool keepIsolines, VxDbDatabase*);
KEL_API Velt::ErrorStatus dwgIn(BodyGraphicsCache*&, VxDbDwgFiler*);
KEL_API void setIsOverridingIsolines(BodyGraphicsCache*, bool on, int uCount, int vCount);
KEL_API void setWireframeType(BodyGraphicsCache*, int type);   // 0 isolines, 1 isoparameter curves of spline surfaces
}   // namespace BodyGraphicsCacheManager

// As the settings of the database say. Materials of faces are looked up in the drawing of the owner, when one is named.
KEL_API bool worldDrawBody(const BODY*, VxGiWorldDraw*, const VxCmEntityColor&, const VxDbObjectId& material,
                           BodyGraphicsCache*, BodySubentIds*, bool option, int primitive, bool, UInt32 analysis,
                           VxDbDatabase*, const VxDbObjectId& owner, int gripSize);
KEL_API bool worldDrawBodyEdges(const BODY*, VxGiWorldDraw*);
KEL_API bool vportDrawBody(const BODY*, VxGiViewportDraw*, const VxCmEntityColor&, BodyGraphicsCache*, bool option,
                           int primitive, bool, VxDbDatabase*, const VxDbObjectId& owner);
KEL_API bool disableDrawingVertexMarkers(bool);   // the setting before

}   // namespace Draw

namespace Facet {

struct Settings
{
  int kind = 0;       // 2: triangles, and no new point on planar faces with straight edges
  double chord = 0;   // largest distance from the surface; 0: chosen by size
  double angleDeg = 0;
  double maxEdge = 0;
  double aspect = 0;
  unsigned limit = 0;
};

// One connected mesh. The face data (colours, materials, mappers) is made for the caller; there is nothing to say of
// edges and vertices, and those pointers stay as they are. NullBody without a body.
KEL_API Velt::ErrorStatus getBodyFacets(const BODY*, VxDbDatabase*, const Settings&, VxArray<VxGePoint3d>& points,
                                        VxArray<int>& faceList, VxGiFaceData*&, VxGiEdgeData*&, VxGiVertexData*&);
// Numbers in binary files are coarse. So far from the origin that they do not tell all corners apart: KernelFailure.
KEL_API Velt::ErrorStatus writeStlFile(const BODY*, const VxGeMatrix3d&, FILE*, bool ascii, double tolerance,
                                       int& error);

}   // namespace Facet

// Gaussian curvature over the faces drawn with an analysis since the last reset.
KEL_API bool modelerSurfaceAnalysisGetMaxMinCurvature(double& maximum, double& minimum);
KEL_API bool modelerSurfaceAnalysisGetStandardDeviation(double& deviation, double& mean);
KEL_API void modelerSurfaceAnalysisResetCurvCalculation();

namespace VxApp {

using ES = Velt::ErrorStatus;

// Lines along which the face turns away from the viewer, in the face's own coordinates; the matrix leads from these to
// the viewport's. The same view gives the same order.
KEL_API ES evaluateFaceSilhouettes(const FACE*, const VxGeMatrix3d*, const VxGiViewport&, VxArray<VxGeCurve3d*>&);

// Bodies projected to the plane as lines, arcs, ellipses and splines, as seen by a viewer to whom the vector points. No
// line lies on another. The map tells the body of each curve by its place in the array. Degenerate when some bodies are
// missing.
KEL_API ES flattenAHL(VxDbDatabase*, const VxArray<const BODY*>& bodies, const VxArray<int>& counts,
                      const VxArray<VxGeMatrix3d>& transforms, const VxGeVector3d& view, bool, bool, const VxGePlane&,
                      bool, bool wantVisible, VxArray<VxDbEntity*>& visible, bool wantHidden,
                      VxArray<VxDbEntity*>& hidden, std::map<VxDbEntity*, int>* sources);
// The visible edges across which faces go on smoothly, seen from the other side of the plane.
KEL_API ES tangentialEdgesAHL(VxDbDatabase*, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool,
                              const VxGePlane&, VxArray<VxDbEntity*>&);
KEL_API ES solprofAHL(VxDbDatabase*, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool, bool, bool,
                      const VxGePlane&, const VxDbObjectId&, const VxDbObjectId&, VxArray<VxDbObjectId>&,
                      VxArray<VxDbObjectId>&);   // not offered: Velt::NotApplicable

}   // namespace VxApp
}   // namespace VxModeler
