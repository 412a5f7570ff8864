// Walking a body: lists of its parts in body order, and views that answer questions about one part.
//
// Body order is the order of faces, then of loops, coedges, edges and vertices as met on the faces. A copy of a body, a
// restored one and one built again by the same steps list the same parts in the same places.
//
// A view holds nothing but a pointer to an entity. If this is null, or an entity of another kind, the functions return
// false, 0, null or an empty list.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include "kelTypes.h"

class VxGeBoundBlock3d;
class VxGeCurve3d;
class VxGePlane;
class VxGeSurface;

namespace VxModeler {
namespace Topo {

class VxKelFace;
class VxKelLump;
class VxKelLoop;
class VxKelCoedge;
class VxKelEdge;
class VxKelVertex;

template<class E>
class KelView
{
public:
  KelView() = default;
  explicit KelView(const ENTITY* entity) : m_entity(const_cast<ENTITY*>(entity)) {}

  E* entity() const { return static_cast<E*>(m_entity); }
  bool isNull() const { return !m_entity; }
  bool operator==(const KelView& other) const { return m_entity == other.m_entity; }
  bool operator!=(const KelView& other) const { return m_entity != other.m_entity; }

protected:
  ENTITY* m_entity = nullptr;
};

class KEL_API VxKelBody : public KelView<BODY>
{
public:
  using KelView::KelView;

  bool isEmpty() const;         // no faces, edges or vertices
  bool isSolid() const;         // at least one lump bounds a volume
  bool isClosedSolid() const;   // all lumps do, and there is nothing else
  bool isSheetBody() const;     // faces that bound no volume
  bool isWireBody() const;      // edges without faces
  bool isMixedBody() const;     // several of these kinds

  std::vector<VxKelLump> getLumps() const;
  std::vector<WIRE*> getWires() const;
  std::vector<VxKelLoop> getLoops() const;
  std::vector<VxKelFace> getFaces() const;
  std::vector<VxKelEdge> getEdges(bool = true) const;
  std::vector<VxKelVertex> getVertices() const;
  VxKelFace getFaceAt(int index) const;
  int getFaceCount() const;
  int getEdgeCount() const;

  double getVolume(double) const;
  bool getBoundingBox(VxGeBoundBlock3d& block) const;
  bool getCentroid(VxGePoint3d& centroid, double) const;

  BODY* copy(bool = true) const;
};

class KEL_API VxKelLump : public KelView<LUMP>
{
public:
  using KelView::KelView;

  std::vector<VxKelFace> getFaces() const;
  int getShellCount() const;
};

class KEL_API VxKelLoop : public KelView<LOOP>
{
public:
  using KelView::KelView;

  std::vector<VxKelEdge> getEdges() const;   // as the loop runs
  bool isInternal() const;                   // not the face's outer loop
  int getCoedgeCount() const;
  VxKelFace getFace() const;
};

class KEL_API VxKelCoedge : public KelView<COEDGE>
{
public:
  using KelView::KelView;

  VxKelCoedge getNext() const;
  VxKelCoedge getPrev() const;
  VxKelEdge getEdge() const;
  VxKelFace getFace() const;
  VxKelLoop getLoop() const;
  bool isReversed() const;   // runs against its edge
};

class KEL_API VxKelVertex : public KelView<VERTEX>
{
public:
  using KelView::KelView;

  VxGePoint3d getPoint() const;
  std::vector<VxKelEdge> getEdges() const;
};

// Normals point out of a solid. The parameters (u, v) of a point are kept through copy, save and transform.
class KEL_API VxKelFace : public KelView<FACE>
{
public:
  using KelView::KelView;

  VxKelBody getBody() const;
  std::vector<VxKelLoop> getLoops() const;   // the outer one first
  VxKelLoop getOuterLoop() const;

  bool isPlanar(VxGePoint3d* point = nullptr, VxGeVector3d* normal = nullptr) const;
  bool getPlane(VxGePlane& plane) const;
  bool getPlanarFaceNormal(VxGeVector3d& normal) const;
  bool isSpline() const;
  bool isDegenerate() const;
  bool contains(const VxGePoint3d& point) const;
  bool getSnapCenter(VxGePoint3d& center) const;
  // Returns the apexes of the face, such as that of a cone, even if no edge ends there. Empty for a sphere.
  std::vector<VxGePoint3d> getApexes() const;

  bool paramOf(const VxGePoint3d& point, double& u, double& v) const;
  // Evaluates a point and its derivatives: du, dv for order 1, also duu, duv, dvv for order 2. Returns the number of
  // derivatives, or -1 outside the face's range.
  int evaluate(double u, double v, VxGePoint3d& point, std::vector<VxGeVector3d>* derivatives = nullptr,
               int order = 0) const;
  VxGePoint3d pointAt(double u, double v) const;   // outside the range, too
  bool evalNormal(double u, double v, VxGeVector3d& normal) const;
  bool evalNormalAtPoint(const VxGePoint3d& point, VxGeVector3d& normal, VxGePoint3d* foot = nullptr) const;

  bool isClosedInU() const;
  bool isClosedInV() const;
  bool isC1ContinuousInU() const;
  bool isC1ContinuousInV() const;
  double getPeriodU() const;   // 0 when not periodic
  double getPeriodV() const;

