// dbSubDMesh.h
//
// A polygon mesh with a smoothness level. Users build and edit the plain mesh; what is drawn, measured and snapped to is the smooth
// mesh that is computed from it at that level. The faces, edges and vertices of the plain mesh are its parts: they are identified
// by type and index, and may have a colour, a material and a crease of their own.
//
// Most operations return NoMeshData until the entity has been given a mesh.
#pragma once

#include "dbEntity.h"
#include "moduleClass.h"

class VxDb3dSolid;
class VxDbImpSubDMesh;
class VxDbSurface;

class QUARNET_API VxDbSubDMesh : public VxDbEntity
{
  QUARNET_CLASS_WITH_IMP(VxDbSubDMesh, VxDbEntity, VxDbImpSubDMesh)
  QUARNET_CLASS_ID(0x8f0b6a17, 0x2c94, 0x4d5e, {0xb3, 0x68, 0x71, 0x0c, 0xe9, 0x42, 0xda, 0x35})
public:
  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  bool bounds(VxDbExtents& extents) const override;   // extents of the plain mesh

  // --- creation. Replaces the whole mesh and the properties of its parts. `level` is the smoothness level. The shapes with a
  // matrix have unit size around the origin and are placed by the matrix; the others are given by dimensions. The counts say into
  // how many faces a shape is divided: `bands` along its height, `rings` from the middle of a flat end to its edge. A count out of
  // range gives InvalidInput and changes nothing.

  // A face list holds for each face the number of its corners, then the indices of their vertices, counter-clockwise as seen from
  // outside.
  Velt::ErrorStatus setSubDMesh(const VxArray<VxGePoint3d>& vertices, const VxArray<int>& faceList, int level);

  Velt::ErrorStatus setSphere(const VxGeMatrix3d& matrix, int around, int bands, int level);
  Velt::ErrorStatus setCylinder(const VxGeMatrix3d& matrix, int around, int rings, int bands, int level);
  Velt::ErrorStatus setCone(const VxGeMatrix3d& matrix, int around, int rings, int bands, double topRadius, int level);
  Velt::ErrorStatus setTorus(const VxGeMatrix3d& matrix, int around, int aroundTube, double radius, double tubeRadius,
                             int level);
  Velt::ErrorStatus setBox(const VxGeMatrix3d& matrix, int alongX, int alongY, int alongZ, int level);
  Velt::ErrorStatus setWedge(const VxGeMatrix3d& matrix, int bottom, int width, int upright, int slope, int rings,
                             int level);
  Velt::ErrorStatus setPyramid(const VxGeMatrix3d& matrix, int alongSide, int rings, int bands, int sides,
                               double topRadius, int level);

  Velt::ErrorStatus setSphere(double radius, int around, int bands, int level);
  Velt::ErrorStatus setCylinder(double xRadius, double yRadius, double height, int around, int rings, int bands,
                                int level);
  // `topRadius` is relative to the radius at the bottom, here and in setPyramid: with xRadius 30 and topRadius 0.5, the cone has the
  // radius 15 at its top.
  Velt::ErrorStatus setCone(double xRadius, double yRadius, double height, int around, int rings, int bands,
                            double topRadius, int level);
  Velt::ErrorStatus setTorus(double scale, int around, int aroundTube, double radius, double tubeRadius, int level);
  Velt::ErrorStatus setBox(double xLength, double yLength, double zLength, int alongX, int alongY, int alongZ,
                           int level);
  Velt::ErrorStatus setWedge(double xLength, double yLength, double zLength, int bottom, int width, int upright,
                             int slope, int rings, int level);
  Velt::ErrorStatus setPyramid(double radius, double height, int alongSide, int rings, int bands, int sides,
                               double topRadius, int level);

  // --- the plain mesh and the smooth ("SubDivided") one. Arrays are replaced; without a mesh they are empty and the counts 0.

