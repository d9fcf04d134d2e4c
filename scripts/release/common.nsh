; What the launcher and the installer share.

Target amd64-unicode
RequestExecutionLevel user
ManifestSupportedOS all
ManifestDPIAware true
OutFile "${OUTPUT}"

!define PRODUCT "Quenvar PDV"
; Each version has a folder of its own below this one: the old node.exe still runs while the new one is written.
!define VERSIONS "versions"
; Names the version that the launcher starts.
!define CURRENT "current.ini"
!define LAUNCHER_NAME "${PRODUCT}.exe"
; Exists while an installer works: it opens the terminal itself when it is done.
!define INSTALLING "quenvar-pdv-installer"

Name "${PRODUCT}"
VIProductVersion "${VERSION}.0"
VIAddVersionKey /LANG=0 "ProductName" "${PRODUCT}"
VIAddVersionKey /LANG=0 "FileDescription" "${PRODUCT}"
VIAddVersionKey /LANG=0 "FileVersion" "${VERSION}"
VIAddVersionKey /LANG=0 "LegalCopyright" "Quenvar"

!include FileFunc.nsh
!include LogicLib.nsh
