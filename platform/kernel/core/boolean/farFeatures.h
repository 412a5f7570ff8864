// Holes, pockets and bosses that the other body of a boolean, or the tools of a trim, come nowhere near.
//
// A plate may have hundreds of them, and the engine would look at all again for every further one. Such a feature hangs together
// and ends in whole loops within faces. Without it these go on over its place, and the body is as closed as before. So it is
// put aside for the work and comes back the very same.
#pragma once

#include "../outcome.h"

#include <Bnd_Box.hxx>

#include <vector>

namespace kel {

class FarFeatures
{
public:
  // Of a solid or a sheet; the other body lies within `place`.
  FarFeatures(const TopoDS_Shape& body, const Bnd_Box& place);

  bool areMany() const;                                 // enough to be worth it
  bool areInBends() const;                              // some of them: those faces have to stay on their very surfaces
  const TopoDS_Shape& rest() const { return m_rest; }   // the body without them

  // What has become of the rest, as what has become of the body. With `isKept` the operation leaves what is far away. A failure
  // when a feature would hold two solids or shells together, or have to turn round with its sheet.
  Outcome back(Outcome result, bool isKept) const;

private:
  struct Loop
  {
    TopoDS_Shape border;
    size_t feature;
  };
  struct Host   // a face with features
  {
    TopoDS_Shape face, closed;
    std::vector<Loop> loops;   // that are put aside
  };

  std::vector<Host> m_hosts;
  std::vector<std::vector<TopoDS_Shape>> m_features;   // their faces
  TopoDS_Shape m_rest;
};

// The faces of a body that come near a place, without most of the holes that do not: questions about what is there cost no more on
// a large body than on a small one.
TopoDS_Shape partNear(const Bnd_Box& place, const TopoDS_Shape& body);

}   // namespace kel
