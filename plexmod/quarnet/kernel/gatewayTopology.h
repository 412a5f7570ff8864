// gatewayTopology.h
//
// Functions that return the parts of a body, and the attributes attached to them. Most of them are kernel functions
// with the same name (kelTopo.h, kelAttribs.h). If the kernel is not loaded, they fail and do not load it.
#pragma once

#include "kelTypes.h"
#include "quarnetApi.h"

#include <iosfwd>
#include <string>

class VxCmEntityColor;
class VxDbDatabase;
class VxDbEntity;
class VxDbObjectId;
class VxDbSubentId;
class VxGePlane;

namespace VxDbKel {

using ES = Velt::ErrorStatus;

// --- kinds and counts

struct QUARNET_API BodyInfo
{
  UInt64 lumps = 0, shells = 0, wires = 0, faces = 0, loops = 0, coedges = 0, edges = 0;
  bool closedSolid = false, sheet = false, wire = false, mixed = false, manifold = false;
};
// Adds the numbers of shells and coedges to those in `info`, and replaces all other values. False without a body.
QUARNET_API bool getBodyInfo(const BODY* body, BodyInfo& info);
QUARNET_API int getLumpsCount(const BODY* body);

QUARNET_API bool isRegion(const BODY* body);
QUARNET_API bool isEntityFace(const ENTITY* entity);
QUARNET_API bool isDegenerate(const ENTITY* entity, bool flag);
QUARNET_API bool isClosedSolid(const BODY* body);
QUARNET_API bool isSingleFace(const BODY* body);
QUARNET_API bool isFaceMultiLoop(const FACE* face);
QUARNET_API bool areIdenticalBodies(const BODY* first, const BODY* second);
// NullBody without an entity. A quick check does not test whether faces intersect.
QUARNET_API ES checkEntity(const ENTITY* entity, bool& valid, bool quick);

// --- parts, in the order of the body. Unless `append` is set, the list is emptied first.

QUARNET_API ES getAllFaces(const BODY* body, VxArray<FACE*>& faces, bool append);
QUARNET_API ES getAllEdges(const BODY* body, VxArray<EDGE*>& edges, bool append);
QUARNET_API ES getAllVertices(const BODY* body, VxArray<VERTEX*>& vertices, bool append);
QUARNET_API ES getAllFaceEdges(const BODY* body, VxArray<EDGE*>& edges, bool append);
QUARNET_API ES getAllFaceEdges(const FACE* face, VxArray<EDGE*>& edges, bool append);
QUARNET_API ES getAllWireEdges(const BODY* body, VxArray<EDGE*>& edges, bool append);
QUARNET_API ES getAllEdgeFaces(const EDGE* edge, VxArray<FACE*>& faces, bool append);
QUARNET_API ES getAllFaceLoopEdges(const FACE* face, EDGE* edge, VxArray<EDGE*>& edges, bool append);
QUARNET_API ES getAllLoopsEdges(const BODY* body, VxArray<int>& loopsPerFace, VxArray<int>& edgesPerLoop,
                                VxArray<int>& edgesPerFace, VxArray<EDGE*>& edges);
QUARNET_API ES getRealEdges(const ENTITY* entity, VxArray<EDGE*>& edges);   // without degenerate edges
QUARNET_API ES orderWireEdges(VxArray<EDGE*>& edges);
QUARNET_API void getBodyEdgesOnPlane(const BODY* body, const VxGePlane* plane, VxArray<EDGE*>& edges);
QUARNET_API void getSweepBodyEndcapFaces(const BODY* body, FACE* caps[2]);
QUARNET_API ES getSmoothEdgeChain(const EDGE* edge, VxArray<EDGE*>& chain);
QUARNET_API ES getSmoothEdgeChain(VxDbEntity* entity, const VxDbSubentId& edge, VxArray<VxDbSubentId>& chain);

// --- attributes of entities

QUARNET_API void attachIntAttribToEntity(ENTITY* entity, const char* name, Int64 value);
QUARNET_API void getIntAttribsFromEntity(const ENTITY* entity, const char* name, VxArray<Int64>& values);
QUARNET_API void removeIntAttribsFromEntity(ENTITY* entity, const char* name);
QUARNET_API void removeIntAttribsFromBody(BODY* body, const char* name);
QUARNET_API void findEntitiesWithIntAttrib(const BODY* body, const char* name, Int64 value, VxArray<ENTITY*>& entities);
QUARNET_API void findEntitiesWithIntAttribs(const BODY* body, const char* name, const VxArray<Int64>& values,
                                            VxArray<VxArray<ENTITY*>>& entities);

// Writes all attributes as text. Writes nothing if the host has switched associative persistence off.
QUARNET_API void getAllCustomAttributesfromEntity(const ENTITY* entity, std::ostream& text);
QUARNET_API void getAllCustomAttributesfromEntity(const ENTITY* entity, std::string& text);

// Returns one colour and one material for each face. `colors` is empty if no face has a colour, `materials` if no face
// has a material that the database knows. Otherwise a face without a colour has the colour method kNone, and one
// without a material a null id.
QUARNET_API ES getAllFaceColorsMaterials(const BODY* body, VxDbDatabase* db, VxArray<VxCmEntityColor>& colors,
                                         VxArray<VxDbObjectId>& materials);

}   // namespace VxDbKel
