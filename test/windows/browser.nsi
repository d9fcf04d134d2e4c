; Stands where Edge does: starts relayPipes.cjs with its own command line and its own pipes.

Target amd64-unicode
RequestExecutionLevel user
SilentInstall silent
OutFile "${OUTPUT}"

Section
  ; Too long for a variable of this language, so it goes by its address.
  System::Call 'kernel32::GetCommandLineW() p .r0'
  System::Call 'kernel32::SetEnvironmentVariableW(w "BROWSER_COMMAND", p r0)'
  ; The start-up record names the pipes 3 and 4.
  System::Call '*(&i104) p .r1'
  System::Call 'kernel32::GetStartupInfoW(p r1)'
  System::Call '*(p, p, i, i) p .r2'
  StrCpy $3 '"$EXEDIR\node.exe" "$EXEDIR\relayPipes.cjs" ${PORT}'
  System::Call 'kernel32::CreateProcessW(p 0, w r3, p 0, p 0, i 1, i 0, p 0, p 0, p r1, p r2)'
  System::Call '*$2(p .r4)'
  System::Call 'kernel32::WaitForSingleObject(p r4, i -1)'
SectionEnd
