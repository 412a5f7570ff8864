/*
 * Keeps one copy of the add-in module's functions; registering replaces it, entityBridge lends it
 * out.
 */
#include "bridge.h"

namespace kel {

static VxModeler::EntityBridge theBridge;

const VxModeler::EntityBridge& entityBridge()
{
  return theBridge;
}

}   // namespace kel

namespace VxModeler {

int registerEntityBridge(const EntityBridge& bridge)
{
  kel::theBridge = bridge;
  return 0;
}

}   // namespace VxModeler
