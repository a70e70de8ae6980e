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
