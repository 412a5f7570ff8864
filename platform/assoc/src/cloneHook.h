// From now on, objects are copied together with the actions on them.
#pragma once

void vxdbAssocInstallCloneHook();
