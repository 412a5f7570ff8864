// Access to the bodies inside entities whose classes belong to the add-in module.
#pragma once

#include "kelEntities.h"

namespace kel {

const VxModeler::EntityBridge& entityBridge();   // its functions are null until the add-in module has registered them

}   // namespace kel
