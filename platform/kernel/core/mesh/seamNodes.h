// How the engine is to triangulate faces that meet themselves along a seam.
//
// Both sides of a seam are one line in space. Triangles from side to side have no area there, and the engine refines only
// what has some: of a spring it made a few turns, or none. So such a face gets rows of nodes between its sides to begin with.
#pragma once

#include <IMeshTools_Context.hxx>
#include <IMeshTools_MeshAlgoType.hxx>

namespace kel {

Handle(IMeshTools_Context) meshingWithSeams(IMeshTools_MeshAlgoType);

}   // namespace kel
