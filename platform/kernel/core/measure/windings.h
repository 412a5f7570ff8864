// Faces that wind through space, as those of springs and threads do, cut into pieces that do not.
//
// Whoever compares each face with all others can leave out most pairs by their boxes. The box of a whole spring holds
// everything.
#pragma once

#include "../outcome.h"

#include <ShapeUpgrade_SplitSurface.hxx>
#include <TopTools_MapOfShape.hxx>

namespace kel {

// The shape with its faces cut where the tool says. Without a history where that is nowhere.
Outcome withFacesCut(const TopoDS_Shape& shape, const Handle(ShapeUpgrade_SplitSurface) & tool);

// The shape itself when nothing winds.
TopoDS_Shape withWindingsCut(const TopoDS_Shape& shape);

// A body whose windings are parted while another divides it. The engine looks for each place on a whole face at once. Windings that
// both have stay whole: it knows them for the same.
class Windings
{
public:
  Windings(const TopoDS_Shape& body, const TopoDS_Shape& other);

  const TopoDS_Shape& body() const { return m_body; }
  const TopoDS_Shape& parted() const { return m_parted.shape; }   // the body itself when nothing winds

  // What has become of it, without the lines at which it was parted.
  Outcome joined(Outcome result) const;

private:
  TopoDS_Shape m_body;
  Outcome m_parted;
  TopTools_MapOfShape m_cuts;   // its edges there
};

}   // namespace kel
