/*
 * Gives a colour, a material or a material mapper to one named part of a body. setSubent records
 * the part by name in m_part, and later uses resolve that name with partsOf on the body at hand,
 * which can give no part, one or several. The common class loops over these parts and leaves the
 * value itself to applyToPart and isAppliedTo of the two derived classes. An evaluation comes in
 * through workOn, while evaluateOnOperand calls applyTo directly. In a material step, a mapper
 * takes the place of the material.
 */
#include "dbShSubentDisplay.h"

#include "dbDatabase.h"
#include "dbFile.h"
#include "dbHeader.h"
#include "dbImpShSubentDisplay.h"
#include "dbStyle.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelTopo.h"

#include <algorithm>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShSubentColor, VxDbImpShSubentColor)
QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShSubentMaterial, VxDbImpShSubentMaterial)

// --- common to colours and materials

ErrorStatus VxDbImpShSubentDisplay::setSubent(BODY* body, ENTITY* part)
{
  return namePart(body, part, m_part);
}

VxArray<VxDbImpShSubentDisplay::PartId*> VxDbImpShSubentDisplay::partIds()
{
  VxArray<PartId*> ids;
  ids.append(&m_part);
  return ids;
}

ErrorStatus VxDbImpShSubentDisplay::applyTo(BODY* body)
{
  const VxArray<ENTITY*> parts = partsOf(body, m_part);
  // A name that no longer finds any part is an error. Otherwise each part is tried even after a
  // failure, and the first error is the one returned.
  ErrorStatus result = parts.isEmpty() ? Velt::SubentNotFound : Velt::Ok;
  for (ENTITY* const part : parts)
    if (const ErrorStatus status = applyToPart(part); !result)
      result = status;
  return result;
}

bool VxDbImpShSubentDisplay::affects(const BODY* body, const ENTITY* part) const
{
  return partsOf(body, m_part).contains(const_cast<ENTITY*>(part));
}

bool VxDbImpShSubentDisplay::affectsOnly(const BODY* body, const ENTITY* part) const
{
  const VxArray<ENTITY*> parts = partsOf(body, m_part);
  return parts.length() == 1 && parts[0] == part;
}

bool VxDbImpShSubentDisplay::setsSameProperty(const VxDbImpShSubentDisplay& other) const
{
  return self()->isA() == other.self()->isA();
}

bool VxDbImpShSubentDisplay::isHidden(const BODY* body) const
{
  const VxArray<ENTITY*> parts = partsOf(body, m_part);
  // Hidden means that the part is still there and none of its pieces shows this step's value. With
  // three pieces of which one still has it, the step is not hidden; with no piece at all it is not
  // hidden either.
  return !parts.isEmpty() &&
         std::none_of(parts.begin(), parts.end(), [this](const ENTITY* part) { return isAppliedTo(part); });
}

// Colour and material of the whole body are passed on as they were before this step.
ErrorStatus VxDbImpShSubentDisplay::workOn(ShOperand& operand)
{
  takeColorAndMaterialOf(operand);
  return apply(operand);
}

void VxDbImpShSubentDisplay::listOperandAndPart(VxDbFields& fields)
{
  listFormatVersion(fields);
  listOperand(fields);
  listPart(fields, 93, m_part);
}

// --- colours

QUARNET_FORWARD(ErrorStatus VxDbShSubentColor::connectOperand(VxDbEvalNodeId node), connectOperand(node))
QUARNET_FORWARD(ErrorStatus VxDbShSubentColor::evaluateOnOperand(BODY* body), applyTo(body))
QUARNET_FORWARD(VxCmColor VxDbShSubentColor::colorValue() const, m_value)

ErrorStatus VxDbShSubentColor::setSubent(BODY* body, ENTITY* part, bool colorEdges)
{
  // The imp's setSubent first sets m_colorsEdges from the kind of part, so the caller's choice has
  // to be stored after it. If the naming fails, the flag keeps its old value.
  const ErrorStatus status = imp()->setSubent(body, part);
  if (!status)
    imp()->m_colorsEdges = colorEdges;
  return status;
}

void VxDbShSubentColor::setColorValue(const VxCmColor& color)
{
  imp()->assertWriteEnabled();
  imp()->m_value = color;
}

ErrorStatus VxDbImpShSubentColor::setSubent(BODY* body, ENTITY* part)
{
  const ErrorStatus status = VxDbImpShSubentDisplay::setSubent(body, part);
  // Without an explicit choice by the caller, a step on a face colours the edges too.
  if (!status)
    m_colorsEdges = VxModeler::Query::isEntityFace(part);
  return status;
}

void VxDbImpShSubentColor::takeValueOf(const VxDbImpShSubentDisplay& other)
{
  assertWriteEnabled();
  // The cast is valid only if other is a colour step too, so callers must make sure of that first,
  // as setsSameProperty does.
  m_value = static_cast<const VxDbImpShSubentColor&>(other).m_value;
}

ErrorStatus VxDbImpShSubentColor::applyToPart(ENTITY* part)
{
  VxArray<EDGE*> edges;
  // The edges are looked up only for a face. A step on an edge colours just that edge, whatever
  // the flag says.
  if (m_colorsEdges && VxModeler::Query::isEntityFace(part))
    VxModeler::Query::getAllFaceEdges(static_cast<FACE*>(part), edges, false);
  ErrorStatus status = VxDbKel::setColor(part, m_value);
  for (int i = 0; i < edges.length() && !status; ++i)
    status = VxDbKel::setColor(edges[i], m_value);
  return status;
}

