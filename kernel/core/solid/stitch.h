// Joins sheets along free edges that coincide.
//
// Nothing is sewn by the engine: one sheet takes over the edges and vertices of the other where they coincide, and only the faces
// beside them change.
#pragma once

#include "../outcome.h"

#include <memory>

namespace kel {

// Does not apply if no free edges coincide. `Contact::onlyAtFreeEdges` also refuses sheets that may meet elsewhere, because these have to
// be united by intersection.
enum class Contact { anywhere, onlyAtFreeEdges };

Outcome stitch(const TopoDS_Shape& blank, const TopoDS_Shape& tool, Contact contact = Contact::anywhere);

// Joins the patches of a mesh, of which there may be thousands. Each new patch is only compared with the free edges of those before
// it, and all are joined at the end, so that the work does not grow with the square of their number.
class PatchStitcher
{
public:
  explicit PatchStitcher(const TopoDS_Shape& first);
  ~PatchStitcher();
  PatchStitcher(const PatchStitcher&) = delete;
  PatchStitcher& operator=(const PatchStitcher&) = delete;

  // True if a patch is about as large as the first one, by whose size the tolerance was chosen.
  bool hasSizeOf(const TopoDS_Shape& patch) const;

  struct Fit;                                                          // where a patch meets the others
  std::shared_ptr<const Fit> fitOf(const TopoDS_Shape& patch) const;   // null if it meets none of them
  void add(const Fit&);

  Outcome joined() const;
  Outcome unjoined() const;   // side by side, as they were given

private:
  struct State;
  std::unique_ptr<State> m_state;
};

}   // namespace kel
