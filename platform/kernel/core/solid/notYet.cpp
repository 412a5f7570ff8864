/*
 * Hands a call for `unite` to notYet; neither body is looked at.
 */
#include "notYet.h"

#include "kelSolid.h"

using kel::notYet;

namespace VxModeler::VxApp {


}  // namespace VxModeler::VxApp

namespace VxModeler::Boolean {

bool unite(BODY*, BODY*) { return notYet<bool>("unite"); }

}  // namespace VxModeler::Boolean
