// Takes part in every cloning from now on.
#pragma once

void vxdbAssocInstallCloneHook();
