// assocVariable.h
//
// Named values that expressions use. A variable is an action without a body in the network of a block, where the actions
// of that block see it, or in the drawing's network, where all do. Its own value may come from an expression.
#pragma once

#include "assocAction.h"

class VxDbAssocVariable : public VxDbAssocAction
{
  VXDB_CLASS_WITH_IMP(VxDbAssocVariable)
public:
  explicit VxDbAssocVariable(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  // What the name stands for in the network, or else in the drawing; null when there is none. Case counts.
  static VxDbObjectId find(const VxDbObjectId& network, const VxString& name);

  const VxString& name() const;
  const VxDbEvalVariant& value() const;
  const VxString& expression() const;

  // Velt::InvalidInput for a name that no expression could use, and for one that the network has already.
  Velt::ErrorStatus setName(const VxString& name);
  Velt::ErrorStatus setValue(const VxDbEvalVariant& value);
  Velt::ErrorStatus setExpression(const VxString& expression, VxString& message);

  // Asked whenever a value of a variable or of an action is set. They stay the caller's.
  static void addGlobalCallback(class VxDbAssocVariableCallback* callback);
  static void removeGlobalCallback(class VxDbAssocVariableCallback* callback);
};

class VxDbAssocVariableCallback
{
public:
  virtual ~VxDbAssocVariableCallback();
  virtual bool canValidate();
  // Velt::InvalidInput refuses, with a message.
  virtual Velt::ErrorStatus validateNameAndExpression(const VxString& name, const VxString& expression,
                                                      VxString& message);
};

// Refuses numbers that make no sense where they are set.
class VxParamaValidationCallback : public VxDbAssocVariableCallback
{
public:
  enum Option { kNoNegative = 2, kNoZero = 4 };

  explicit VxParamaValidationCallback(int options) : m_options(options) {}
  ~VxParamaValidationCallback() override;   // and is no global callback any more

  Velt::ErrorStatus validateValue(const VxDbEvalVariant& value);
  const VxDbEvalVariant& value() const { return m_value; }   // the last one accepted

private:
  Int32 m_options = 0;
  VxDbEvalVariant m_value;
};
