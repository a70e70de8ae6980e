import { base64ToBytes } from "#src/lib/base64.ts";
import * as read from "#src/lib/readers.ts";
import { DEFAULT_PRINTER_COLUMNS, DEFAULT_PRINTER_PAPER_WIDTH_MM } from "./paperProfiles.ts";

/** The print widths in dots of 58 mm, narrow 80 mm and standard 80 mm printers. */
const RASTER_WIDTHS = [384, 512, 576] as const;

type RasterWidth = (typeof RASTER_WIDTHS)[number];

/** The raster command has two bytes for each dimension. */
const MAX_RASTER_SIDE = 65_535;

/** A 1-bit image: `data` is the base64 of its rows, top to bottom, the leftmost dot in the highest bit. */
export interface LogoRaster {
  width: number;
  height: number;
  data: string;
}

/** The organization's logo, drawn once for each print width in dots. */
export interface PrintLogo {
  version: string;
  rasters: Partial<Record<`${RasterWidth}`, LogoRaster>>;
}

export function bytesPerRasterRow(widthDots: number): number {
  return Math.ceil(widthDots / 8);
}

/** Data of any other length would make the printer swallow text, or run image bytes as commands. */
export function isValidLogoRaster(value: unknown): value is LogoRaster {
  const { width, height, data } = read.recordOrEmpty(value);
  if (!isDotCount(width) || !isDotCount(height) || typeof data !== "string") return false;
  const rowBytes = bytesPerRasterRow(width);
  if (rowBytes > MAX_RASTER_SIDE || height > MAX_RASTER_SIDE) return false;
  try {
    return base64ToBytes(data).length === rowBytes * height;
  } catch {
    return false;
  }
}

/** Null for 76 mm paper: those are impact printers, which print no logo. */
export function selectRasterWidth(paperWidthMm?: number | null, columns?: number | null): RasterWidth | null {
  const widthMm = read.numberOrNull(paperWidthMm) ?? DEFAULT_PRINTER_PAPER_WIDTH_MM;
  if (widthMm <= 58) return 384;
  if (widthMm === 76) return null;
  const isNarrow = widthMm === 80 && (read.numberOrNull(columns) ?? DEFAULT_PRINTER_COLUMNS) <= 42;
  return isNarrow ? 512 : 576;
}

/** The device never scales an image, so a logo without a raster of the printer's width is left out. */
export function pickLogoRaster(
  logo: PrintLogo | null,
  paperWidthMm?: number | null,
  columns?: number | null,
): LogoRaster | null {
  const width = selectRasterWidth(paperWidthMm, columns);
  const raster = width && logo?.rasters[width];
  return isValidLogoRaster(raster) ? raster : null;
}

/** Absent stays absent, which keeps the stored logo; null says that there is no logo. */
export function parsePrintLogo(value: unknown): PrintLogo | null | undefined {
  if (value === undefined) return undefined;
  const logo = read.recordOrEmpty(value);
  const rasters: PrintLogo["rasters"] = {};
  for (const width of RASTER_WIDTHS) {
    const raster = read.recordOrEmpty(logo.rasters)[width];
    if (!isValidLogoRaster(raster)) continue;
    rasters[width] = { width: raster.width, height: raster.height, data: raster.data };
  }
  return Object.keys(rasters).length > 0 ? { version: read.textOrEmpty(logo.version), rasters } : null;
}

export function parsePrintLogoRow(version: string | null, rastersJson: string | null): PrintLogo | null {
  return parsePrintLogo({ version, rasters: read.parseJson(rastersJson) }) ?? null;
}

function isDotCount(value: unknown): value is number {
  return typeof value === "number" && Number.isInteger(value) && value > 0;
}
