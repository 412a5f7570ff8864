// keptLooks.h
//
// Colours, materials and mappers of single faces and edges, carried by their names from one shape of an entity to another.
#pragma once

class BODY;

// Parts of the shape look as they do on the former one, if they are there; false when they did so already. Where names are
// missing, shapes with as many parts have them in the same order. `isInPlace`: others of the same names lie elsewhere.
bool keepLooks(const BODY* former, BODY* shape, bool isInPlace = false);
