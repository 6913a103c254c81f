# Puts a verified package in place of the installed Tavlo once that has ended, and starts it again.
# ASCII only: Windows PowerShell reads a file without a byte-order mark in the ANSI code page.
param(
  [string]$Zip,
  [string]$InstallDir,
  [string]$Exe,
  [string]$Site = 'son site web',
  [switch]$NoRelaunch,
  [int]$Attempts = 5,
  [int]$Retries = 8
)
$ErrorActionPreference = 'SilentlyContinue'

$folder = [IO.Path]::GetDirectoryName($Zip)
$extract = Join-Path $folder 'extract'
$previous = Join-Path $folder 'previous'

function Log([string]$message) {
  $line = (Get-Date -Format o) + '  ' + $message
  Add-Content -LiteralPath (Join-Path $folder 'update.log') -Value $line -Encoding UTF8
}

function Relaunch {
  if (-not $NoRelaunch) { [Diagnostics.Process]::Start($Exe) | Out-Null }
}

function Remove-Folder([string]$path) {
  if (Test-Path -LiteralPath $path) { Remove-Item -LiteralPath $path -Recurse -Force }
}

# Gives robocopy's exit code: below 8 is success.
function Copy-Folder([string]$from, [string]$to, [int]$tries) {
  & robocopy $from $to /E "/R:$tries" /W:1 /NFL /NDL /NJH /NJS /NP | Out-Null
  return $LASTEXITCODE
}

function Wait-Until([int]$tries, [scriptblock]$condition) {
  for ($try = 0; $try -lt $tries; $try++) {
    if (& $condition) { return $true }
    Start-Sleep -Milliseconds 300
  }
  return $false
}

function Test-Program([string]$path) { Test-Path -LiteralPath (Join-Path $path 'tavlo.exe') }

function Test-Unlocked {
  try {
    [IO.File]::Open((Join-Path $InstallDir 'tavlo.exe'), 'Open', 'ReadWrite', 'None').Close()
    return $true
  } catch {
    return $false
  }
}

Log "start zip=$Zip install=$InstallDir exe=$Exe"
$process = [IO.Path]::GetFileNameWithoutExtension($Exe)
Wait-Until 60 { -not (Get-Process -Name $process) } | Out-Null

Remove-Folder $extract
try {
  Add-Type -AssemblyName System.IO.Compression.FileSystem
  [IO.Compression.ZipFile]::ExtractToDirectory($Zip, $extract)
} catch {
  Log "extract FAILED: $_"
  Relaunch
  exit
}
$source = $extract
if (-not (Test-Program $extract)) {
  $inner = Get-ChildItem -LiteralPath $extract -Directory |
    Where-Object { Test-Program $_.FullName } | Select-Object -First 1
  if ($inner) { $source = $inner.FullName }
}

Log "exe lock released=$(Wait-Until 100 { Test-Unlocked })"

# A copy that can't be made must not block every update.
Remove-Folder $previous
$code = Copy-Folder $InstallDir $previous 2
$hasBackup = $code -lt 8
if (-not $hasBackup) { Log "backup FAILED rc=$code - updating without a way back" }

$code = 16
for ($attempt = 1; $attempt -le $Attempts; $attempt++) {
  $code = Copy-Folder $source $InstallDir $Retries
  if ($code -lt 8) { break }
  Log "robocopy attempt $attempt failed rc=$code"
  Start-Sleep -Milliseconds 700
}
Log "robocopy rc=$code (ok if <8)"

if ($code -lt 8) {
  Remove-Folder $previous
  Log 'relaunching'
  Relaunch
} elseif (-not $hasBackup) {
  Log "update FAILED rc=$code and no backup - relaunching what is installed"
  Relaunch
} elseif (($code = Copy-Folder $previous $InstallDir $Retries) -lt 8) {
  Log "update FAILED - previous version rolled back rc=$code; relaunching it"
  Relaunch
} else {
  Log "update FAILED and rollback FAILED rc=$code - not relaunching"
  if (-not $NoRelaunch) {
    Add-Type -AssemblyName System.Windows.Forms
    $text = "La mise a jour de Tavlo n'a pas pu etre installee et l'ancienne version n'a pas pu " +
      "etre remise en place. Reinstalle Tavlo depuis $Site (tes donnees sont conservees)."
    [Windows.Forms.MessageBox]::Show($text, 'Tavlo') | Out-Null
  }
}
