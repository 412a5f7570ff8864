// sdTriangulate.h
//
// Cuts a polygon into triangles, also one that is concave or not quite flat.
#pragma once

#include "geBase.h"

#include <type_traits>

// `face` points to the polygon in a face list: the number of its corners, then their vertex indices. It is read before
// the first triangle is reported, so the callback may change the list. There are two triangles fewer than corners, with
// the same orientation as the polygon. The normals are not used and may be null. Returns the number of triangles.
int HI_Triangulate_Face(const VxGePoint3d* points, const VxGeVector3d* normals, const int* face,
                        void (*triangle)(void* context, int a, int b, int c), void* context);

// The same for a function object.
template<class F>
int forEachTriangle(const VxGePoint3d* points, const int* face, F&& triangle)
{
  return HI_Triangulate_Face(
    points, nullptr, face,
    [](void* to, int a, int b, int c) { (*static_cast<std::remove_reference_t<F>*>(to))(a, b, c); }, &triangle);
}
