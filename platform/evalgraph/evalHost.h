// evalHost.h
//
// Starts the library: registers its classes, after those of the database. Only the first call has an effect. Modules
// derive from some of the classes, so a host must call it before it loads any module.
#pragma once

void vxevalStartHost();
