#include "solidGripData.h"

QUARNET_DEFINE_CLASS(SolidGripAppData)
QUARNET_DEFINE_CLASS(ShPrimitiveAppData)
