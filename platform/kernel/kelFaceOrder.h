// The order in which a body lists its faces, for who works out steps in another order than the one they were made in.
#pragma once

#include "kelTypes.h"

namespace VxModeler {

namespace Query {
// Whether a face of one list lies on the surface of one of another list, so near that it may go on from there.
KEL_API bool areFlush(const std::vector<std::vector<FACE*>>& lists);
}   // namespace Query

namespace VxApp {
// All faces of the body, each once; otherwise InvalidInput. What else the body has follows them.
KEL_API Velt::ErrorStatus arrangeFaces(BODY*, const std::vector<FACE*>& order);
}   // namespace VxApp

}   // namespace VxModeler
