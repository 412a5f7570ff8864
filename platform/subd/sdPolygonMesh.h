// sdPolygonMesh.h
//
// The mesh as the user built it: vertices, faces with any number of corners, and a crease for every edge. All editing
// happens here. An edit works on a copy that takes the mesh's place when it is done, so a refused edit changes nothing.
//
// Faces, edges and vertices go by index. Whoever hangs data on them can follow an edit: untouched faces and edges keep
// their order, new ones come behind them, gaps close; and values that were set per face (see below) travel from a face
// to everything that is made of it.
//
// References that this class hands out are good until its next change. Statuses: InvalidInput for an argument that does
// not fit, OutOfMemory.
#pragma once

#include "dbColor.h"
#include "geMatrix.h"
#include "sdTypes.h"

#include <memory>
#include <vector>

class VxGeBoundBlock3d;
struct SdMeshData;

class ZqSdPolygonMesh
{
public:
  ZqSdPolygonMesh();
  virtual ~ZqSdPolygonMesh();
  ZqSdPolygonMesh(const ZqSdPolygonMesh&) = delete;
  ZqSdPolygonMesh& operator=(const ZqSdPolygonMesh&) = delete;

  // With everything, the selection and the values per face included. Null without memory.
  std::unique_ptr<ZqSdPolygonMesh> clone() const;

  // --- the whole mesh

  // Two empty arrays make an empty mesh.
  Velt::ErrorStatus setMesh(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList);
  // The same, then repairs what came from elsewhere: corners that repeat their neighbour and double faces go, and the
  // faces of each connected piece are turned to agree with its first one.
  Velt::ErrorStatus setMeshValidate(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList,
                                    unsigned& repairs);
  // When every edge is named once, the given order becomes the order of the edges. Otherwise values go to the edges
  // between the same vertices, and pairs that are no edge are passed over.
  Velt::ErrorStatus setEdgeCreaseArray(const VxArray<ZqSdEdge>& edges, const VxArray<double>& creases);

  // Positions may be written in place. Normals and orientation follow when the mesh is smoothed again.
  virtual VxArray<VxGePoint3d>& vertices();
  virtual const VxArray<VxGePoint3d>& vertices() const;
  virtual Velt::ErrorStatus replaceVertices(const VxArray<VxGePoint3d>& vertices);   // as many as there are
  virtual const VxArray<int>& faceList() const;
  virtual const VxArray<VxGeVector3d>& normals() const;   // one for each face
  virtual int faceCount() const;
  virtual const VxArray<ZqSdEdge>& edges() const;
  virtual const VxArray<double>& creases() const;   // one for each edge

  // Arrays with one element for each vertex, or none. They are kept for the caller until the faces change.
  virtual Velt::ErrorStatus setVertexNormals(const VxArray<VxGeVector3d>& normals);
  virtual const VxArray<VxGeVector3d>& vertexNormals() const;
  virtual Velt::ErrorStatus setVertexTextures(const VxArray<VxGePoint3d>& coordinates);
  virtual const VxArray<VxGePoint3d>& vertexTextures() const;
  virtual Velt::ErrorStatus setVertexColors(const VxArray<VxCmEntityColor>& colors);
  virtual const VxArray<VxCmEntityColor>& vertexColors() const;

  bool closed = false;         // every edge has two faces, which run along it in opposite directions
  double orientation = 0.0;    // the volume; negative when the faces look inwards
  bool interruptible = true;   // kept for the conversions

  void refreshShape();                        // normals and orientation, after positions were written
  bool bounds(VxGeBoundBlock3d& box) const;   // false without vertices
  VxGeVector3d computeFaceNormal(const VxArray<int>& vertexIndices) const;

  // --- neighbours. Type and index may be anything: InvalidInput when there is no such part.

  int getNumSubentId(int type) const;
  // What the part consists of or touches. A face's come in the order of its corners; a vertex's vertices are those at
  // the other ends of its edges; edges and faces do not count themselves.
  Velt::ErrorStatus getSubentAdjacentFaceIdxArray(int type, Int64 index, VxArray<int>& faces) const;
  Velt::ErrorStatus getSubentAdjacentEdgeIdxArray(int type, Int64 index, VxArray<int>& edges) const;
  Velt::ErrorStatus getSubentVertIdxArray(int type, Int64 index, VxArray<int>& vertices) const;
  // Vertices inside the mesh, not on its border, with so many edges.
  void getVerticesWithValenceCondition(int atLeast, int atMost, VxArray<int>& vertices) const;

  // --- values per face: plain bytes of one size under an id. A face made of another one takes its value over, the
  // first one's when several were merged; other new faces get the default. setMesh leaves the default everywhere,
  // except right after a refinement (sdSubDMesh.h).

  void deletePerFaceDataArrays();
  Velt::ErrorStatus addPerFaceDataArray(const void* defaultValue, int size, int& id);
  Velt::ErrorStatus setPerFaceData(const void* value, int id, int face);
  bool getPerFaceData(void* value, int id, int face) const;
  Velt::ErrorStatus setPerFaceDataArray(int id, const void* values);   // of all faces

