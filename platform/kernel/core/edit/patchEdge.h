// How an edge goes along when the faces beside it move to their distances.
//
// Where they meet at an angle, the distances say where it goes. Where they go on in each other all but smoothly hardly anything
// does, and the edge changes evenly from what is around.
#pragma once

#include "patchGround.h"

#include <BRepAdaptor_Curve.hxx>

#include <array>
#include <map>
#include <vector>

namespace kel {

class PatchEdge
{
public:
  PatchEdge(const TopoDS_Edge& edge, const std::vector<const PatchGround*>& faces);

  // What holds for the move of a place, as far as one can see from there.
  std::vector<Condition> conditionsAt(double at) const;

  void moveEnds(const gp_XYZ& first, const gp_XYZ& last);   // before places between them are asked for
  gp_XYZ moveAt(double at);                                 // the same for both faces

private:
  struct View;
  View viewFrom(double at) const;
  std::vector<PatchSeat> seatsAt(double at) const;
  gp_XYZ startAt(double at) const;
  double asideAt(double share) const;
  void spread();

  static constexpr int kStations = 32;

  TopoDS_Edge m_edge;
  BRepAdaptor_Curve m_curve;
  std::vector<const PatchGround*> m_faces;
  std::array<double, 2> m_ahead = {};   // how far the ends go along the edge
  std::array<gp_XYZ, 2> m_rest = {};    // what their moves have beyond what can be seen from there
  std::vector<double> m_aside;          // how far even stations go aside from there
  std::map<double, gp_XYZ> m_known;
};

}   // namespace kel
