/*
 * Defines entry points for saving, restoring and comparing entities, in the namespaces that
 * declare them. No body looks at its arguments, which is why they are unnamed: it passes its own
 * name to notYet and returns the result, with the return type as template argument.
 */
#include "notYet.h"

#include "kelSave.h"

using kel::notYet;

namespace VxModeler::Base {

bool saveEntities(ENTITY* const*, int, const WriteFunction&, const wchar_t*, double, int, int, bool, bool)
{ return notYet<bool>("saveEntities"); }
bool restoreEntities(const RestoreData&, std::vector<ENTITY*>&, int*, int&, int, bool)
{ return notYet<bool>("restoreEntities"); }
bool approximateForSave(ENTITY* const*, int, int) { return notYet<bool>("approximateForSave"); }

}  // namespace VxModeler::Base

namespace VxModeler::VxApp {

// This passes the same text as its namesake in Base, so the name alone does not tell which one was
// called.
Velt::ErrorStatus saveEntities(ENTITY* const*, int, const VxString&, const wchar_t*, bool, double, int, int, bool)
{ return notYet<Velt::ErrorStatus>("saveEntities"); }
Velt::ErrorStatus restoreEntities(VxArray<ENTITY*>&, const VxString&, bool, int, int*, bool, bool, bool, bool)
{ return notYet<Velt::ErrorStatus>("restoreEntities"); }

}  // namespace VxModeler::VxApp

namespace VxModeler {

bool getLastRestoredBodyFileScaleInfo(double&) { return notYet<bool>("getLastRestoredBodyFileScaleInfo"); }

}  // namespace VxModeler

namespace VxModeler::Debug {

std::string getEntityCheckSum(ENTITY&, bool) { return notYet<std::string>("getEntityCheckSum"); }
bool areSameEntities(ENTITY&, const std::string&, EntityDiffType&) { return notYet<bool>("areSameEntities"); }

}  // namespace VxModeler::Debug
