import encodeQR from "qr";
import { bytesPerRasterRow } from "#src/store/rules/printLogo.ts";
import { buildGsV0Command, joinBytes, repeatBytes } from "./commands.ts";

const QUIET_ZONE_MODULES = 4;
const MAX_WIDTH_DOTS = 260;
const DOTS_PER_COLUMN = 12;
const MAX_MODULE_DOTS = 8;
/** Phones cannot read a thermal print any finer than this. */
const MIN_MODULE_DOTS = 2;

export interface QrRaster {
  widthDots: number;
  height: number;
  moduleDots: number;
  bytes: Uint8Array;
}

/** Null when the text is empty, or too long to print legibly. */
export function buildQrRaster(text: string, columns: number): QrRaster | null {
  const modules = encodeModules(text);
  if (!modules) return null;
  const availableDots = Math.min(MAX_WIDTH_DOTS, columns * DOTS_PER_COLUMN);
  const moduleDots = Math.min(MAX_MODULE_DOTS, Math.floor(availableDots / modules.length));
  if (moduleDots < MIN_MODULE_DOTS) return null;

  const side = modules.length * moduleDots;
  const bytes = joinBytes(modules.map((row) => repeatBytes(packRow(row, moduleDots), moduleDots)));
  return { widthDots: side, height: side, moduleDots, bytes };
}

/** An image rather than the printer's own QR command, which many printers lack. */
export function buildQrRasterEscPos(text: string, columns: number): Uint8Array {
  const raster = buildQrRaster(text, columns);
  return raster ? buildGsV0Command(raster.widthDots, raster.height, raster.bytes) : new Uint8Array();
}

/** Rows of modules, true where dark, with the quiet zone around them. */
function encodeModules(text: string): boolean[][] | null {
  if (text === "") return null;
  try {
    return encodeQR(text, "raw", { ecc: "medium", border: QUIET_ZONE_MODULES });
  } catch {
    return null;
  }
}

function packRow(modules: readonly boolean[], moduleDots: number): Uint8Array {
  const row = new Uint8Array(bytesPerRasterRow(modules.length * moduleDots));
  return row.map((_, index) => {
    let byte = 0;
    for (let dot = index * 8; dot < (index + 1) * 8; dot++) {
      byte = (byte << 1) | (modules[Math.floor(dot / moduleDots)] ? 1 : 0);
    }
    return byte;
  });
}
