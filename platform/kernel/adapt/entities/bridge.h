// How the kernel reaches the bodies inside entities that are classes of the module.
#pragma once

#include "kelEntities.h"

namespace kel {

const VxModeler::EntityBridge& entityBridge();   // without functions until the module has registered some

}   // namespace kel
