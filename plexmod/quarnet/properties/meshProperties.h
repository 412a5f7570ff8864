// meshProperties.h
//
// The members of a mesh.
#pragma once

#include "mesh/dbSubDMesh.h"
#include "moduleProperty.h"

// Without a mesh there is no level: 335, and the value stays.
Velt::ErrorStatus readSmoothLevel(const VxDbSubDMesh& mesh, VxRxValue& level);
// Goes as near to the level as the mesh can.
Velt::ErrorStatus approachSmoothLevel(VxDbSubDMesh& mesh, int level);

template<class T, auto read, auto write = nullptr>
using MeshProperty = ModuleProperty<VxDbSubDMesh, T, read, write>;

using VxDbSubDMeshNumberOfEdgesProperty = MeshProperty<int, &VxDbSubDMesh::numOfEdges>;
using VxDbSubDMeshNumberOfSubDividedVerticesProperty = MeshProperty<int, &VxDbSubDMesh::numOfSubDividedVertices>;
using VxDbSubDMeshSmoothLevelProperty = MeshProperty<int, readSmoothLevel, approachSmoothLevel>;
using VxDbSubDMeshNumberOfFacesProperty = MeshProperty<int, &VxDbSubDMesh::numOfFaces>;
using VxDbSubDMeshWatertightProperty = MeshProperty<bool, &VxDbSubDMesh::isWatertight>;
using VxDbSubDMeshNumberOfVerticesProperty = MeshProperty<int, &VxDbSubDMesh::numOfVertices>;
using VxDbSubDMeshNumberOfSubDividedFacesProperty = MeshProperty<int, &VxDbSubDMesh::numOfSubDividedFaces>;
using VxDbSubDMeshComputedSurfaceAreaProperty = MeshProperty<double, &VxDbSubDMesh::computeSurfaceArea>;
