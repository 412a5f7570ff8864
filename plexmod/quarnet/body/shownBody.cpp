/*
 * Keeps a body, its cached graphics and the ids of its parts in step. Every new body passes
 * through `set`, which makes sure that there is a picture, takes the body over and starts the ids
 * afresh. The drawing functions hand body and picture to the kernel together, and draw nothing
 * without a body.
 */
#include "shownBody.h"

#include "dbFiler.h"
#include "hostHelpers.h"
#include "kernel/kernelRuntime.h"

using Velt::ErrorStatus;
namespace Draw = VxModeler::Draw;
namespace Pictures = VxModeler::Draw::BodyGraphicsCacheManager;

Int32 currentGripSize()
{
  return hostSetting(L"GRIPSIZE").value_or(0);
}

ShownBody::ShownBody(const ShownBody& other)
{
  set(copyOf<BODY>(other.body()));
  // `set` has made a picture for the copy by now. If the body could not be copied, there is
  // nothing to fill.
  if (m_body)
    Pictures::copyFrom(m_picture, other.m_picture, body(), other.body());
}

ShownBody::~ShownBody()
{
  if (m_picture)
    Pictures::dispose(m_picture);
}

void ShownBody::swap(ShownBody& other) noexcept
{
  std::swap(m_body, other.m_body);
  std::swap(m_picture, other.m_picture);
  std::swap(m_parts, other.m_parts);
}

void ShownBody::set(KelOwner<BODY>&& body)
{
  // Must come before the body is moved: if this throws, the caller's body and the present one are
  // both untouched.
  if (body)
    Pictures::insure(m_picture);
  else
    discardPicture();
  m_body = std::move(body);
  m_parts = {};
  changed();
}

KelOwner<BODY> ShownBody::take()
{
  // Moved out first, so that `set` clears picture and ids without deleting the body.
  KelOwner<BODY> body = std::move(m_body);
  set(nullptr);
  return body;
}

// Invalidates the ids. An enumeration of the parts can continue. The picture notices itself that the body has another shape.
void ShownBody::changed()
{
  if (m_body)
    m_parts.setBody(body());
}

void ShownBody::discardPicture()
{
  if (m_picture)
    Pictures::invalidate(m_picture);
}

bool ShownBody::transformBy(const VxGeMatrix3d& matrix)
{
  if (!m_body || !VxModeler::Base::transformBody(body(), matrix))
    return false;
  // The picture follows only after the kernel has moved the body, so the two cannot differ after a
  // refusal.
  Pictures::transform(m_picture, matrix);
  return true;
}

bool ShownBody::worldDraw(VxGiWorldDraw& draw, const BodyLook& look, VxDbDatabase* drawing) const
{
  if (!m_body)
    return false;
  const BodyLines lines = look.lines.value_or(BodyLines());
  // Without `lines`, this switches the override off, so that the counts of an earlier drawing do
  // not linger in the picture.
  Pictures::setIsOverridingIsolines(m_picture, look.lines.has_value(), lines.uCount, lines.vCount);
  Pictures::setWireframeType(m_picture, lines.type);
  return Draw::worldDrawBody(body(), &draw, look.color, look.material, m_picture, nullptr, look.hasTwoSides,
                             look.primitive, false, look.analysis, drawing, look.stylesOwner, look.gripSize);
}

bool ShownBody::viewportDraw(VxGiViewportDraw& draw, const BodyLook& look, VxDbDatabase* drawing) const
{
  return m_body && Draw::vportDrawBody(body(), &draw, look.color, m_picture, look.hasTwoSides, look.primitive, false,
                                       drawing, look.stylesOwner);
}

ErrorStatus ShownBody::writePicture(VxDbDwgFiler& filer, bool keepIsolines, VxDbDatabase* drawing) const
{
  return modelerIsLoaded() ? Pictures::dwgOut(m_picture, &filer, keepIsolines, drawing) : filer.writeInt32(0);
}

void ShownBody::readPicture(VxDbDwgFiler& filer)
{
  // The number is read even if it is not used, because the filer must advance to the value behind
  // it.
  Int32 none = 0;
  if (!modelerIsLoaded())
    filer.readInt32(none);
  else if (Pictures::dwgIn(m_picture, &filer))
    Pictures::invalidate(m_picture);
}
