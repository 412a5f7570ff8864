// quarnetApi.h
//
// What leaves the module. Everything else stays hidden inside it.
#pragma once

#define QUARNET_API __attribute__((visibility("default")))
