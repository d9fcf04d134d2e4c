; What the shortcut opens: runs the current version without a console window, and says why when it does not open.

!include common.nsh
Icon "${ICON}"
Caption "${PRODUCT}"
SilentInstall silent

Var Program
Var Options
Var ExitCode
Var Reason

Section
  InitPluginsDir
  ; Not the version's folder: Windows removes none in which a process stands.
  SetOutPath $EXEDIR
  ReadINIStr $0 "$EXEDIR\${CURRENT}" program version
  StrCpy $Program "$EXEDIR\${VERSIONS}\$0"
  ${GetParameters} $Options
  nsExec::Exec '"$Program\node.exe" "$Program\shell\index.js" "--failure-file=$PLUGINSDIR\failure.txt" $Options'
  Pop $ExitCode

  ; The shell leaves its reason in the file; a second start leaves it empty, and a crash leaves none.
  ${If} ${FileExists} "$PLUGINSDIR\failure.txt"
    FileOpen $0 "$PLUGINSDIR\failure.txt" r
    FileReadUTF16LE $0 $Reason
    FileClose $0
  ${ElseIf} $ExitCode == "error"
    StrCpy $Reason "O PDV não abriu: o Windows não executou $Program\node.exe. Instale o PDV de novo ou chame o suporte."
  ${ElseIf} $ExitCode != 0
    StrCpy $Reason "O PDV foi encerrado por uma falha (código $ExitCode). Abra-o de novo; se a falha voltar, chame o suporte."
  ${EndIf}
  ${If} $Reason != ""
    MessageBox MB_OK|MB_ICONSTOP|MB_SETFOREGROUND $Reason
  ${EndIf}

  ${If} $ExitCode != 0
    SetErrorLevel 1
  ${EndIf}
SectionEnd
