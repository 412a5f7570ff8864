/*
 * Answers the calls for colours, materials and visual styles without touching the model: each
 * function passes its own name to `notYet` and returns what that gives, as `ES` or `bool`. The
 * parameters are unnamed, so no entity is read or changed here, and output references keep what
 * the caller had in them.
 */
#include "notYet.h"

#include "kelAttribs.h"

using kel::notYet;

namespace VxDbKel {

// Both overloads pass the same text, so the name alone does not tell which was called.
ES getColor(const ENTITY*, VxCmColor&) { return notYet<ES>("getColor"); }
ES getColor(const ENTITY*, VxCmEntityColor&) { return notYet<ES>("getColor"); }
ES setColor(ENTITY*, const VxCmColor&, bool) { return notYet<ES>("setColor"); }
ES setColor(ENTITY*, const VxCmEntityColor&, bool) { return notYet<ES>("setColor"); }
ES getMaterial(const ENTITY*, VxDbHandle&) { return notYet<ES>("getMaterial"); }
ES setMaterial(ENTITY*, const VxDbHandle&, bool) { return notYet<ES>("setMaterial"); }
ES getMaterialMapper(const ENTITY*, VxGiMapper&) { return notYet<ES>("getMaterialMapper"); }
ES setMaterialMapper(ENTITY*, const VxGiMapper&, bool) { return notYet<ES>("setMaterialMapper"); }
ES getVisualStyle(const ENTITY*, VxDbHandle&) { return notYet<ES>("getVisualStyle"); }
ES setVisualStyle(ENTITY*, const VxDbHandle&, bool) { return notYet<ES>("setVisualStyle"); }
ES addColor(BODY*, const VxCmColor&, const VxCmColor&) { return notYet<ES>("addColor"); }
ES addMaterial(BODY*, const VxDbHandle&, const VxDbHandle&) { return notYet<ES>("addMaterial"); }

}  // namespace VxDbKel

namespace VxModeler::Attrib {

bool getEntityColorFromModelerAttribute(const ENTITY*, VxCmEntityColor&)
{ return notYet<bool>("getEntityColorFromModelerAttribute"); }

}  // namespace VxModeler::Attrib
