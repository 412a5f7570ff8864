// namingKel.h
//
// The naming engine's view of kernel bodies. It walks them and reads what the kernel knows; it keeps nothing, and
// whoever calls it has an entity and therefore a kernel.
#pragma once

#include <cstdint>
#include <vector>

class BODY;
class EDGE;
class FACE;
class VERTEX;

namespace PersSubentNaming {
namespace KELInterface {

// The edges of a profile in the order in which sweeps number them: wire by wire, then the loops of the faces, outer
// ones first. A flag tells whether the edge runs against its wire or loop.
void getProfileEdgesFromProfileBody(const BODY* profile, std::vector<EDGE*>& edges, std::vector<bool>& reversed);
// The kernel's integer attribute that carries such a number to the body swept from the profile.
const char* getProfileEdgeIndexAttribName();

// Each face once. enclosed: the faces go all the way round.
void getAllVertexFaces(const VERTEX* vertex, std::vector<FACE*>& faces, bool& enclosed);

// Whether only one face ends at the edge, and which.
bool isEdgeBoundary(const EDGE* edge);
FACE* getBoundaryEdgeFace(const EDGE* edge);

// The step of every name on the body, face by face, then edges, then vertices; as often as it occurs.
void getAllStepIdsFromBody(const BODY* body, std::vector<uint32_t>& steps);
void removeAllExplicitIdsFromBody(BODY* body);

}   // namespace KELInterface
}   // namespace PersSubentNaming
