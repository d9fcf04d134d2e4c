; What the shortcut opens: runs the current version without a console window, and says why when it does not open.

!include common.nsh
Icon "${ICON}"
Caption "${PRODUCT}"
SilentInstall silent

!define SYNCHRONIZE 0x00100000

Var Version
Var ExitCode
Var Reason

Section
  System::Call 'kernel32::OpenMutexW(i ${SYNCHRONIZE}, i 0, w "${INSTALLING}") p .r0'
  ${If} $0 P<> 0
    Quit
  ${EndIf}

  InitPluginsDir
  ; Not the version's folder: Windows removes none in which a process stands.
  SetOutPath $EXEDIR
  ; Whoever clicked gave this program the right to come forward; the window that is already open needs it.
  System::Call 'user32::AllowSetForegroundWindow(i -1)'
  ; Updates come through virus scanners that sign with a certificate of their own, which only Windows knows.
  System::Call 'kernel32::SetEnvironmentVariableW(w "NODE_USE_SYSTEM_CA", w "1")'

  ReadINIStr $Version "$EXEDIR\${CURRENT}" program version
  Call RunVersion
  ${IfNot} ${FileExists} "$PLUGINSDIR\failure.txt"
    Call RunOtherVersion
  ${EndIf}

  ; The shell leaves its reason in the file; of a second start, whose window has come forward, there is nothing to say.
  ${If} ${FileExists} "$PLUGINSDIR\failure.txt"
    FileOpen $0 "$PLUGINSDIR\failure.txt" r
    FileReadUTF16LE $0 $Reason
    FileClose $0
    ${If} $Reason == ""
    ${AndIf} $ExitCode != 0
    ${AndIf} $ExitCode != 1
      StrCpy $Reason "O PDV foi encerrado por uma falha (código $ExitCode). Abra-o de novo; se a falha voltar, chame o suporte."
    ${EndIf}
  ${Else}
    StrCpy $Reason "O PDV não abriu: os arquivos em $EXEDIR estão danificados. Instale o PDV de novo ou chame o suporte."
  ${EndIf}
  ${If} $Reason != ""
    MessageBox MB_OK|MB_ICONSTOP|MB_SETFOREGROUND $Reason
  ${EndIf}

  ${If} $ExitCode != 0
    SetErrorLevel 1
  ${EndIf}
SectionEnd

; A version that got as far as its first line has made the file.
Function RunVersion
  StrCpy $0 "$EXEDIR\${VERSIONS}\$Version"
  ${GetParameters} $1
  nsExec::Exec '"$0\node.exe" "$0\shell\index.js" "--failure-file=$PLUGINSDIR\failure.txt" $1'
  Pop $ExitCode
FunctionEnd

; A power cut or a virus scanner can damage the files of one version; the one before it lies beside it.
Function RunOtherVersion
  StrCpy $2 $Version
  FindFirst $3 $Version "$EXEDIR\${VERSIONS}\*"
  ${DoWhile} $Version != ""
    ${If} $Version != "."
    ${AndIf} $Version != ".."
    ${AndIf} $Version != $2
      Call RunVersion
      ${If} ${FileExists} "$PLUGINSDIR\failure.txt"
        ${Break}
      ${EndIf}
    ${EndIf}
    FindNext $3 $Version
  ${Loop}
  FindClose $3
FunctionEnd
