// objectMesh.h
//
// Solids, surfaces, regions and planar polylines as meshes of flat faces, for other modules. The settings say how
// closely a mesh follows the shape.
//
// In a face list, each face is the number of its corners followed by the indices of their points.
#pragma once

#include "kelDraw.h"
#include "quarnetApi.h"

class VxDbObject;

// Other modules use this struct, so its layout is fixed.
struct MeshFaceterSettings
{
  double chord = 0.001;     // largest distance from the surface; 0: chosen by size
  double angleDeg = 40.0;   // largest angle between the normals of neighbouring faces
  double maxEdge = 0.0;     // largest length of an edge; 0: no limit
  double aspect = 0.0;      // largest aspect ratio of triangles; 0: no limit
  UInt16 limit = 4096;      // largest number of faces along a surface
  Int16 unused[2] = {0, 0};
  Int16 kind = 0;   // VxModeler::Facet::Settings::kind
};

// NoObject for null, WrongClass for other kinds of objects. If `settings` is null, the defaults above apply. The face
// data belongs to the caller; polylines have none.
QUARNET_API Velt::ErrorStatus vxdbGetObjectMesh(const VxDbObject* object, const MeshFaceterSettings* settings,
                                                VxArray<VxGePoint3d>& points, VxArray<int>& faceList,
                                                VxGiFaceData*& faceData);

QUARNET_API Velt::ErrorStatus vxsdGetKelObjectMesh(const VxDbObject* object, const VxModeler::Facet::Settings& settings,
                                                   VxArray<VxGePoint3d>& points, VxArray<int>& faceList,
                                                   VxGiFaceData*& faceData, VxGiEdgeData*& edgeData,
                                                   VxGiVertexData*& vertexData);
QUARNET_API Velt::ErrorStatus vxsdGetKelObjectMesh(const VxDbObject* object, const VxModeler::Facet::Settings& settings,
                                                   VxArray<VxGePoint3d>& points, VxArray<int>& faceList);

// Returns the mesh of the area inside a closed polyline, or of the solid above that area if the polyline has a positive
// thickness.
QUARNET_API Velt::ErrorStatus vxsdGetPolylineMesh(const VxDbObject* object, const VxModeler::Facet::Settings& settings,
                                                  VxArray<VxGePoint3d>& points, VxArray<int>& faceList);
