// assocHost.h
//
// Registers the classes of this library once, those of the libraries below it before them, and lets it hear of commands,
// transforms, copies and drags. Modules derive from some of the classes, so a host calls it before it loads any.
#pragma once

void vxassocStartHost();
