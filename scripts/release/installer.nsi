; Installs the terminal for this user, without an administrator, and opens it. The updater runs it with /UPDATE: it
; shows its progress and asks nothing. The shop's data lie elsewhere: neither installing nor uninstalling touches them.

!include common.nsh
!include MUI2.nsh
!include WinVer.nsh

!define UNINSTALLER_NAME "Desinstalar.exe"
!define UNINSTALL_KEY "Software\Microsoft\Windows\CurrentVersion\Uninstall\QuenvarPDV"
!define MUI_ICON "${ICON}"
!define MUI_UNICON "${ICON}"
!define MUI_UNCONFIRMPAGE_TEXT_TOP "O ${PRODUCT} será removido. As vendas e as configurações da loja continuam neste computador."

InstallDir "$LOCALAPPDATA\Programs\${PRODUCT}"
SetCompressor /SOLID lzma
AllowSkipFiles off
AutoCloseWindow true
BrandingText "${PRODUCT} ${VERSION}"

!define MUI_PAGE_HEADER_SUBTEXT "O ${PRODUCT} abre em seguida."
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE PortugueseBR

!define ERROR_ALREADY_EXISTS 183
; What the program takes, unpacked twice for a while.
!define NEEDED_MEGABYTES 300

Var Previous
Var IsUpdate
Var Lock

Function .onInit
  ${IfNot} ${AtLeastWin10}
    MessageBox MB_OK|MB_ICONSTOP "O ${PRODUCT} precisa do Windows 10 ou 11, de 64 bits." /SD IDOK
    Abort
  ${EndIf}
  System::Call 'kernel32::CreateMutexW(p 0, i 0, w "${INSTALLING}") p .r0 ?e'
  Pop $1
  StrCpy $Lock $0
  ${If} $1 = ${ERROR_ALREADY_EXISTS}
    Abort
  ${EndIf}
  ${GetParameters} $0
  ClearErrors
  ${GetOptions} $0 "/UPDATE" $1
  ${IfNot} ${Errors}
    StrCpy $IsUpdate 1
  ${EndIf}
FunctionEnd

Section
  ReadINIStr $Previous "$INSTDIR\${CURRENT}" program version
  Call WaitForTerminal
  Call RequireSpace

  ; Until the last of these lines a failure leaves the previous version in charge.
  SetOverwrite try
  ClearErrors
  SetOutPath "$INSTDIR\${VERSIONS}\${VERSION}"
  File /r "${PROGRAM}/*"
  SetOutPath $INSTDIR
  File "/oname=${LAUNCHER_NAME}" "${LAUNCHER}"
  WriteUninstaller "$INSTDIR\${UNINSTALLER_NAME}"
  ${If} ${Errors}
    StrCpy $0 "Os arquivos do ${PRODUCT} não puderam ser gravados em $INSTDIR."
    Call GiveUp
  ${EndIf}
  ; Puts the files on the disk itself, and shows that this Windows runs the program.
  StrCpy $0 "$INSTDIR\${VERSIONS}\${VERSION}\node.exe"
  Call FlushFile
  StrCpy $0 "$INSTDIR\${LAUNCHER_NAME}"
  Call FlushFile
  nsExec::Exec '"$INSTDIR\${VERSIONS}\${VERSION}\node.exe" "$INSTDIR\${VERSIONS}\${VERSION}\shell\settleProgram.js"'
  Pop $0
  ClearErrors
  ${If} $0 != 0
    StrCpy $0 "O Windows não executou os arquivos do ${PRODUCT} em $INSTDIR (código $0)."
    Call GiveUp
  ${EndIf}
  WriteINIStr "$INSTDIR\${CURRENT}" program version "${VERSION}"
  ${If} ${Errors}
    StrCpy $0 "$INSTDIR\${CURRENT} não pôde ser gravado."
    Call GiveUp
  ${EndIf}
  FlushINI "$INSTDIR\${CURRENT}"
  StrCpy $0 "$INSTDIR\${CURRENT}"
  Call FlushFile

  Call Register
  ${If} $Previous != "${VERSION}"
    Call RemoveOlderVersions
  ${EndIf}
  Call OpenTerminal
SectionEnd

; Windows replaces no running program. The terminal that asked for an update ends a moment after it.
Function WaitForTerminal
  ${Do}
    ${For} $1 1 60
      ClearErrors
      StrCpy $0 "$INSTDIR\${LAUNCHER_NAME}"
      Call RequireUnused
      StrCpy $0 "$INSTDIR\${VERSIONS}\$Previous\node.exe"
      Call RequireUnused
      ${IfNot} ${Errors}
        Return
      ${EndIf}
      ${If} $IsUpdate == ""
      ${AndIfNot} ${Silent}
        ${Break}
      ${EndIf}
      Sleep 500
    ${Next}
    MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION|MB_SETFOREGROUND "Feche o ${PRODUCT} para instalar a versão ${VERSION}." /SD IDCANCEL IDRETRY again
    SetErrorLevel 2
    Call OpenTerminal
    Quit
    again:
  ${Loop}
