/*
 * Holds the PowerShell programs that print raw bytes through the spooler, list Bluetooth entities
 * and write to a serial port. PRELUDE follows the param block where there is one, because
 * PowerShell accepts param only ahead of other statements. A script that fails writes one line
 * behind TOLMAR_ERROR: to the error stream and exits with 2; runProgram makes that line the error
 * message.
 */
import type { PowerShellScript } from "./powerShell.ts";

/** What every script begins with: stop at the first error, write UTF-8, report a failure in one line. */
const PRELUDE = String.raw`
$ErrorActionPreference = 'Stop'
try { [Console]::OutputEncoding = New-Object System.Text.UTF8Encoding($false) } catch { }

function Write-Failure($Exception) {
  if ($Exception.InnerException) { $Exception = $Exception.InnerException }
  [Console]::Error.WriteLine('TOLMAR_ERROR: ' + ($Exception.Message -replace '[\r\n]+', ' '))
}`;

/**
 * C# that Add-Type compiles when the script runs. The finally blocks end the document and close
 * the printer handle even when a write fails. WritePage reads the error number before
 * EndPagePrinter, since another native call could replace it. A short write counts as a failure
 * too: 4000 of 4096 bytes gives "4000/4096 bytes" in the message.
 */
const SPOOLER_CLIENT = `
using System;
using System.Runtime.InteropServices;

public static class TolmarRawPrinter {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  private struct DocInfo {
    [MarshalAs(UnmanagedType.LPWStr)] public string DocName;
    [MarshalAs(UnmanagedType.LPWStr)] public string OutputFile;
    [MarshalAs(UnmanagedType.LPWStr)] public string DataType;
  }

  [DllImport("winspool.drv", EntryPoint = "OpenPrinterW", CharSet = CharSet.Unicode, SetLastError = true)]
  private static extern bool OpenPrinter(string name, out IntPtr printer, IntPtr defaults);

  [DllImport("winspool.drv", EntryPoint = "StartDocPrinterW", CharSet = CharSet.Unicode, SetLastError = true)]
  private static extern int StartDocPrinter(IntPtr printer, int level, ref DocInfo info);

  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool StartPagePrinter(IntPtr printer);

  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool WritePrinter(IntPtr printer, byte[] bytes, int count, out int written);

  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool EndPagePrinter(IntPtr printer);

  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool EndDocPrinter(IntPtr printer);

  [DllImport("winspool.drv", SetLastError = true)]
  private static extern bool ClosePrinter(IntPtr printer);

  public static void Send(string name, byte[] bytes) {
    IntPtr printer;
    if (!OpenPrinter(name, out printer, IntPtr.Zero)) {
      int error = Marshal.GetLastWin32Error();
      throw new Exception("No se pudo abrir la impresora '" + name + "' (error " + error + ").");
    }
    try {
      DocInfo info = new DocInfo { DocName = "Tolmar RAW", OutputFile = null, DataType = "RAW" };
      if (StartDocPrinter(printer, 1, ref info) == 0) {
        throw new Exception("StartDocPrinter fallo (error " + Marshal.GetLastWin32Error() + ").");
      }
      try {
        WritePage(printer, bytes);
      } finally {
        EndDocPrinter(printer);
      }
    } finally {
      ClosePrinter(printer);
    }
  }

  private static void WritePage(IntPtr printer, byte[] bytes) {
    if (!StartPagePrinter(printer)) {
      throw new Exception("StartPagePrinter fallo (error " + Marshal.GetLastWin32Error() + ").");
    }
    int written;
    bool accepted = WritePrinter(printer, bytes, bytes.Length, out written);
    int error = Marshal.GetLastWin32Error();
    EndPagePrinter(printer);
    if (!accepted || written != bytes.Length) {
      throw new Exception("WritePrinter fallo (error " + error + ", " + written + "/" + bytes.Length + " bytes).");
    }
  }
}`;

/**
 * The C# source sits in a single-quoted here-string, where PowerShell expands nothing. Its opening
 * mark must end a line and its closing mark must start one, so SPOOLER_CLIENT begins with a line
 * break and the closing mark has no indent.
 */
export const RAW_PRINT_SCRIPT: PowerShellScript = {
  filePrefix: "rawprint",
  // Used only when the script left nothing on the error stream.
  describeExit: (code) => `PowerShell termino con codigo ${code}.`,
  text: `param(
  [Parameter(Mandatory = $true)][string]$Printer,
  [Parameter(Mandatory = $true)][string]$Path
)
${PRELUDE}

try {
  $bytes = [System.IO.File]::ReadAllBytes($Path)
  Add-Type -TypeDefinition @'${SPOOLER_CLIENT}
'@
  [TolmarRawPrinter]::Send($Printer, $bytes)
} catch {
  Write-Failure $_.Exception
  exit 2
}
exit 0
`,
};

function bluetoothScript(text: string): PowerShellScript {
  return { filePrefix: "bt", describeExit: (code) => `PowerShell termino con codigo ${code}`, text };
}

/**
 * String.raw keeps the backslash in 'BTHENUM\*'; a plain template would drop it and widen the
 * match. Passing the rows with -InputObject, not through the pipe, keeps the array, so one row or
 * none still comes out as a JSON array.
 */
export const BLUETOOTH_LIST_SCRIPT = bluetoothScript(String.raw`${PRELUDE}

try {
  $rows = @(
    Get-CimInstance -ClassName Win32_PnPEntity -Filter "PNPDeviceID LIKE 'BTHENUM%'" |
      Where-Object { $_.PNPDeviceID -like 'BTHENUM\*' } |
      Select-Object Name, PNPDeviceID
  )
  [Console]::Out.WriteLine((ConvertTo-Json -InputObject $rows -Compress))
} catch {
  Write-Failure $_.Exception
  exit 2
}
exit 0
`);

/**
 * Reads the job before it opens the port, so an unreadable file never touches the printer. After
 * the flush it looks every 50 ms, for up to 10 s, whether the output buffer has emptied, and fails
 * if bytes remain. The exit code is kept in a variable so that the port is closed before the
 * script ends. $serial starts as null because the finally block also runs when the port object was
 * never made.
 */
export const SERIAL_PRINT_SCRIPT = bluetoothScript(`param(
  [Parameter(Mandatory = $true)][string]$Port,
  [Parameter(Mandatory = $true)][string]$Path
)
${PRELUDE}

$serial = $null
$exitCode = 0
try {
  $bytes = [System.IO.File]::ReadAllBytes($Path)
  $serial = New-Object System.IO.Ports.SerialPort(
    $Port, 9600, [System.IO.Ports.Parity]::None, 8, [System.IO.Ports.StopBits]::One)
  $serial.WriteTimeout = 10000
  $serial.Open()
  $serial.Write($bytes, 0, $bytes.Length)
  $serial.BaseStream.Flush()

  $sinceFlush = [System.Diagnostics.Stopwatch]::StartNew()
  while ($serial.BytesToWrite -gt 0 -and $sinceFlush.ElapsedMilliseconds -lt 10000) {
    Start-Sleep -Milliseconds 50
  }
  if ($serial.BytesToWrite -gt 0) { throw 'La impresora no recibió todo el trabajo' }

  # Lets the last bytes leave the port before it closes.
  Start-Sleep -Milliseconds 300
} catch {
  Write-Failure $_.Exception
  $exitCode = 2
} finally {
  if ($serial) {
    try { $serial.Close() } catch { }
    try { $serial.Dispose() } catch { }
  }
}
exit $exitCode
`);
