#pragma once

#include "../kernelTest.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>

namespace kel::test {

// Returns a box with a round hole through it along z.
inline TopoDS_Shape drilled()
{
  return engineBoolean(Combine::subtract, BRepPrimAPI_MakeBox(gp_Pnt(-3, -3, 0), gp_Pnt(3, 3, 2)).Shape(),
                       BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, 0, -1), gp::DZ()), 1, 4).Shape())
    .shape;
}

// Returns a flat sheet with a round hole in each square of side 1.
inline TopoDS_Face punched(int rows)
{
  BRepBuilderAPI_MakeFace face(gp_Pln(gp::XOY()), 0, rows, 0, rows);
  for (int hole = 0; hole < rows * rows; ++hole)
  {
    const gp_Pnt middle(hole % rows + 0.5, hole / rows + 0.5, 0);
    BRepBuilderAPI_MakeEdge round(gp_Circ(gp_Ax2(middle, -gp::DZ()), 0.3));
    face.Add(BRepBuilderAPI_MakeWire(round.Edge()).Wire());
  }
  return face.Face();
}

inline TopoDS_Shape sieve(int rows)
{
  return BRepPrimAPI_MakePrism(punched(rows), gp_Vec(0, 0, 0.4)).Shape();
}

}   // namespace kel::test
