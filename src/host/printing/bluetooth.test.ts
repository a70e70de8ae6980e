/*
 * Tests Bluetooth listing and printing against fake programs that stand in for the helper and
 * PowerShell. Each fake is a piece of JavaScript that decides what the program prints and how it
 * exits. The tests then look at the results and at the recorded runs with their arguments and
 * files.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { captureConsole } from "#dev/testing/captureConsole.ts";
import { fakePrintPrograms } from "#dev/testing/fakePrintPrograms.ts";
import { listBluetoothPrinters, printBluetooth } from "./bluetooth.ts";

/**
 * Lower case with dashes, unlike the bare capitals in the rows, so a match needs both forms
 * normalised.
 */
const MAC = "0a-1b-2c-3d-4e-5f";
const portRow = (mac: string, Name: string) => ({
  Name,
  PNPDeviceID: `BTHENUM\\{1101}_LOCAL\\7&1F&0&${mac}_C0000`,
});
/**
 * The inner `stringify` makes the JSON and the outer one quotes it as program source. The leading
 * byte order mark has to be tolerated by the parser.
 */
const printing = (output: unknown) => `console.log(${JSON.stringify(`\uFEFF${JSON.stringify(output)}`)});`;
/**
 * A single object rather than an array, so the listing must accept one bare row.
 */
const LISTING = printing(portRow("0A1B2C3D4E5F", "Serie (COM7)"));

beforeEach(() => void captureConsole());

describe("listing", () => {
  it("gives each paired device's lowest outgoing port, under its friendly name", async () => {
    // COM12 and COM9 belong to one device, whose address differs only in case. COM9 wins by
    // number, although "COM12" sorts first as text. The "Tickets" row gives that device its name;
    // the second device has no such row and keeps its port's name, trimmed. The zero address, the
    // USB row and the null yield no printer.
    const rows = [
      portRow("0A1B2C3D4E5F", "Serie (COM12)"),
      portRow("111111111111", "Serie (com10)  "),
      portRow("0a1b2c3d4e5f", "Serie (COM9)"),
      portRow("000000000000", "Serie (COM3)"),
      { Name: "Tickets", PNPDeviceID: "BTHENUM\\DEV_0A1B2C3D4E5F\\7&1&BLUETOOTHDEVICE_0A1B2C3D4E5F" },
      { Name: "Cable (COM1)", PNPDeviceID: "USB\\7&222222222222_0" },
      null,
    ];
    expect(await listBluetoothPrinters(fakePrintPrograms({ helper: printing(rows) }).programs)).toEqual([
      { mac: "0A:1B:2C:3D:4E:5F", port: "COM9", name: "Tickets" },
      { mac: "11:11:11:11:11:11", port: "COM10", name: "Serie (com10)" },
    ]);
  });

  it.each([
    ["the output is no JSON", { helper: `console.log("?")` }, /^Respuesta de PowerShell no valida\.$/],
    ["neither program starts", {}, /^No se pudo leer las impresoras Bluetooth de Windows\.$/],
  ])("fails in plain words when %s", async (_case, bodies, message) => {
    await expect(listBluetoothPrinters(fakePrintPrograms(bodies).programs)).rejects.toThrow(message);
  });
});

describe("printing", () => {
  it("keeps the issue order although the first listing is the slowest, and outlives a failed job", async () => {
    // `mkdirSync` with `recursive` returns a path only when it creates something, so just the
    // first listing waits 400 ms. Printing exits with 1 for the job whose file holds "2".
    const { programs, runs, leftovers } = fakePrintPrograms({
      helper: `
        if (args[0] === "bt-print") process.exit(files[args[2]] === "2" ? 1 : 0);
        const isFirst = fs.mkdirSync(__dirname + "/listed", { recursive: true });
        setTimeout(() => { ${LISTING} }, isFirst ? 400 : 0);`,
    });
    // The three jobs start without waiting for one another, so their order depends on the code
    // under test.
    const outcomes = await Promise.allSettled(
      ["1", "2", "3"].map((job) => printBluetooth(programs, MAC, btoa(job))),
    );

    expect(outcomes.map(({ status }) => status)).toEqual(["fulfilled", "rejected", "fulfilled"]);
    // The pairs never interleave: each job lists and then prints before the next one begins, even
    // after the failure of job 2.
    expect(runs().map(({ args, files }) => [...args.slice(0, 2), ...Object.values(files)].join(" "))).toEqual(
      ["1", "2", "3"].flatMap((job) => ["bt-list", `bt-print COM7 ${job}`]),
    );
    // Polled because the temporary files may go shortly after the jobs settle.
    await expect.poll(leftovers).toEqual([]);
  });

  it("lists and prints through PowerShell when the helper is missing", async () => {
    const { programs, runs } = fakePrintPrograms({ powerShell: LISTING });
    await printBluetooth(programs, MAC, btoa("ticket"));
    // The slice skips the first six arguments and shows those of the script. Listing has none,
    // while printing names the port and the path of the ticket.
    expect(runs().map(({ args, files }) => [args.slice(6, 9), ...Object.values(files)])).toEqual([
      [[], expect.stringContaining("Win32_PnPEntity")],
      [["-Port", "COM7", "-Path"], expect.stringContaining("SerialPort"), "ticket"],
    ]);
  });

  // A listing without output means that the device is not paired. In the last case the run of
  // blanks and tab shrinks to one space and the text is cut to 160 characters: "a b" plus 157
  // times "c".
  it.each([
    [{ helper: "" }, "TOLMAR_BT_NOT_PAIRED"],
    [{ powerShell: `fail("", 5)` }, "TOLMAR_BT_PRINT_FAILED: PowerShell termino con codigo 5"],
    [
      {
        helper: `if (args[0] === "bt-print") fail("TOLMAR_ERROR: a \\t b" + "c".repeat(300), 2); ${LISTING}`,
      },
      `TOLMAR_BT_PRINT_FAILED: a b${"c".repeat(157)}`,
    ],
  ])("marks its failures for the page (%#)", async (bodies, message) => {
    const job = printBluetooth(fakePrintPrograms(bodies).programs, MAC, btoa("ticket"));
    await expect(job).rejects.toMatchObject({ message });
  });
});
