// sdTriangulate.h
//
// Cuts a polygon into triangles, also one that is concave or not quite flat.
#pragma once

#include "geBase.h"

#include <type_traits>

// `face` points at the polygon's place in a face list: its count, then its vertex indices. It is read before the first
// triangle is reported, so the receiver may change the list. The triangles, two less than there are corners, run the
// same way round. The normals are not needed and may be null. Answers how many triangles there were.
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