  // --- selection, on which the edits work. It is empty once faces have changed.

  Velt::ErrorStatus clearSelectionSet();
  Velt::ErrorStatus appendToSelectionSet(int type, const VxArray<int>& indices);   // all or none
  Velt::ErrorStatus selectAllSelectionSet(int type);

  // The faces that a change of the selection moves: selected ones and those at selected edges and vertices. Each
  // round adds all faces that share a vertex with them.
  Velt::ErrorStatus updateAffectedFaces();
  Velt::ErrorStatus dilateAffectedFaces(int rounds);
  const VxArray<int>& affectedFaces() const;   // ascending
  Velt::ErrorStatus deleteAffectedFaces();

  // --- edits. All refuse what would leave an edge with more than two faces.

  // Cuts a face from one place on its outline to another. A place is a vertex, or a point on an edge, which becomes a
  // vertex of the neighbour too.
  Velt::ErrorStatus splitFace(int face, int fromType, int fromIndex, const VxGePoint3d& fromPoint, int toType,
                              int toIndex, const VxGePoint3d& toPoint);

  // Selected faces are moved out by the height, and walls grow behind them. Without a direction they follow their own
  // normal. The taper is an angle by which walls lean inwards. "Connected" moves faces that share edges as one piece.
  Velt::ErrorStatus extrudeFacesUsingSelectionSet(double height, const VxGeVector3d& direction, double taper);
  Velt::ErrorStatus extrudeConnectedFacesUsingSelectionSet(double height, const VxGeVector3d& direction, double taper,
                                                           bool);
  // The faces travel along the path and turn with it, leaving a ring of vertices at each of its points.
  Velt::ErrorStatus extrudeFacesAlongPath(const VxArray<VxGePoint3d>& path, double taper);
  Velt::ErrorStatus extrudeConnectedFacesAlongPath(const VxArray<VxGePoint3d>& path, double taper);

  // Each connected set of selected faces becomes one face. Sets that cannot (one face alone, or around a hole) stay
  // and are counted; InvalidInput when nothing was merged. The vertices of the outline stay.
  Velt::ErrorStatus mergeFacesUsingSelectionSet(int& invalid);
  Velt::ErrorStatus collapseEdge(int edge, bool atPoint, const VxGePoint3d& point);   // else to its middle
  Velt::ErrorStatus collapseFace(int face);                                           // to its middle
  // One face for each loop of selected border edges. An open chain of two or more is closed by a new edge.
  Velt::ErrorStatus addFacesUsingSelectionSet();
  // Turns the edge between two triangles to join the other two corners.
  Velt::ErrorStatus flipTriEdge(int edge);
  // On selected edges, and all edges of selected faces and vertices. 0, -1 or a positive number.
  Velt::ErrorStatus setEdgeCreaseUsingSelection(double crease);

  // Moves every vertex of the selection once.
  Velt::ErrorStatus transformSelection(const VxGeMatrix3d& matrix);
  // Moves everything. A mirroring turns the faces round, so that they still look outwards.
  Velt::ErrorStatus transform(const VxGeMatrix3d& matrix);

  // --- shapes of unit size around the origin, placed by a matrix. The order of the faces is fixed, by sides, because
  // colours of solids are handed over by it.

  // Edge 1. Sides: top, bottom, +y, -y, +x, -x.
  Velt::ErrorStatus setMeshBox(int alongX, int alongY, int alongZ, const VxGeMatrix3d& matrix);
  // Radius 1.
  Velt::ErrorStatus setMeshSphere(int around, int bands, const VxGeMatrix3d& matrix);
  // Radius 1, height 2. Sides: the mantle, bottom, top.
  Velt::ErrorStatus setMeshCylinder(int around, int rings, int bands, const VxGeMatrix3d& matrix);
  // The same with another radius at the top; there is no top face when it is 0.
  Velt::ErrorStatus setMeshCone(int around, int rings, int bands, double topRadius, const VxGeMatrix3d& matrix);
  Velt::ErrorStatus setMeshTorus(int around, int aroundTube, double radius, double tubeRadius,
                                 const VxGeMatrix3d& matrix);
  // Half of the unit box, upright at -x. Sides: slope, upright, bottom, then both ends.
  Velt::ErrorStatus setMeshWedge(int bottom, int width, int upright, int slope, int rings, const VxGeMatrix3d& matrix);
  // Corners at radius 1, height 2. Sides: bottom, top unless its radius is 0, then one after the other.
  Velt::ErrorStatus setMeshPyramid(int sides, int alongSide, int rings, int bands, double topRadius,
                                   const VxGeMatrix3d& matrix);

  // --- for the library itself

  const SdMeshData& data() const { return *m; }
  void adopt(std::unique_ptr<SdMeshData> fresh);
  void noteRefinement(std::vector<int> origins);   // for each face of the next setMesh the old one

private:
  bool has(int type, Int64 index) const;

  std::unique_ptr<SdMeshData> m;
};
