import { crc32, deflateSync } from "node:zlib";
import type { LogoRaster, PrintLogo } from "#src/store/rules/printLogo.ts";

// The stand-in decodes no pictures: whatever is uploaded, the logo is this emblem of a ring around a dot.

const HEIGHT = 128;
const PREVIEW_WIDTH = 384;
const PNG_SIGNATURE = Buffer.from("89504e470d0a1a0a", "hex");

export const EMBLEM_RASTERS: PrintLogo["rasters"] = { 384: raster(384), 512: raster(512), 576: raster(576) };

export const EMBLEM_PREVIEW = {
  previewPng: `data:image/png;base64,${png(PREVIEW_WIDTH).toString("base64")}`,
  width: PREVIEW_WIDTH,
  height: HEIGHT,
};

/** One bit for each dot, set where it is black. */
function drawRows(width: number): Buffer[] {
  return Array.from({ length: HEIGHT }, (_, y) => {
    const row = Buffer.alloc(width / 8);
    for (let x = 0; x < width; x++) {
      const distance = Math.hypot(x - width / 2, y - HEIGHT / 2);
      const isBlack = distance < 24 || (distance > 44 && distance < 60);
      if (isBlack) row[x >> 3] = row.readUInt8(x >> 3) | (0x80 >> (x % 8));
    }
    return row;
  });
}

function raster(width: number): LogoRaster {
  return { width, height: HEIGHT, data: Buffer.concat(drawRows(width)).toString("base64") };
}

function png(width: number): Buffer {
  const oneBitGrey = Buffer.of(1, 0, 0, 0, 0);
  // Each row begins with its filter type, and in a PNG a set bit is white.
  const rows = drawRows(width).map((row) => Buffer.of(0, ...row.map((byte) => ~byte)));
  return Buffer.concat([
    PNG_SIGNATURE,
    chunk("IHDR", uint32(width), uint32(HEIGHT), oneBitGrey),
    chunk("IDAT", deflateSync(Buffer.concat(rows))),
    chunk("IEND"),
  ]);
}

function chunk(type: string, ...data: Buffer[]): Buffer {
  const body = Buffer.concat([Buffer.from(type), ...data]);
  return Buffer.concat([uint32(body.length - type.length), body, uint32(crc32(body))]);
}

function uint32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}
