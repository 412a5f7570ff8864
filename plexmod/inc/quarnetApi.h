// quarnetApi.h
//
// Marks the functions and classes that the module exports. All others are hidden.
#pragma once

#define QUARNET_API __attribute__((visibility("default")))
