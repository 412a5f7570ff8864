#include "pendingSewing.h"

#include "rollback.h"

#include "../guarded.h"

#include <mutex>

namespace kel {

Status stitchLater(BODY* blank, Body& sheet)
{
  Body* body = static_cast<Body*>(blank);
  const TopoDS_Shape patch = shapeOf(sheet);
  if (!body->pending || !guarded("stitch", false, [&] { return body->pending->patches.hasSizeOf(patch); }))
  {
    sewPending(*body);
    body->pending = guarded("stitch", std::shared_ptr<PendingSewing>(), [&] {
      return std::shared_ptr<PendingSewing>(new PendingSewing{PatchStitcher(shapeOf(*body)), {}});
    });
    if (!body->pending)
      return Velt::KernelFailure;
  }
  const auto fit =
    guarded("stitch", std::shared_ptr<const PatchStitcher::Fit>(), [&] { return body->pending->patches.fitOf(patch); });
  if (!fit)
  {
    if (body->pending->sheets.empty())
      body->pending.reset();   // `pending` holds the shape of the body, which may change before the next sheet comes
    return Velt::NotApplicable;
  }
  body->pending->patches.add(*fit);
  body->pending->sheets.emplace_back(&sheet);
  body->hasPendingSheets = true;
  unregisterBody(sheet);
  return Velt::Ok;
}

void sewPending(Body& body)
{
  static std::recursive_mutex mutex;   // the tree may be read on several threads
  const std::lock_guard lock(mutex);
  const std::shared_ptr<PendingSewing> pending = std::move(body.pending);
  if (!pending)
    return;   // done by another thread, or being done by this one
  if (!pending->sheets.empty())
  {
    const RollbackPause pause;   // the sheets were stitched before an open rollback scope began
    std::vector<const Body*> sheets;
    for (const std::unique_ptr<Body>& sheet : pending->sheets)
      sheets.push_back(sheet.get());
    if (commit(body, guarded("stitch", [&] { return pending->patches.joined(); }), sheets) != Velt::Ok)
      commit(body, guarded("stitch", [&] { return pending->patches.unjoined(); }), sheets);
  }
  body.hasPendingSheets = false;
}

}   // namespace kel
