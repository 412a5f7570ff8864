// Joins sheets along borders that coincide.
//
// Nothing is sewn anew: a sheet takes over the edges and corners of the other where they lie in the same places, and only
// the faces beside them change.
#pragma once

#include "../outcome.h"

#include <memory>

namespace kel {

// Does not apply when no borders coincide. `Contact::onlyThere` also refuses sheets that may meet in other places: those
// have to be united by intersection.
enum class Contact { anywhere, onlyThere };

Outcome stitch(const TopoDS_Shape& blank, const TopoDS_Shape& tool, Contact contact = Contact::anywhere);

// The patches of a mesh, thousands of them, joined one by one. A patch is only looked up along the free borders of those
// before it; all are joined at the end, so the work does not grow with the square of their number.
class Patches
{
public:
  explicit Patches(const TopoDS_Shape& first);
  ~Patches();
  Patches(const Patches&) = delete;
  Patches& operator=(const Patches&) = delete;

  bool hasSizeOf(const TopoDS_Shape& patch) const;   // what counts as the same place depends on it

  struct Fit;                                                        // where a patch meets the others
  std::shared_ptr<const Fit> fit(const TopoDS_Shape& patch) const;   // null when it does not
  void add(const Fit&);

  Outcome joined() const;
  Outcome apart() const;   // side by side, as they were given

private:
  struct State;
  std::unique_ptr<State> m_state;
};

}   // namespace kel
