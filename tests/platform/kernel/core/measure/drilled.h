#pragma once

#include "../kernelTest.h"

#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>

namespace kel::test {

// A box with a round hole through it, along z.
inline TopoDS_Shape drilled()
{
  return boolean('c', BRepPrimAPI_MakeBox(gp_Pnt(-3, -3, 0), gp_Pnt(3, 3, 2)).Shape(),
                 BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, 0, -1), gp::DZ()), 1, 4).Shape())
    .shape;
}

}   // namespace kel::test