  Velt::ErrorStatus subdLevel(int& level) const;
  Velt::ErrorStatus isWatertight(bool& watertight) const;
  Velt::ErrorStatus numOfFaces(int& count) const;
  Velt::ErrorStatus numOfEdges(int& count) const;
  Velt::ErrorStatus numOfVertices(int& count) const;
  Velt::ErrorStatus getVertices(VxArray<VxGePoint3d>& vertices) const;
  Velt::ErrorStatus getFaceArray(VxArray<int>& faceList) const;
  Velt::ErrorStatus getNormalArray(VxArray<VxGeVector3d>& normals) const;   // one for each face
  Velt::ErrorStatus getEdgeArray(VxArray<int>& vertexPairs) const;
  Velt::ErrorStatus getVertexAt(int index, VxGePoint3d& vertex) const;
  Velt::ErrorStatus getVertexAt(const VxDbSubentId& id, VxGePoint3d& vertex) const;

  Velt::ErrorStatus numOfSubDividedFaces(int& count) const;
  Velt::ErrorStatus numOfSubDividedVertices(int& count) const;
  Velt::ErrorStatus numOfSubDividedFacesAt(const VxArray<VxDbFullSubentPath>& faces, int& count) const;
  Velt::ErrorStatus getSubDividedVertices(VxArray<VxGePoint3d>& vertices) const;
  Velt::ErrorStatus getSubDividedFaceArray(VxArray<int>& faceList) const;
  Velt::ErrorStatus getSubDividedNormalArray(VxArray<VxGeVector3d>& normals) const;   // one for each vertex
  Velt::ErrorStatus getSubDividedVertexAt(int index, VxGePoint3d& vertex) const;
  Velt::ErrorStatus getSubDividedVertexAt(const VxDbSubentId& id, VxGePoint3d& vertex) const;

  // InvalidInput unless the mesh is watertight. Negative if its faces are oriented inwards.
  Velt::ErrorStatus computeVolume(double& volume) const;
  Velt::ErrorStatus computeSurfaceArea(double& area) const;
  // Intersects the smooth faces with a line, in the order of the line, including points behind its start. Parameters are multiples
  // of the length of `direction`.
  Velt::ErrorStatus computeRayIntersection(const VxGePoint3d& start, const VxGeVector3d& direction,
                                           VxArray<VxDbSubentId>& faces, VxArray<double>& parameters,
                                           VxArray<VxGePoint3d>& points) const;

  // --- parts. The returned paths contain no object ids.

  Velt::ErrorStatus getSubentPath(int index, unsigned type, VxArray<VxDbFullSubentPath>& paths) const;   // -1: all
  // The plane passes through a point in the middle of the smooth face and has the normal of the plain face.
  Velt::ErrorStatus getFacePlane(const VxDbSubentId& face, VxGePlane& plane) const;
  Velt::ErrorStatus getAdjacentSubentPath(const VxDbFullSubentPath& path, unsigned type,
                                          VxArray<VxDbFullSubentPath>& paths) const;

  // --- editing. Colours and materials of a face are passed on to the faces made from it; those of edges and vertices are lost when
  // the faces change.

  Velt::ErrorStatus subdDivideUp();
  Velt::ErrorStatus subdDivideDown();
  // Replaces the faces of the plain mesh by their smooth faces: all of them, or only the given ones.
  Velt::ErrorStatus subdRefine();
  Velt::ErrorStatus subdRefine(const VxArray<VxDbFullSubentPath>& faces);

  // Divides the face between two places on its outline, each a vertex or a point on an edge.
  Velt::ErrorStatus splitFace(const VxDbSubentId& face, const VxDbSubentId& from, const VxGePoint3d& fromPoint,
                              const VxDbSubentId& to, const VxGePoint3d& toPoint);
  // If the direction is zero, each face is moved along its own normal. The taper is an angle. The "connected" variants move
  // adjacent faces as one piece.
  Velt::ErrorStatus extrudeFaces(const VxArray<VxDbFullSubentPath>& faces, double height, const VxGeVector3d& direction,
                                 double taper);
  Velt::ErrorStatus extrudeFaces(const VxArray<VxDbFullSubentPath>& faces, const VxArray<VxGePoint3d>& path,
                                 double taper);
  Velt::ErrorStatus extrudeConnectedFaces(const VxArray<VxDbFullSubentPath>& faces, double height,
                                          const VxGeVector3d& direction, double taper);
  Velt::ErrorStatus extrudeConnectedFaces(const VxArray<VxDbFullSubentPath>& faces, const VxArray<VxGePoint3d>& path,
                                          double taper);
  Velt::ErrorStatus mergeFaces(const VxArray<VxDbFullSubentPath>& faces);
  Velt::ErrorStatus collapse(const VxDbSubentId& faceOrEdge);
  Velt::ErrorStatus cap(const VxArray<VxDbFullSubentPath>& borderEdges);
  Velt::ErrorStatus spin(const VxDbSubentId& edge);   // an edge between two triangles
  Velt::ErrorStatus setVertexAt(int index, const VxGePoint3d& position);
  Velt::ErrorStatus setVertexAt(const VxDbSubentId& id, const VxGePoint3d& position);