FunctionEnd

; From Windows' memory to the disk: until then a power cut leaves zeros in it.
Function FlushFile
  FileOpen $1 $0 a
  System::Call 'kernel32::FlushFileBuffers(p $1)'
  FileClose $1
FunctionEnd

; Sets the error flag when the program in $0 runs.
Function RequireUnused
  ${If} ${FileExists} $0
    FileOpen $2 $0 a
    FileClose $2
  ${EndIf}
FunctionEnd

Function RequireSpace
  ${GetRoot} $INSTDIR $0
  ${DriveSpace} "$0\" "/D=F /S=M" $1
  ${If} $1 < ${NEEDED_MEGABYTES}
    StrCpy $0 "Libere espaço no disco $0: o ${PRODUCT} precisa de ${NEEDED_MEGABYTES} MB para ser instalado."
    Call GiveUp
  ${EndIf}
FunctionEnd

; Says why in $0, above the terminal: that must come back though nobody is there to read.
Function GiveUp
  SetErrorLevel 2
  Call OpenTerminal
  MessageBox MB_OK|MB_ICONSTOP|MB_TOPMOST $0 /SD IDOK
  Quit
FunctionEnd

Function OpenTerminal
  System::Call 'kernel32::CloseHandle(p $Lock)'
  ${If} ${FileExists} "$INSTDIR\${CURRENT}"
    Exec '"$INSTDIR\${LAUNCHER_NAME}"'
  ${EndIf}
FunctionEnd

Function Register
  CreateShortcut "$SMPROGRAMS\${PRODUCT}.lnk" "$INSTDIR\${LAUNCHER_NAME}"
  CreateShortcut "$DESKTOP\${PRODUCT}.lnk" "$INSTDIR\${LAUNCHER_NAME}"
  WriteRegStr HKCU "${UNINSTALL_KEY}" DisplayName "${PRODUCT}"
  WriteRegStr HKCU "${UNINSTALL_KEY}" DisplayVersion "${VERSION}"
  WriteRegStr HKCU "${UNINSTALL_KEY}" DisplayIcon "$INSTDIR\${LAUNCHER_NAME}"
  WriteRegStr HKCU "${UNINSTALL_KEY}" Publisher "Quenvar"
  WriteRegStr HKCU "${UNINSTALL_KEY}" UninstallString '"$INSTDIR\${UNINSTALLER_NAME}"'
  WriteRegDWORD HKCU "${UNINSTALL_KEY}" NoModify 1
  WriteRegDWORD HKCU "${UNINSTALL_KEY}" NoRepair 1
  ; The terminal asks for a file in it, and Notepad saves into no folder that is missing.
  SetShellVarContext all
  CreateDirectory "$APPDATA\QuenvarPDV"
  SetShellVarContext current
FunctionEnd

; The previous version stays until the next update, for the launcher to fall back on.
Function RemoveOlderVersions
  FindFirst $0 $1 "$INSTDIR\${VERSIONS}\*"
  ${DoWhile} $1 != ""
    ${If} $1 != "."
    ${AndIf} $1 != ".."
    ${AndIf} $1 != "${VERSION}"
    ${AndIf} $1 != $Previous
      ; One that runs all the same keeps all its files.
      Delete "$INSTDIR\${VERSIONS}\$1\node.exe"
      ${IfNot} ${FileExists} "$INSTDIR\${VERSIONS}\$1\node.exe"
        RMDir /r "$INSTDIR\${VERSIONS}\$1"
      ${EndIf}
    ${EndIf}
    FindNext $0 $1
  ${Loop}
  FindClose $0
FunctionEnd

Section Uninstall
  ; The launcher runs as long as the terminal does, and Windows deletes no running program.
  Delete "$INSTDIR\${LAUNCHER_NAME}"
  ${If} ${FileExists} "$INSTDIR\${LAUNCHER_NAME}"
    MessageBox MB_OK|MB_ICONEXCLAMATION "Feche o ${PRODUCT} antes de desinstalar." /SD IDOK
    Abort
  ${EndIf}
  RMDir /r "$INSTDIR\${VERSIONS}"
  Delete "$INSTDIR\${CURRENT}"
  Delete "$INSTDIR\${UNINSTALLER_NAME}"
  RMDir $INSTDIR
  Delete "$SMPROGRAMS\${PRODUCT}.lnk"
  Delete "$DESKTOP\${PRODUCT}.lnk"
  DeleteRegKey HKCU "${UNINSTALL_KEY}"
SectionEnd
