import { base64ToBytes } from "#src/lib/base64.ts";
import { isValidLogoRaster, type LogoRaster } from "#src/store/rules/printLogo.ts";
import { ALIGN_CENTRE, buildGsV0Command, joinBytes, LINE_FEED } from "./commands.ts";

export function buildRasterImageEscPos(raster: LogoRaster): Uint8Array {
  if (!isValidLogoRaster(raster)) throw new Error("Raster de logo invalido.");
  return buildGsV0Command(raster.width, raster.height, base64ToBytes(raster.data));
}

/** No bytes for a missing or damaged logo: the ticket matters more than its picture. */
export function buildLogoBlockEscPos(raster: LogoRaster | null | undefined): Uint8Array {
  if (!isValidLogoRaster(raster)) return new Uint8Array();
  return joinBytes([ALIGN_CENTRE, buildRasterImageEscPos(raster), [LINE_FEED]]);
}
