// optionProperties.h
//
// The members of values that are more than a number: options of sweeps and lofts, and the trims of a surface. Members
// that hold such a value show these as their own.
#pragma once

#include "moduleProperty.h"
#include "valueTypes.h"

// Makes a property of the options value itself, not of the step or surface that holds it. The
// aliases below differ only in the value type T and in the pair of accessors, so T has to fit what
// the getter returns and what the setter takes.
template<class T, auto read, auto write>
using SweepOption = ModuleProperty<VxDbSweepOptions, T, read, write>;

using VxDbSweepOptionsDraftAngleProperty =
  SweepOption<double, &VxDbSweepOptions::draftAngle, &VxDbSweepOptions::setDraftAngle>;
using VxDbSweepOptionsTwistAngleProperty =
  SweepOption<double, &VxDbSweepOptions::twistAngle, &VxDbSweepOptions::setTwistAngle>;
using VxDbSweepOptionsScaleFactorProperty =
  SweepOption<double, &VxDbSweepOptions::scaleFactor, &VxDbSweepOptions::setScaleFactor>;
using VxDbSweepOptionsAlignAngleProperty =
  SweepOption<double, &VxDbSweepOptions::alignAngle, &VxDbSweepOptions::setAlignAngle>;
using VxDbSweepOptionsBankProperty = SweepOption<bool, &VxDbSweepOptions::bank, &VxDbSweepOptions::setBank>;
using VxDbSweepOptionsStartDraftDistanceProperty =
  SweepOption<double, &VxDbSweepOptions::startDraftDist, &VxDbSweepOptions::setStartDraftDist>;
using VxDbSweepOptionsEndDraftDistanceProperty =
  SweepOption<double, &VxDbSweepOptions::endDraftDist, &VxDbSweepOptions::setEndDraftDist>;
using VxDbSweepOptionsAlignStartProperty =
  SweepOption<bool, &VxDbSweepOptions::alignStart, &VxDbSweepOptions::setAlignStart>;

// The counterpart of SweepOption for lofts. The writer may be a member function or a free function
// that takes the options by reference, as closeSmoothly does.
template<class T, auto read, auto write>
using LoftOption = ModuleProperty<VxDbLoftOptions, T, read, write>;

// Whoever closes a loft in a palette wants it smooth all round.
inline void closeSmoothly(VxDbLoftOptions& options, bool closed)
{
  // The two directions use different setters. Closing goes through setPeriodic(true), while
  // opening calls setClosed(false). The Closed property reads its value back with closed(), so it
  // relies on setPeriodic(true) marking the options as closed too.
  closed ? options.setPeriodic(true) : options.setClosed(false);
}

using VxDbLoftOptionsClosedProperty = LoftOption<bool, &VxDbLoftOptions::closed, closeSmoothly>;
using VxDbLoftOptionsPeriodicProperty = LoftOption<bool, &VxDbLoftOptions::periodic, &VxDbLoftOptions::setPeriodic>;
using VxDbLoftOptionsStartDraftMagnitudeProperty =
  LoftOption<double, &VxDbLoftOptions::draftStartMag, &VxDbLoftOptions::setDraftStartMag>;
using VxDbLoftOptionsEndDraftMagnitudeProperty =
  LoftOption<double, &VxDbLoftOptions::draftEndMag, &VxDbLoftOptions::setDraftEndMag>;
using VxDbLoftOptionsStartDraftAngleProperty =
  LoftOption<double, &VxDbLoftOptions::draftStart, &VxDbLoftOptions::setDraftStart>;
using VxDbLoftOptionsEndDraftAngleProperty =
  LoftOption<double, &VxDbLoftOptions::draftEnd, &VxDbLoftOptions::setDraftEnd>;

using Trim = VxDbSurfaceTrimEdgeElement;

// objectId is a plain data member. It can be read through a pointer to member, but writing needs a
// function, which this one supplies. It stores the id as given, without checking what it refers
// to, and reports no status.
inline void setTrimObjectId(Trim& trim, const VxDbObjectId& id)
{
  trim.objectId = id;
}
// The same kind of writer for the associativity field. It changes that field alone, so the object
// id of the trim stays as it was.
inline void setTrimAssociativity(Trim& trim, MaintainAssociativityTypeEnum value)
{
  trim.associativity = value;
}

using VxDbSurfaceTrimEdgeElementObjectIdProperty = ModuleProperty<Trim, VxDbObjectId, &Trim::objectId, setTrimObjectId>;
using VxDbSurfaceTrimEdgeElementIsAssociativeTrimProperty =
  ModuleProperty<Trim, MaintainAssociativityTypeEnum, &Trim::associativity, setTrimAssociativity>;
