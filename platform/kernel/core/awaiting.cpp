#include "awaiting.h"

#include "guarded.h"
#include "rollback.h"

#include <mutex>

namespace kel {

Status stitchLater(BODY* blank, Body& sheet)
{
  Body* body = static_cast<Body*>(blank);
  const TopoDS_Shape patch = shapeOf(sheet);
  if (!body->awaiting || !guarded("stitch", false, [&] { return body->awaiting->patches.hasSizeOf(patch); }))
  {
    joinAwaiting(*body);
    body->awaiting = guarded("stitch", std::shared_ptr<Awaiting>(), [&] {
      return std::shared_ptr<Awaiting>(new Awaiting{Patches(shapeOf(*body)), {}});
    });
    if (!body->awaiting)
      return Velt::KernelFailure;
  }
  const auto fit =
    guarded("stitch", std::shared_ptr<const Patches::Fit>(), [&] { return body->awaiting->patches.fit(patch); });
  if (!fit)
  {
    if (body->awaiting->sheets.empty())
      body->awaiting.reset();   // nothing waits, so the body may change before the next patch comes
    return Velt::NotApplicable;
  }
  body->awaiting->patches.add(*fit);
  body->awaiting->sheets.emplace_back(&sheet);
  body->awaits = true;
  forget(sheet);
  return Velt::Ok;
}

void joinAwaiting(Body& body)
{
  static std::recursive_mutex mutex;   // readers may come on several threads
  const std::lock_guard lock(mutex);
  const std::shared_ptr<Awaiting> awaiting = std::move(body.awaiting);
  if (!awaiting)
    return;   // done by another thread, or being done by this one
  if (!awaiting->sheets.empty())
  {
    const RollbackPause pause;   // the sheets were stitched before the scope began
    std::vector<const Body*> sheets;
    for (const std::unique_ptr<Body>& sheet : awaiting->sheets)
      sheets.push_back(sheet.get());
    if (commit(body, guarded("stitch", [&] { return awaiting->patches.joined(); }), sheets) != Velt::Ok)
      commit(body, guarded("stitch", [&] { return awaiting->patches.apart(); }), sheets);
  }
  body.awaits = false;
}

}   // namespace kel