  // The crease is the number of levels for which an edge stays sharp: 0 for none, -1 for all. A face or vertex has the crease of
  // its edges; if these differ, the first function returns NotApplicable with the crease of the first edge, and the second puts -2
  // into the array.
  Velt::ErrorStatus getCrease(const VxDbSubentId& id, double& crease) const;
  Velt::ErrorStatus getCrease(const VxArray<VxDbFullSubentPath>& paths, VxArray<double>& creases) const;
  Velt::ErrorStatus setCrease(const VxArray<VxDbFullSubentPath>& paths, double crease);
  Velt::ErrorStatus setCrease(double crease);   // of all edges

  // --- colours, materials and material mappers of parts. Getters return NotApplicable if the part has none of its own. Setting the
  // value that the entity has removes the part's own. Only faces can have materials and mappers.

  Velt::ErrorStatus getSubentColor(const VxDbSubentId& id, VxCmColor& color) const;
  Velt::ErrorStatus setSubentColor(const VxDbSubentId& id, const VxCmColor& color);
  Velt::ErrorStatus getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const;
  Velt::ErrorStatus setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material);
  Velt::ErrorStatus getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const;
  Velt::ErrorStatus setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper);

  // --- one value for each vertex of the plain mesh; OutOfRange for an array of another length. The arrays are kept when the number
  // of vertices changes, so callers have to compare the length. Normals are transformed with the mesh.

  Velt::ErrorStatus setVertexNormalArray(VxArray<VxGeVector3d>& normals);
  Velt::ErrorStatus getVertexNormalArray(VxArray<VxGeVector3d>& normals) const;
  Velt::ErrorStatus setVertexTextureArray(VxArray<VxGePoint3d>& coordinates);
  Velt::ErrorStatus getVertexTextureArray(VxArray<VxGePoint3d>& coordinates) const;
  Velt::ErrorStatus setVertexColorArray(VxArray<VxCmEntityColor>& colors);
  Velt::ErrorStatus getVertexColorArray(VxArray<VxCmEntityColor>& colors) const;

  // --- conversion to new entities. With `smooth`, the result is the surface that the smoothing converges to, whatever the level
  // is. Otherwise it has one flat face for each smooth face, or two if that is not flat; `optimise` joins those that lie in one
  // plane and look alike. Degenerate if no smooth surface passes through a vertex, Cancelled if the user interrupts the conversion.

  Velt::ErrorStatus convertToSurface(bool smooth, bool optimise, VxDbSurface*& surface) const;
  Velt::ErrorStatus convertToSurface(bool smooth, const VxDbSubentId& face, VxDbSurface*& surface) const;
  // NoMeshData unless the mesh is watertight.
  Velt::ErrorStatus convertToSolid(bool smooth, bool optimise, VxDb3dSolid*& solid) const;
};

// The number of connected sets of faces that the last mergeFaces could not merge.
QUARNET_API int vxdbiMeshGetInvalidSelectionCount(const VxDbSubDMesh* mesh);

// Restricts object snaps on the mesh to this edge. A null id removes the restriction.
QUARNET_API void vxdbiSetOsnapSubEntOverride(VxDbSubDMesh* mesh, const VxDbSubentId& edge);

// The vertices because of which a smooth conversion returns Degenerate.
QUARNET_API Velt::ErrorStatus vxdbiMeshGetSmoothConversionFailureSubentPaths(const VxDbSubDMesh* mesh,
                                                                             VxArray<VxDbFullSubentPath>& paths);

// A host that uses the subdivision library itself calls this once. The library is then told so for every mesh that is made from now
// on. Always true.
QUARNET_API bool initPSCInternalUse();
