; Installs the terminal for this user, without an administrator, and opens it. The updater runs it with /S.
; The shop's data lie elsewhere: neither installing nor uninstalling touches them.

!include common.nsh
!include MUI2.nsh

!define LAUNCHER_NAME "${PRODUCT}.exe"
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

!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE PortugueseBR

Var Previous

Section
  ReadINIStr $Previous "$INSTDIR\${CURRENT}" program version
  SetOutPath "$INSTDIR\${VERSIONS}\${VERSION}"
  File /r "${PROGRAM}/*"
  SetOutPath $INSTDIR
  Call WriteLauncher
  WriteUninstaller "$INSTDIR\${UNINSTALLER_NAME}"

  ; Until here a failure leaves the previous version in charge.
  ClearErrors
  WriteINIStr "$INSTDIR\${CURRENT}" program version "${VERSION}"
  ${If} ${Errors}
    Abort
  ${EndIf}
  FlushINI "$INSTDIR\${CURRENT}"

  Call Register
  Call RemoveOlderVersions
SectionEnd

; The launcher of the version that asked for the update ends a moment after it. One that stays serves this version too.
Function WriteLauncher
  ${If} ${FileExists} "$INSTDIR\${LAUNCHER_NAME}"
    SetOverwrite try
    ${For} $0 1 20
      ClearErrors
      File "/oname=${LAUNCHER_NAME}" "${LAUNCHER}"
      ${IfNot} ${Errors}
        ${Break}
      ${EndIf}
      Sleep 500
    ${Next}
    SetOverwrite on
  ${Else}
    File "/oname=${LAUNCHER_NAME}" "${LAUNCHER}"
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
FunctionEnd

; The previous version may still run; it goes with the next update.
Function RemoveOlderVersions
  FindFirst $0 $1 "$INSTDIR\${VERSIONS}\*"
  ${DoWhile} $1 != ""
    ${If} $1 != "."
    ${AndIf} $1 != ".."
    ${AndIf} $1 != "${VERSION}"
    ${AndIf} $1 != $Previous
      RMDir /r "$INSTDIR\${VERSIONS}\$1"
    ${EndIf}
    FindNext $0 $1
  ${Loop}
  FindClose $0
FunctionEnd

Function .onInstSuccess
  Exec '"$INSTDIR\${LAUNCHER_NAME}"'
FunctionEnd

; An update that fails must not leave the checkout closed.
Function .onInstFailed
  ${If} $Previous != ""
    Exec '"$INSTDIR\${LAUNCHER_NAME}"'
  ${EndIf}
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
