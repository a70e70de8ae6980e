/*
 * Checks the printer bytes built for logos, QR codes and the cash drawer. Logo and drawer commands
 * are compared byte by byte. QR codes are read back from the printer commands into images and
 * scanned with jsQR, so the test depends on what a scanner sees and not on how the code was drawn.
 */
import jsQR from "jsqr";
import { describe, expect, it } from "vitest";
import { type PrintedImage, readEscPos } from "#dev/printer/escPosReader.ts";
import { base64ToBytes } from "#src/lib/base64.ts";
import {
  parsePrintLogo,
  parsePrintLogoRow,
  pickLogoRaster,
  selectRasterWidth,
} from "#src/store/rules/printLogo.ts";
import { buildCashDrawerPulseEscPos, buildGsV0Command } from "./escPos/commands.ts";
import { buildLogoBlockEscPos, buildRasterImageEscPos } from "./escPos/logoBlock.ts";
import { buildQrRaster, buildQrRasterEscPos } from "./escPos/qrRaster.ts";

/**
 * Ten dots need two bytes for each row, so two rows take exactly the four bytes given.
 */
const raster = { width: 10, height: 2, data: btoa("\x01\x02\x03\x04") };

describe("the logo", () => {
  it("prints centred, and not at all when its data is not of its size", () => {
    // In ESC/POS terms: centre the line, announce a raster two bytes wide and two rows high, send
    // the four data bytes, then feed a line.
    expect([...buildLogoBlockEscPos(raster)]).toEqual([
      27, 97, 1, 29, 118, 48, 0, 2, 0, 2, 0, 1, 2, 3, 4, 10,
    ]);
    // One byte too few, one too many, characters that aren't base64, and a width that isn't whole.
    for (const damage of [
      { data: btoa("123") },
      { data: btoa("12345") },
      { data: "¿?¿?¿?" },
      { width: 9.5 },
    ]) {
      // The same damage has two results: the logo block is left out quietly, while the raster
      // builder throws.
      expect(buildLogoBlockEscPos({ ...raster, ...damage })).toHaveLength(0);
      expect(() => buildRasterImageEscPos({ ...raster, ...damage })).toThrow("Raster de logo invalido.");
    }
    // Sizes are sent low byte first: 576 dots are 72 bytes, and 300 rows are 44 + 1 × 256.
    expect([...buildGsV0Command(576, 300, [])]).toEqual([29, 118, 48, 0, 72, 0, 44, 1]);
  });

  // On 80 mm paper the step from 512 to 576 dots lies between 42 and 43 columns. Unknown paper
  // counts as the widest.
  it.each([
    [50, 48, 384],
    [58, 32, 384],
    [76, 40, null],
    [80, 42, 512],
    [80, 43, 576],
    [100, 32, 576],
    [null, null, 576],
  ])("is, on %s mm with %s columns, %s dots wide", (widthMm, columns, dots) => {
    expect(selectRasterWidth(widthMm, columns)).toBe(dots);
  });

  it("keeps only valid rasters, and never stands one width in for another", () => {
    // The 384 raster lacks a height and data, so it is dropped. The unknown key `extra` goes too,
    // and a version that isn't text becomes empty.
    const logo =
      parsePrintLogo({ version: 3, rasters: { 384: { width: 8 }, 512: { ...raster, extra: 1 } } }) ?? null;
    expect(logo).toEqual({ version: "", rasters: { 512: raster } });
    // 48 columns call for 576 dots, which this logo lacks, so the answer is null although a 512
    // raster exists.
    expect([pickLogoRaster(logo, 80, 42), pickLogoRaster(logo, 80, 48)]).toEqual([raster, null]);
    expect([undefined, null, "x", { rasters: {} }].map(parsePrintLogo)).toEqual([
      undefined,
      null,
      null,
      null,
    ]);
    expect(parsePrintLogoRow("1", "{broken")).toBeNull();
  });

  it("is decoded from lenient base64", () => {
    // Line breaks, spaces and "=" are skipped even in the middle, and "-" and "_" are read as
    // URL-safe digits. The six digits left give four bytes. Five digits, as below, would leave one
    // over, too little for a byte.
    expect([...base64ToBytes("-_\n8=A QQ==")]).toEqual([251, 255, 0, 65]);
    expect(() => base64ToBytes("AAAAA")).toThrow("Base64 invalido: longitud imposible.");
    expect(() => base64ToBytes("AA*A")).toThrow("Base64 invalido: caracter inesperado.");
  });
});

describe("QR codes", () => {
  function scan({ bytesPerRow, height, data }: PrintedImage): string | undefined {
    const width = bytesPerRow * 8;
    // Four array entries make one pixel, so `index >> 2` is the dot. Its bit is counted from the
    // highest one, which is the leftmost, and a set bit becomes black.
    const pixels = new Uint8ClampedArray(width * height * 4).map((_, index) => {
      const dot = index >> 2;
      return ((data[dot >> 3] ?? 0) >> (7 - (dot % 8))) & 1 ? 0 : 255;
    });
    // Without inverted attempts, a code with black and white swapped fails to scan.
    return jsQR(pixels, width, height, { inversionAttempts: "dontInvert" })?.data;
  }

  it.each([10, 60, 200])("scan back to a link with %i characters of token", (length) => {
    const url = `https://example.test/f/${"aZ9-".repeat(length).slice(0, length)}`;
    // Comparing the whole list also proves that the code is printed as exactly one image.
    const images = readEscPos(buildQrRasterEscPos(url, 32)).flatMap((ticket) => ticket.images);
    expect(images.map(scan)).toEqual([url]);
  });

  it("shrink to fit the paper, and are left out when they would be illegible", () => {
    // 232 dots are 29 modules of 8 dots. The longer text below needs 129 modules, which fit the
    // paper at only 2 dots each.
    expect(buildQrRaster("hola", 48)).toMatchObject({ widthDots: 232, height: 232, moduleDots: 8 });
    expect(buildQrRaster("x".repeat(1050), 48)).toMatchObject({ widthDots: 258, moduleDots: 2 });
    // An empty text, one whose modules would become too small, and one longer than a QR code can
    // hold.
    expect(["", "x".repeat(1100), "x".repeat(5000)].map((text) => buildQrRaster(text, 48))).toEqual([
      null,
      null,
      null,
    ]);
  });
});

it("pulses the drawer on the chosen pin", () => {
  // The third byte selects the pin: 0 by default, 1 for "5".
  expect([...buildCashDrawerPulseEscPos()]).toEqual([27, 112, 0, 25, 250]);
  expect([...buildCashDrawerPulseEscPos("5")]).toEqual([27, 112, 1, 25, 250]);
});
