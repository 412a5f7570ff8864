// assocVariable.h
//
// Variables are named values for expressions. A variable is an action without a body. In the network of a block it is visible to
// the actions of that block, in the drawing's network to all. Its own value may come from an expression.
#pragma once

#include "assocAction.h"

class VxDbAssocVariable : public VxDbAssocAction
{
  VXDB_CLASS_WITH_IMP(VxDbAssocVariable)
public:
  explicit VxDbAssocVariable(VxDbAssocCreateImpObject create = kVxDbAssocCreateImpObject);

  // Returns the variable of that name in the network or else in the drawing's network; null if there is none. Names are
  // case-sensitive.
  static VxDbObjectId find(const VxDbObjectId& network, const VxString& name);

  const VxString& name() const;
  const VxDbEvalVariant& value() const;
  const VxString& expression() const;

  // Fails with Velt::InvalidInput if the name cannot be used in expressions, and with Velt::NameTaken if the network already has
  // it.
  Velt::ErrorStatus setName(const VxString& name);
  Velt::ErrorStatus setValue(const VxDbEvalVariant& value);
  Velt::ErrorStatus setExpression(const VxString& expression, VxString& message);

  // Callbacks that check each new value of a variable or an action. The caller keeps ownership.
  static void addGlobalCallback(class VxDbAssocVariableCallback* callback);
  static void removeGlobalCallback(class VxDbAssocVariableCallback* callback);
};

class VxDbAssocVariableCallback
{
public:
  virtual ~VxDbAssocVariableCallback();
  virtual bool canValidate();
  // Refuses by returning Velt::InvalidInput and a message.
  virtual Velt::ErrorStatus validateNameAndExpression(const VxString& name, const VxString& expression,
                                                      VxString& message);
};

// Refuses negative numbers or zero, depending on the options.
class VxParamaValidationCallback : public VxDbAssocVariableCallback
{
public:
  enum Option { kNoNegative = 2, kNoZero = 4 };

  explicit VxParamaValidationCallback(int options) : m_options(options) {}
  ~VxParamaValidationCallback() override;   // also removes it from the global callbacks

  Velt::ErrorStatus validateValue(const VxDbEvalVariant& value);
  const VxDbEvalVariant& value() const { return m_value; }   // the last one accepted

private:
  Int32 m_options = 0;
  VxDbEvalVariant m_value;
};