bool VxDbImpShSubentColor::isAppliedTo(const ENTITY* part) const
{
  VxCmColor color;
  return !VxDbKel::getColor(part, color) && color == m_value;
}

// Records of early releases have no colour. These steps get the current colour of the drawing.
void VxDbImpShSubentColor::listFields(VxDbFields& fields)
{
  constexpr FormatVersion kFirstWithColor(26, 11);
  VxDbImpShSubentDisplay::listFields(fields);
  fields.beginClass(L"VxDbShSubentColor");
  listOperandAndPart(fields);
  fields.required(290, m_colorsEdges);
  // Has to come before the filed colour is read, or it would overwrite it. A record below version
  // 26, 11 keeps this colour.
  if (fields.isReading() && drawing())
    m_value = drawing()->header()->cecolor();
  if (readVersion() >= kFirstWithColor)
    fields.value(63, m_value);
}

// --- materials

QUARNET_FORWARD(ErrorStatus VxDbShSubentMaterial::setSubent(BODY* body, ENTITY* part), setSubent(body, part))
QUARNET_FORWARD(ErrorStatus VxDbShSubentMaterial::connectOperand(VxDbEvalNodeId node), connectOperand(node))
QUARNET_FORWARD(ErrorStatus VxDbShSubentMaterial::evaluateOnOperand(BODY* body), applyTo(body))
QUARNET_FORWARD(ErrorStatus VxDbShSubentMaterial::setMaterial(const VxDbObjectId& id), setValue(id))

VxDbObjectId VxDbShSubentMaterial::materialId() const
{
  const VxDbDatabase* const drawing = ownOrWorkingDatabase(imp());
  return !imp()->isNull() || !drawing ? imp()->m_value : drawing->byLayerMaterial();
}

ErrorStatus VxDbImpShSubentMaterial::setValue(const VxDbObjectId& id)
{
  constexpr int kLivingOnly = 11;
  if (const ErrorStatus status = DbUtil::validateId(id, VxDbMaterial::desc(), kLivingOnly))
    return status;
  assertWriteEnabled();
  m_value = id;
  return Velt::Ok;
}

// The mapper is attached to the node, as to any object. The material must not be null, or readers that ignore the
// mapper would take this for a step that removes a material. So it is the id of an object that is not a material.
ErrorStatus VxDbImpShSubentMaterial::setMapper(const VxGiMapper& mapper, VxDbDatabase* drawing)
{
  assertWriteEnabled();
  m_value = drawing ? drawing->namedObjectsDictionaryId() : VxDbObjectId();
  return vxdbSetMaterialMapper(self(), mapper, drawing);
}

std::optional<VxGiMapper> VxDbImpShSubentMaterial::mapper() const
{
  VxGiMapper mapper;
  return vxdbGetMaterialMapper(self(), mapper) ? std::nullopt : std::optional<VxGiMapper>(mapper);
}

bool VxDbImpShSubentMaterial::setsSameProperty(const VxDbImpShSubentDisplay& other) const
{
  // A step with a mapper and one with a material are of the same class but set different
  // properties, so both or neither must have a mapper.
  return VxDbImpShSubentDisplay::setsSameProperty(other) &&
         mapper().has_value() == static_cast<const VxDbImpShSubentMaterial&>(other).mapper().has_value();
}

bool VxDbImpShSubentMaterial::isNull() const
{
  const std::optional<VxGiMapper> own = mapper();
  // With a mapper, only the mapper decides, since m_value is then no material; the identity mapper
  // counts as null.
  return own ? *own == VxGiMapper::kIdentity : m_value.isNull();
}

void VxDbImpShSubentMaterial::takeValueOf(const VxDbImpShSubentDisplay& other)
{
  assertWriteEnabled();
  const auto& source = static_cast<const VxDbImpShSubentMaterial&>(other);
  m_value = source.m_value;
  if (const std::optional<VxGiMapper> theirs = source.mapper())
    vxdbSetMaterialMapper(self(), *theirs, drawing());
}

// Removes the material of the part if the step's own has been erased.
ErrorStatus VxDbImpShSubentMaterial::applyToPart(ENTITY* part)
{
  // A mapper step ends here: its m_value is the id of something that is not a material and must
  // not reach setMaterial.
  if (const std::optional<VxGiMapper> own = mapper())
    return VxDbKel::setMaterialMapper(part, *own);
  const bool isThere = m_value.isValid() && !m_value.isErased();
  return VxDbKel::setMaterial(part, isThere ? m_value.nonForwardedHandle() : VxDbHandle());
}

bool VxDbImpShSubentMaterial::hasNoEffectOn(const ENTITY* part) const
{
  // A null step still has work to do if the part already carries the property, because applying it
  // clears or neutralises what is there. Only a part without it is left as it was.
  return isNull() && !(mapper() ? VxDbKel::hasMaterialMapper(part) : VxDbKel::hasMaterial(part));
}

bool VxDbImpShSubentMaterial::isAppliedTo(const ENTITY* part) const
{
  VxGiMapper onPart;
  VxDbHandle handle;
  if (const std::optional<VxGiMapper> own = mapper())
    return !VxDbKel::getMaterialMapper(part, onPart) && onPart == *own;
  return !VxDbKel::getMaterial(part, handle) && handle == m_value.nonForwardedHandle();
}

void VxDbImpShSubentMaterial::listFields(VxDbFields& fields)
{
  VxDbImpShSubentDisplay::listFields(fields);
  fields.beginClass(L"VxDbShSubentMaterial");
  listOperandAndPart(fields);
  fields.required(331, m_value);
}
