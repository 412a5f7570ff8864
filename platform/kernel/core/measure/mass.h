// Area, volume, centre and moments of bodies, all from the same samples on their faces.
//
// Solids count by their volume. Where there is none, faces count by their area, each once.
#pragma once

#include <TopoDS_Shape.hxx>
#include <gp_Mat.hxx>
#include <gp_Pnt.hxx>

#include <vector>

namespace kel {

struct Mass
{
  double area = 0;     // of all faces
  double volume = 0;   // of all solids
  gp_Pnt centre;
  gp_Mat second;   // integrals of x·x, x·y … about the world's axes

  gp_Mat secondAbout(const gp_Pnt&) const;   // about parallel axes through the point
  double amount() const { return volume != 0 ? volume : area; }
};

Mass massOf(const std::vector<TopoDS_Shape>&);

struct Principal
{
  double moments[3];
  gp_Dir axes[3];   // right-handed, as near to the world's axes as they can be
};

// The axes about which nothing wobbles, through the centre.
Principal principalOf(const Mass&);

}   // namespace kel
