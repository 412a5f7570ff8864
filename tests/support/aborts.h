// Lets a test see what would have ended the process.
#pragma once

#include "rxClass.h"
#include "vxString.h"

struct Aborted
{
  VxString text;
};

// What `action` ends the process with; empty when it comes through.
template<class F>
VxString abortText(F action)
{
  vxrxSetAbortHandler([](const wchar_t* text) { throw Aborted{text}; });
  VxString text;
  try
  {
    action();
  }
  catch (const Aborted& aborted)
  {
    text = aborted.text;
  }
  vxrxSetAbortHandler(nullptr);
  return text;
}
