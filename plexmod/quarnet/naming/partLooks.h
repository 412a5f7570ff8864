// partLooks.h
//
// Colours, materials and mappers of single faces and edges, carried by their names from one shape of an entity to another.
#pragma once

class BODY;

// Gives the parts of a shape the colours, materials and mappers that they have on the former shape. False if nothing had to be
// changed. Parts are found by their names. Without names, shapes with equal numbers of parts are assumed to have them in the same
// order. With isInPlace, a part only counts if it also lies where the former one was.
bool copyPartLooks(const BODY* former, BODY* shape, bool isInPlace = false);
