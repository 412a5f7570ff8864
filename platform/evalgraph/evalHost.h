// evalHost.h
//
// Registers the classes of this library once, and those of the database before them. Modules derive from some of
// them, so a host calls it before it loads any.
#pragma once

void vxevalStartHost();