  VxGeSurface* getSurface() const;   // the caller's
  // Returns the curves of each loop, trimmed at its vertices. They belong to the caller.
  bool getCurvesLoops(std::vector<std::vector<VxGeCurve3d*>>& loops, bool = true) const;
};

// Start, end, tangents and parameters refer to the direction of the edge itself, not to that of the loops that use it.
class KEL_API VxKelEdge : public KelView<EDGE>
{
public:
  using KelView::KelView;

  VxGePoint3d getStartPoint(bool = false) const;
  VxGePoint3d getEndPoint(bool = false) const;
  VxGePoint3d getMidPoint() const;
  // `curvature` receives the curvature vector there, zero on a line.
  VxGeVector3d getStartTangent(bool = false, VxGeVector3d* curvature = nullptr) const;
  VxGeVector3d getEndTangent(bool = false, VxGeVector3d* curvature = nullptr) const;

  bool getParamRange(double& first, double& last) const;
  // Evaluates a point and derivatives 1 to `count`. Returns the number of derivatives, or -1 outside the range.
  int evaluate(double t, VxGePoint3d& point, std::vector<VxGeVector3d>* derivatives = nullptr, size_t count = 0) const;
  bool paramOf(const VxGePoint3d& point, double& t, double tolerance) const;
  // Returns the foot of the perpendicular. On a straight edge it may lie beyond the ends; on others it is the nearest
  // point.
  bool getPerpPoint(const VxGePoint3d& point, VxGePoint3d& foot, double& t, bool = false, bool = false) const;
  bool distance(const VxGePoint3d& point, double& distance, VxGePoint3d& closest) const;

  std::vector<VxKelFace> getFaces(bool = true) const;   // each once
  VxKelCoedge getCoedge(const VxKelFace& face) const;   // the first one if the face is null
};

}   // namespace Topo

namespace Query {

using ES = Velt::ErrorStatus;

// Lists hold each entity once, in body order. Without `append` the list is emptied first.
KEL_API ES getAllFaces(const BODY* body, VxArray<FACE*>& faces, bool append);
KEL_API ES getAllEdges(const BODY* body, VxArray<EDGE*>& edges, bool append);
KEL_API ES getAllVertices(const BODY* body, std::vector<Topo::VxKelVertex>& vertices, bool append);
KEL_API ES getAllFaceEdges(const FACE* face, VxArray<EDGE*>& edges, bool append);
KEL_API ES getAllFaceEdges(const BODY* body, VxArray<EDGE*>& edges, bool append);   // edges of faces only
KEL_API ES getAllWireEdges(const BODY* body, VxArray<EDGE*>& edges, bool append);   // edges of wires only
KEL_API ES getAllEdgeFaces(const EDGE* edge, VxArray<FACE*>& faces, bool append);
// Lists the edges of the loop to which this edge belongs.
KEL_API ES getAllFaceLoopEdges(const FACE* face, const EDGE* edge, VxArray<EDGE*>& edges, bool append);

// Edges loop by loop, so an edge between two faces comes twice; the counts tell where faces and loops begin.
KEL_API ES getAllLoopsEdges(const BODY* body, VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                            VxArray<int>& edgesPerFace, VxArray<EDGE*>& edges);

KEL_API ES orderWireEdges(VxArray<EDGE*>& edges);                             // into a chain
KEL_API ES getCoedges(const ENTITY* entity, std::vector<COEDGE*>& coedges);   // of a loop, wire, edge or vertex
KEL_API ES getEdgeVertices(const EDGE* edge, VERTEX*& start, VERTEX*& end);   // null on a closed edge without vertex

KEL_API bool isEntityBody(const ENTITY* entity);
KEL_API bool isEntityFace(const ENTITY* entity);
KEL_API bool isEntityEdge(const ENTITY* entity);

// True if an edge, or the only edge of a body, is a curve of this kind.
KEL_API bool isEntityLine(const ENTITY* entity);
KEL_API bool isEntityCircle(const ENTITY* entity);   // closed
KEL_API bool isEntityArc(const ENTITY* entity);      // open
KEL_API bool isEntityEllipse(const ENTITY* entity);
KEL_API bool isEntitySpline(const ENTITY* entity);
KEL_API bool isEntityPoint(const ENTITY* entity, VxGePoint3d& point);   // a vertex, or a body of one
KEL_API bool isWireBody(const BODY* body, bool = true);

// True for a planar face, and for a sheet whose faces all lie in one plane, oriented either way.
KEL_API bool isEntityRegion(const ENTITY* entity);
KEL_API bool coplanarRegions(const BODY* one, const BODY* other);

KEL_API bool isDegenerate(const ENTITY* entity, bool = false);   // an edge without length, a face without area
KEL_API bool isManifoldEntity(const ENTITY* entity);             // no edge is shared by more than two faces
KEL_API bool hasRotation(const BODY*);                           // always false: boxes of bodies are tight in any pose

KEL_API BODY* getOwningBody(const ENTITY* entity);   // null for a loose piece

}   // namespace Query

namespace VxApp {
// Lists all edges that are not degenerate.
KEL_API Velt::ErrorStatus getEdgesFiltered(const ENTITY* entity, std::vector<EDGE*>& edges, bool, bool);
}   // namespace VxApp

namespace KelUtils {
KEL_API Velt::ErrorStatus getWireEntityEdges(const ENTITY* wire, EDGE*& first,
                                             EDGE*& last);          // equal for a single edge
KEL_API EDGE* edgeFromEntity(const ENTITY* entity, bool = false);   // the entity itself, or the first edge of a body
}   // namespace KelUtils

}   // namespace VxModeler
