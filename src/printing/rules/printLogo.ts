import { isRecord, textOrEmpty } from "#src/lib/readers.ts";

/** A 1-bit image: `data` is the base64 of its rows, top to bottom, the leftmost dot in the highest bit. */
export interface LogoRaster {
  width: number;
  height: number;
  data: string;
}

/** The organization's logo, drawn once for each print width in dots. */
export interface PrintLogo {
  version: string;
  rasters: Partial<Record<"384" | "512" | "576", LogoRaster>>;
}

const RASTER_WIDTHS = ["384", "512", "576"] as const;

/** The printer's raster command has two bytes for each dimension. */
const MAX_DIMENSION = 65_535;

/** Absent stays absent, which means no change; whatever holds no valid raster means no logo. */
export function parsePrintLogo(value: unknown): PrintLogo | null | undefined {
  if (value === undefined) return undefined;
  if (!isRecord(value) || !isRecord(value.rasters)) return null;

  const rasters: PrintLogo["rasters"] = {};
  for (const key of RASTER_WIDTHS) {
    const raster = parseRaster(value.rasters[key]);
    if (raster) rasters[key] = raster;
  }
  return Object.keys(rasters).length > 0 ? { version: textOrEmpty(value.version), rasters } : null;
}

function parseRaster(value: unknown): LogoRaster | null {
  if (!isRecord(value)) return null;
  const { width, height, data } = value;
  if (!isPositiveWhole(width) || !isPositiveWhole(height) || typeof data !== "string") return null;

  const byteWidth = Math.ceil(width / 8);
  if (byteWidth > MAX_DIMENSION || height > MAX_DIMENSION) return null;
  return decodedLength(data) === byteWidth * height ? { width, height, data } : null;
}

function isPositiveWhole(value: unknown): value is number {
  return typeof value === "number" && Number.isInteger(value) && value > 0;
}

function decodedLength(base64: string): number | null {
  const digits = base64.replace(/[\s=]/g, "");
  return /^[\w+/-]*$/.test(digits) ? Math.floor((digits.length * 3) / 4) : null;
}
