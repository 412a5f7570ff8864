// objectMesh.h
//
// Solids, surfaces, regions and flat polylines as meshes of flat faces, for other modules. Their shape is only
// approached; how closely, the caller says.
//
// A face list is, face after face, the number of corners and the index of each point.
#pragma once

#include "kelDraw.h"
#include "quarnetApi.h"

class VxDbObject;

// As other modules keep it: the layout is fixed.
struct MeshFaceterSettings
{
  double chord = 0.001;     // largest distance from the surface; 0: chosen by size
  double angleDeg = 40.0;   // between neighbouring normals
  double maxEdge = 0.0;     // 0: any
  double aspect = 0.0;      // of triangles; 0: any
  UInt16 limit = 4096;      // of faces along a surface
  Int16 unused[2] = {0, 0};
  Int16 kind = 0;   // VxModeler::Facet::Settings::kind
};

// NoObject for null, WrongClass for every other kind of object. Without settings those above hold. The face data is the
// caller's; a polyline has none.
QUARNET_API Velt::ErrorStatus vxdbGetObjectMesh(const VxDbObject* object, const MeshFaceterSettings* settings,
                                                VxArray<VxGePoint3d>& points, VxArray<int>& faceList,
                                                VxGiFaceData*& faceData);

QUARNET_API Velt::ErrorStatus vxsdGetKelObjectMesh(const VxDbObject* object, const VxModeler::Facet::Settings& settings,
                                                   VxArray<VxGePoint3d>& points, VxArray<int>& faceList,
                                                   VxGiFaceData*& faceData, VxGiEdgeData*& edgeData,
                                                   VxGiVertexData*& vertexData);
QUARNET_API Velt::ErrorStatus vxsdGetKelObjectMesh(const VxDbObject* object, const VxModeler::Facet::Settings& settings,
                                                   VxArray<VxGePoint3d>& points, VxArray<int>& faceList);

// What a closed polyline bounds: its area, or the solid that stands on it when it has a thickness above 0.
QUARNET_API Velt::ErrorStatus vxsdGetPolylineMesh(const VxDbObject* object, const VxModeler::Facet::Settings& settings,
                                                  VxArray<VxGePoint3d>& points, VxArray<int>& faceList);
