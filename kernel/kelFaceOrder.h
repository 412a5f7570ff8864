// The order in which a body lists its faces. For callers that evaluate the steps of a history in another order than
// that in which they were made.
#pragma once

#include "kelTypes.h"

namespace VxModeler {

namespace Query {
// True if faces of two different lists lie on one surface and their bounding boxes meet, so that one may continue the
// other.
KEL_API bool areFlush(const std::vector<std::vector<FACE*>>& lists);
}   // namespace Query

namespace VxApp {
// Lists the faces of the body in this order; loops, edges and vertices follow it. InvalidInput unless `order` holds
// each face of the body once.
KEL_API Velt::ErrorStatus arrangeFaces(BODY* body, const std::vector<FACE*>& order);
}   // namespace VxApp

}   // namespace VxModeler
