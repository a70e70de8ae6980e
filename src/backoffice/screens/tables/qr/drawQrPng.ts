import encodeQR from "qr";

/** Enough for a sharp print of about ten centimetres. */
const MIN_SIZE_PX = 1000;

/** The code of a link as a PNG in Base64: black on white, without a quiet zone. */
export function drawQrPng(link: string): string {
  // The encoder insists on a border.
  const modules = encodeQR(link, "raw", { ecc: "medium", border: 1 })
    .slice(1, -1)
    .map((row) => row.slice(1, -1));
  const scale = Math.ceil(MIN_SIZE_PX / modules.length);
  const size = modules.length * scale;
  const canvas = Object.assign(document.createElement("canvas"), { width: size, height: size });
  const context = canvas.getContext("2d");
  if (!context) throw new Error("No se pudo dibujar el código QR.");

  for (const [y, row] of modules.entries()) {
    for (const [x, dark] of row.entries()) {
      context.fillStyle = dark ? "black" : "white";
      context.fillRect(x * scale, y * scale, scale, scale);
    }
  }
  return canvas.toDataURL("image/png").replace("data:image/png;base64,", "");
}
