// Makes actions take part in all copying of objects from now on.
#pragma once

void vxdbAssocInstallCloneHook();
