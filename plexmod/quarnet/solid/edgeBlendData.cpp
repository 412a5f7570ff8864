/*
 * Gathers edges and sizes for a fillet or chamfer, and runs the kernel operation on them for a
 * preview or for the final blend. Adding edges and sizes only stores them; the body is looked up
 * from the first edge or base face when first needed. compute goes through blend, which surrounds
 * the operation with annotations and the callback, while preview calls the operation directly. One
 * operation object, made at first use, serves both. The drawable at the end shows a copy of a body
 * as a surface.
 */
#include "edgeBlendData.h"

#include "assocPersSubent.h"
#include "giDraw.h"
#include "kelAttribs.h"
#include "kelBase.h"
#include "kelSolid.h"
#include "kelTopo.h"
#include "surfaces/dbImpSurface.h"

#include <algorithm>

namespace VxDbKel {

// --- what both kinds have in common

ES VxGeEdgeBlendData::setColors(const VxCmColor& first, const VxCmColor& second)
{
  m_firstColor = first;
  m_secondColor = second;
  return Velt::Ok;
}

ES VxGeEdgeBlendData::setMaterials(const VxDbObjectId& first, const VxDbObjectId& second)
{
  m_firstMaterial = first;
  m_secondMaterial = second;
  return Velt::Ok;
}

ES VxGeEdgeBlendData::setPersSubentManagerReevaluateCallback(IVxDbAssocPersSubentManagerReevaluateCallback* callback)
{
  m_callback = callback;
  return Velt::Ok;
}

ES VxGeEdgeBlendData::blend(const std::function<ES(BlendAnnotations*)>& operation)
{
  // The call also fills m_body, which the next line reads, so it cannot be dropped as a mere test.
  if (!body())
    return Velt::InvalidInput;
  // The annotations live only as long as this call, so neither the operation nor the callback may
  // keep the pointer.
  BlendAnnotations annotations(m_body, 1);
  if (m_callback)
    m_callback->preReevaluateBlend(&annotations);
  const ES status = operation(&annotations);
  if (!status && m_callback)
    m_callback->reevaluateBlend(&annotations);
  return status;
}

// --- fillets

VxModeler::VxApp::FilletEdges& VxGeFilletData::operation()
{
  if (!m_operation)
    m_operation = std::make_unique<VxModeler::VxApp::FilletEdges>();
  return *m_operation;
}

ES VxGeFilletData::addEdge(EDGE* edge)
{
  m_edges.append(edge);
  return Velt::Ok;
}

ES VxGeFilletData::addRadius(double radius)
{
  m_radii.append(radius);
  return Velt::Ok;
}

ES VxGeFilletData::setRadii(const VxArray<double>& radii)
{
  m_radii = radii;
  return Velt::Ok;
}

ES VxGeFilletData::updateRadius(double radius)
{
  // The number of radii stays the same: 1, 2, 3 updated with 5 become 5, 5, 5, and an empty list
  // stays empty. A radius must therefore have been added before.
  std::fill(m_radii.begin(), m_radii.end(), radius);
  return Velt::Ok;
}

ES VxGeFilletData::addSetbacks(double start, double end)
{
  m_startSetbacks.append(start);
  m_endSetbacks.append(end);
  return Velt::Ok;
}

ES VxGeFilletData::setSetbacks(const VxArray<double>& starts, const VxArray<double>& ends)
{
  // Tested before either list is assigned, so a refusal leaves the old setbacks in place.
  if (starts.length() != ends.length())
    return Velt::InvalidInput;
  m_startSetbacks = starts;
  m_endSetbacks = ends;
  return Velt::Ok;
}

BODY* VxGeFilletData::body()
{
  // Only the first edge is asked, so all edges have to lie on the same body.
  if (!m_body && !m_edges.isEmpty() && m_edges[0])
    m_body = VxModeler::Query::getOwningBody(m_edges[0]);
  return m_body;
}

ES VxGeFilletData::compute()
{
  return blend([this](BlendAnnotations* annotations) {
    operation().setAnnotationHandler(annotations);
    const ES status = operation().compute(m_edges, m_radii, m_startSetbacks, m_endSetbacks, m_firstColor, m_secondColor,
                                          m_firstMaterial, m_secondMaterial, nullptr, nullptr);
    // The operation outlives the annotations, so the handler is cleared before returning, after a
    // failure too. A later preview would otherwise hold a pointer to an object that is gone.
    operation().setAnnotationHandler(nullptr);
    return status;
  });
}

const BODY* VxGeFilletData::preview()
{
  // Without a body the operation is not even created.
  return body() ? operation().preview(m_edges, m_radii, m_startSetbacks, m_endSetbacks) : nullptr;
}

// --- chamfers

VxModeler::VxApp::ChamferEdges& VxGeChamferData::operation()
{
  if (!m_operation)
    m_operation = std::make_unique<VxModeler::VxApp::ChamferEdges>();
  return *m_operation;
}

ES VxGeChamferData::addEdge(EDGE* edge, FACE* baseFace, double baseDist, double otherDist)
{
  // The distances are compared exactly. Two edges with the same face and distances 1 and 2 share
  // one entry; a third with 1 and 2.5 starts another.
  const auto alike = std::find_if(m_params.begin(), m_params.end(), [&](const VxGeChamferParam& one) {
    return one.baseFace == baseFace && one.baseDist == baseDist && one.otherDist == otherDist;
  });
  if (alike != m_params.end())
    alike->edges.append(edge);
  else
  {
    VxGeChamferParam param;
    param.edges.append(edge);
    param.baseFace = baseFace;
    param.baseDist = baseDist;
    param.otherDist = otherDist;
    m_params.append(param);
  }
  return Velt::Ok;
}

ES VxGeChamferData::reset()
{
  // Only the edges and distances go. The stored body stays, so edges added afterwards must lie on
  // it as well.
  m_params.removeAll();
  return Velt::Ok;
}

ES VxGeChamferData::updateBaseDistance(double distance)
{
  // Entries are not merged when they become alike: (1, 2) and (3, 2) on one face both turn into
  // (5, 2) and remain two. A later addEdge with these values joins the first.
  for (VxGeChamferParam& param : m_params)
    param.baseDist = distance;
  return Velt::Ok;
}

ES VxGeChamferData::updateOtherDistance(double distance)
{
  for (VxGeChamferParam& param : m_params)
    param.otherDist = distance;
  return Velt::Ok;
}

BODY* VxGeChamferData::body()
{
  // The base face stands in for the edge here, and only that of the first entry is asked.
  if (!m_body && !m_params.isEmpty() && m_params[0].baseFace)
    m_body = VxModeler::Query::getOwningBody(m_params[0].baseFace);
  return m_body;
}

ES VxGeChamferData::compute()
{
  return blend([this](BlendAnnotations* annotations) {
    // Set only for this call and cleared below, for the same reason as with fillets.
    operation().setAnnotationHandler(annotations);
    const ES status =
      operation().compute(m_params, m_firstColor, m_secondColor, m_firstMaterial, m_secondMaterial, nullptr);
    operation().setAnnotationHandler(nullptr);
    return status;
  });
}

const BODY* VxGeChamferData::preview()
{
  return body() ? operation().preview(m_params) : nullptr;
}

// --- preview

VxDbFilletPreview::VxDbFilletPreview() = default;
// Defined here because the header only declares VxDbSurface, and unique_ptr needs the complete
// type to delete it.
VxDbFilletPreview::~VxDbFilletPreview() = default;

void VxDbFilletPreview::setBody(const BODY* body)
{
  if (!m_surface)
    m_surface = std::make_unique<VxDbSurface>();
  // The body of a preview is valid only until the next one is made, so the surface needs a copy.
  BODY* const copy = body ? VxModeler::Topo::VxKelBody(body).copy() : nullptr;
  if (!copy)
    return;
  VxModeler::Topo::convertToDoubleSidedSheet(copy);
  auto* const surface = m_surface->imp();
  // A true status means the surface did not take the copy, which then has to be deleted here.
  if (surface->setKELBody(copy, true))
    VxModeler::Base::deleteEntity(copy);
  m_surface->setDatabaseDefaults();
}

// The preview has one style of its own in all views.
UInt32 VxDbFilletPreview::subSetAttributes(VxGiDrawableTraits* traits)
{
  const UInt32 flags = m_surface ? m_surface->setAttributes(traits) : 0;
  traits->setShared(true);
  VxGiContext* const context = traits->context();
  // Without a context or a graphics kernel of this kind, the surface's own attributes are all that
  // is set.
  auto* const kernel = context ? vxrxCast<VxGsIntGraphicsKernel>(context->graphicsKernel()) : nullptr;
  if (!kernel)
    return flags;
  VxGiVisualStyle style;
  style.setType(5);
  style.setTrait(7, 2);
  kernel->setVisualStyle(traits, style);
  return flags;
}

bool VxDbFilletPreview::subWorldDraw(VxGiWorldDraw* draw)
{
  if (m_surface)
    m_surface->worldDraw(draw);
  return true;
}

}   // namespace VxDbKel
