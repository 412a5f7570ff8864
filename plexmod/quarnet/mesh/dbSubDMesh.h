// dbSubDMesh.h
//
// A polygon mesh with a smoothness level. Users build and edit the plain mesh; what is drawn, measured and snapped to is
// the smooth one that belongs to it at that level. Faces, edges and vertices of the plain mesh are its parts: they are
// named by type and index, and may have a colour, a material and a crease of their own.
//
// Most operations answer NoMeshData until the entity has been given a mesh.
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

  bool bounds(VxDbExtents& extents) const override;   // of the plain mesh

  // --- creation: replaces the whole mesh with all that hangs on it. The last number is the level. Shapes are of unit size
  // around the origin and placed by a matrix, or have dimensions. Counts say into how many faces a shape is divided: bands
  // lie above each other, rings around the middle of the flat ends. InvalidInput for a count out of range; nothing changes
  // then.

  // A face list is, face after face, the number of corners and the index of each vertex, counter-clockwise from outside.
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
  Velt::ErrorStatus setCone(double xRadius, double yRadius, double height, int around, int rings, int bands,
                            double topRadius, int level);
  Velt::ErrorStatus setTorus(double scale, int around, int aroundTube, double radius, double tubeRadius, int level);
  Velt::ErrorStatus setBox(double xLength, double yLength, double zLength, int alongX, int alongY, int alongZ,
                           int level);
  Velt::ErrorStatus setWedge(double xLength, double yLength, double zLength, int bottom, int width, int upright,
                             int slope, int rings, int level);
  Velt::ErrorStatus setPyramid(double radius, double height, int alongSide, int rings, int bands, int sides,
                               double topRadius, int level);

  // --- the meshes. Arrays are replaced; without a mesh they end empty and the counts are 0.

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

  // InvalidInput unless watertight; negative for a mesh inside out.
  Velt::ErrorStatus computeVolume(double& volume) const;
  Velt::ErrorStatus computeSurfaceArea(double& area) const;
  // Where a line meets the smooth faces, in its order, also behind the start. Parameters count in lengths of the direction.
  Velt::ErrorStatus computeRayIntersection(const VxGePoint3d& start, const VxGeVector3d& direction,
                                           VxArray<VxDbSubentId>& faces, VxArray<double>& parameters,
                                           VxArray<VxGePoint3d>& points) const;

  // --- parts. Paths have no object ids.

  Velt::ErrorStatus getSubentPath(int index, unsigned type, VxArray<VxDbFullSubentPath>& paths) const;   // -1: all
  // Through a point in the middle of the smooth face; its normal is that of the plain one.
  Velt::ErrorStatus getFacePlane(const VxDbSubentId& face, VxGePlane& plane) const;
  Velt::ErrorStatus getAdjacentSubentPath(const VxDbFullSubentPath& path, unsigned type,
                                          VxArray<VxDbFullSubentPath>& paths) const;

  // --- editing. Colours and materials of faces go on to the faces made of them; those of edges and vertices get lost
  // when faces change.

  Velt::ErrorStatus subdDivideUp();
  Velt::ErrorStatus subdDivideDown();
  // The smooth faces become those of the plain mesh. Of chosen faces: in their place.
  Velt::ErrorStatus subdRefine();
  Velt::ErrorStatus subdRefine(const VxArray<VxDbFullSubentPath>& faces);

  // Between two vertices of the face, or points on its edges.
  Velt::ErrorStatus splitFace(const VxDbSubentId& face, const VxDbSubentId& from, const VxGePoint3d& fromPoint,
                              const VxDbSubentId& to, const VxGePoint3d& toPoint);
  // Without a direction each face follows its own normal. The taper is an angle. "Connected" keeps neighbours together.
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
  Velt::ErrorStatus spin(const VxDbSubentId& edge);   // between two triangles
  Velt::ErrorStatus setVertexAt(int index, const VxGePoint3d& position);
  Velt::ErrorStatus setVertexAt(const VxDbSubentId& id, const VxGePoint3d& position);

  // How many levels an edge stays sharp; 0 not at all, -1 for ever. For a face or vertex its edges count together: 2,
  // with the crease of the first, when they differ. In the array such parts have -2.
  Velt::ErrorStatus getCrease(const VxDbSubentId& id, double& crease) const;
  Velt::ErrorStatus getCrease(const VxArray<VxDbFullSubentPath>& paths, VxArray<double>& creases) const;
  Velt::ErrorStatus setCrease(const VxArray<VxDbFullSubentPath>& paths, double crease);
  Velt::ErrorStatus setCrease(double crease);   // of all edges

  // --- colours, materials and mappers of parts. NotApplicable when the part has none of its own. Setting what the
  // entity has takes the part's own away. Materials and mappers are for faces.

  Velt::ErrorStatus getSubentColor(const VxDbSubentId& id, VxCmColor& color) const;
  Velt::ErrorStatus setSubentColor(const VxDbSubentId& id, const VxCmColor& color);
  Velt::ErrorStatus getSubentMaterial(const VxDbSubentId& id, VxDbObjectId& material) const;
  Velt::ErrorStatus setSubentMaterial(const VxDbSubentId& id, const VxDbObjectId& material);
  Velt::ErrorStatus getSubentMaterialMapper(const VxDbSubentId& id, VxGiMapper& mapper) const;
  Velt::ErrorStatus setSubentMaterialMapper(const VxDbSubentId& id, const VxGiMapper& mapper);

  // --- one value for each vertex of the plain mesh; OutOfRange for an array of another length. They are kept as they
  // were given, also when the mesh changes: whoever uses them compares the length.

  Velt::ErrorStatus setVertexNormalArray(VxArray<VxGeVector3d>& normals);
  Velt::ErrorStatus getVertexNormalArray(VxArray<VxGeVector3d>& normals) const;
  Velt::ErrorStatus setVertexTextureArray(VxArray<VxGePoint3d>& coordinates);
  Velt::ErrorStatus getVertexTextureArray(VxArray<VxGePoint3d>& coordinates) const;
  Velt::ErrorStatus setVertexColorArray(VxArray<VxCmEntityColor>& colors);
  Velt::ErrorStatus getVertexColorArray(VxArray<VxCmEntityColor>& colors) const;

  // --- conversion, into new entities. Smooth: the surface that the mesh comes to with endless smoothing, whatever its
  // level is. Else one flat face for each smooth one, or two where it is twisted. To optimise joins flat faces that lie in
  // one plane and look alike. Degenerate when no smooth surface passes a vertex, Cancelled when the user breaks off.

  Velt::ErrorStatus convertToSurface(bool smooth, bool optimise, VxDbSurface*& surface) const;
  Velt::ErrorStatus convertToSurface(bool smooth, const VxDbSubentId& face, VxDbSurface*& surface) const;
  // NoMeshData unless watertight.
  Velt::ErrorStatus convertToSolid(bool smooth, bool optimise, VxDb3dSolid*& solid) const;
};

// How many sets of faces the last merging of the mesh left alone.
QUARNET_API int vxdbiMeshGetInvalidSelectionCount(const VxDbSubDMesh* mesh);

// Snaps to the mesh are then found along this edge alone; a null id takes it back.
QUARNET_API void vxdbiSetOsnapSubEntOverride(VxDbSubDMesh* mesh, const VxDbSubentId& edge);

// The vertices for which a smooth conversion answers Degenerate.
QUARNET_API Velt::ErrorStatus vxdbiMeshGetSmoothConversionFailureSubentPaths(const VxDbSubDMesh* mesh,
                                                                             VxArray<VxDbFullSubentPath>& paths);

// Tells the smoothing of all meshes made from now on that the host itself uses it. True.
QUARNET_API bool initPSCInternalUse();
