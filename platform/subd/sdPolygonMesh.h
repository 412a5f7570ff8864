// sdPolygonMesh.h
//
// The mesh as the user built it: vertices, faces with any number of corners, and a crease for every edge. It has all
// editing functions. They work on a copy, which replaces the mesh at the end, so an edit that fails changes nothing.
//
// Faces, edges and vertices are identified by index. Callers that attach data to them can follow an edit: unchanged
// faces and edges keep their order, new ones come after them, and gaps are closed. Values per face (see below) are
// passed on from a face to all that are made from it.
//
// References that this class returns are valid until its next change. Functions return InvalidInput for unsuitable
// arguments, and OutOfMemory.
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

  // Copies everything, including the selection and the values per face. Null if there is not enough memory.
  std::unique_ptr<ZqSdPolygonMesh> clone() const;

  // --- the whole mesh

  // Two empty arrays make an empty mesh.
  Velt::ErrorStatus setMesh(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList);
  // Sets a mesh from another source and repairs it: removes repeated corners and duplicate faces, and gives all faces
  // of a connected piece the orientation of its first one. `repairs` returns the number of changes.
  Velt::ErrorStatus setMeshValidate(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList,
                                    unsigned& repairs);
  // If the list has every edge exactly once, the edges take on its order. Otherwise each value goes to the edge between
  // the same vertices, edges that are not listed become smooth, and pairs that are no edge are ignored.
  Velt::ErrorStatus setEdgeCreaseArray(const VxArray<ZqSdEdge>& edges, const VxArray<double>& creases);

  // Positions may be changed in place. Call refreshShape afterwards, unless the mesh is subdivided next: normals and
  // orientation are not updated before.
  virtual VxArray<VxGePoint3d>& vertices();
  virtual const VxArray<VxGePoint3d>& vertices() const;
  virtual Velt::ErrorStatus replaceVertices(const VxArray<VxGePoint3d>& vertices);   // as many as before
  virtual const VxArray<int>& faceList() const;
  virtual const VxArray<VxGeVector3d>& normals() const;   // one for each face
  virtual int faceCount() const;
  virtual const VxArray<ZqSdEdge>& edges() const;
  virtual const VxArray<double>& creases() const;   // one for each edge

  // Data that the mesh only keeps for the caller: arrays with one element for each vertex, or none. Any change of faces
  // removes them.
  virtual Velt::ErrorStatus setVertexNormals(const VxArray<VxGeVector3d>& normals);
  virtual const VxArray<VxGeVector3d>& vertexNormals() const;
  virtual Velt::ErrorStatus setVertexTextures(const VxArray<VxGePoint3d>& coordinates);
  virtual const VxArray<VxGePoint3d>& vertexTextures() const;
  virtual Velt::ErrorStatus setVertexColors(const VxArray<VxCmEntityColor>& colors);
  virtual const VxArray<VxCmEntityColor>& vertexColors() const;

  bool closed = false;         // every edge has two faces, which run along it in opposite directions
  double orientation = 0.0;    // the enclosed volume; negative if the normals point inwards
  bool interruptible = true;   // only stored, for the conversions

  void refreshShape();                        // updates normals and orientation after positions were changed in place
  bool bounds(VxGeBoundBlock3d& box) const;   // false without vertices
  VxGeVector3d computeFaceNormal(const VxArray<int>& vertexIndices) const;

  // --- neighbours. `type` is a ZqSdSubentType. InvalidInput if there is no such face, edge or vertex.

  int getNumSubentId(int type) const;
  // Return what a face, edge or vertex consists of or touches, without itself. For a face, edges and vertices come in
  // the order of its corners. For a vertex, the vertices are those at the other ends of its edges.
  Velt::ErrorStatus getSubentAdjacentFaceIdxArray(int type, Int64 index, VxArray<int>& faces) const;
  Velt::ErrorStatus getSubentAdjacentEdgeIdxArray(int type, Int64 index, VxArray<int>& edges) const;
  Velt::ErrorStatus getSubentVertIdxArray(int type, Int64 index, VxArray<int>& vertices) const;
  // Returns the vertices that have between `atLeast` and `atMost` edges and do not lie on a border.
  void getVerticesWithValenceCondition(int atLeast, int atMost, VxArray<int>& vertices) const;

  // --- values per face: arrays of plain data with one value for each face, which are identified by ids. A face that is
  // made from another one gets its value; if several were merged, that of the first. Other new faces get the default
  // value. setMesh resets all values to the default, except right after a refinement (sdSubDMesh.h).

  void deletePerFaceDataArrays();
  Velt::ErrorStatus addPerFaceDataArray(const void* defaultValue, int size, int& id);
  Velt::ErrorStatus setPerFaceData(const void* value, int id, int face);
  bool getPerFaceData(void* value, int id, int face) const;
  Velt::ErrorStatus setPerFaceDataArray(int id, const void* values);   // of all faces

  // --- selection, on which most edits work. It is cleared if faces change.

  Velt::ErrorStatus clearSelectionSet();
  // Selects nothing if an index is invalid.
  Velt::ErrorStatus appendToSelectionSet(int type, const VxArray<int>& indices);
  Velt::ErrorStatus selectAllSelectionSet(int type);

  // Affected faces are those that change if the selection is moved: selected faces, and faces at selected edges and
  // vertices. Each round of dilateAffectedFaces adds all faces that share a vertex with them.
  Velt::ErrorStatus updateAffectedFaces();
  Velt::ErrorStatus dilateAffectedFaces(int rounds);
  const VxArray<int>& affectedFaces() const;   // ascending
  Velt::ErrorStatus deleteAffectedFaces();

  // --- edits. All fail if an edge would get more than two faces.

  // Splits a face between two places on its outline. A place is a vertex, or a point on an edge, which also becomes a
  // vertex of the adjacent face.
  Velt::ErrorStatus splitFace(int face, int fromType, int fromIndex, const VxGePoint3d& fromPoint, int toType,
                              int toIndex, const VxGePoint3d& toPoint);

  // Moves the selected faces by the height and closes the gap with side faces. If the direction is zero, faces move
  // along their own normal. The taper is the angle by which side faces are inclined inwards. "Connected" moves faces
  // that share edges as one piece.
  Velt::ErrorStatus extrudeFacesUsingSelectionSet(double height, const VxGeVector3d& direction, double taper);
  Velt::ErrorStatus extrudeConnectedFacesUsingSelectionSet(double height, const VxGeVector3d& direction, double taper,
                                                           bool);
  // Moves the selected faces along the path and turns them with it. This makes a ring of vertices at each point of the
  // path.
  Velt::ErrorStatus extrudeFacesAlongPath(const VxArray<VxGePoint3d>& path, double taper);
  Velt::ErrorStatus extrudeConnectedFacesAlongPath(const VxArray<VxGePoint3d>& path, double taper);

  // Merges each connected set of selected faces into one face, which keeps the vertices of the outline. Sets that
  // cannot be merged (a single face, or faces around a hole) stay, and `invalid` returns their number. InvalidInput if
  // nothing was merged.
  Velt::ErrorStatus mergeFacesUsingSelectionSet(int& invalid);
  // Moves both ends of the edge to the point if `atPoint` is true, otherwise to the middle of the edge.
  Velt::ErrorStatus collapseEdge(int edge, bool atPoint, const VxGePoint3d& point);
  Velt::ErrorStatus collapseFace(int face);   // to its centre
  // Adds a face for each loop of selected border edges. An open chain of two or more edges is closed by a new edge.
  Velt::ErrorStatus addFacesUsingSelectionSet();
  // Replaces the edge between two triangles by one between their other two corners.
  Velt::ErrorStatus flipTriEdge(int edge);
  // Sets the crease of selected edges, and of all edges of selected faces and vertices: 0, -1 (always sharp) or a
  // positive number.
  Velt::ErrorStatus setEdgeCreaseUsingSelection(double crease);

  // Transforms the vertices of the selection, each only once.
  Velt::ErrorStatus transformSelection(const VxGeMatrix3d& matrix);
  // Transforms the whole mesh. Mirroring also reverses the faces, so that their normals still point outwards.
  Velt::ErrorStatus transform(const VxGeMatrix3d& matrix);

  // --- shapes of unit size around the origin, placed by a matrix. Faces are ordered by the sides of the shape. This
  // order must not change, because the colours of solids are assigned by it.

  // Edge length 1. Sides: top, bottom, +y, -y, +x, -x.
  Velt::ErrorStatus setMeshBox(int alongX, int alongY, int alongZ, const VxGeMatrix3d& matrix);
  // Radius 1.
  Velt::ErrorStatus setMeshSphere(int around, int bands, const VxGeMatrix3d& matrix);
  // Radius 1, height 2. Sides: the lateral surface, bottom, top.
  Velt::ErrorStatus setMeshCylinder(int around, int rings, int bands, const VxGeMatrix3d& matrix);
  // A cylinder with another radius at the top; there is no top face if it is 0.
  Velt::ErrorStatus setMeshCone(int around, int rings, int bands, double topRadius, const VxGeMatrix3d& matrix);
  Velt::ErrorStatus setMeshTorus(int around, int aroundTube, double radius, double tubeRadius,
                                 const VxGeMatrix3d& matrix);
  // Half of the unit box, with the vertical side at -x. Sides: slope, vertical side, bottom, then both ends.
  Velt::ErrorStatus setMeshWedge(int bottom, int width, int upright, int slope, int rings, const VxGeMatrix3d& matrix);
  // Corners at radius 1, height 2. Sides: bottom, top unless its radius is 0, then the lateral sides in order.
  Velt::ErrorStatus setMeshPyramid(int sides, int alongSide, int rings, int bands, double topRadius,
                                   const VxGeMatrix3d& matrix);

  // --- for the library itself

  const SdMeshData& data() const { return *m; }
  void adopt(std::unique_ptr<SdMeshData> fresh);
  // For each face of the next setMesh, the present face from which it is made.
  void noteRefinement(std::vector<int> origins);

private:
  bool has(int type, Int64 index) const;

  std::unique_ptr<SdMeshData> m;
};
