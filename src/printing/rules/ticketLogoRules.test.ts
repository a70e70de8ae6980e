/*
 * Runs `checkLogoAsset` on picked images to pin down type detection, naming and the size limit.
 */
import { expect, it } from "vitest";
import { checkLogoAsset, type PickedLogoImage } from "./ticketLogoRules.ts";

// 921,600 bytes is exactly 900 × 1024 and passes; one more fails. With a "?v=1.gif" query, the
// extension before the question mark decides.
it.each<[Partial<PickedLogoImage>, object]>([
  [{ mimeType: "image/jpg", fileName: " " }, { file: { type: "image/jpeg", name: "logo.jpg" } }],
  [{ uri: "a/LOGO.PNG?v=1.gif", fileName: " mío.png " }, { file: { type: "image/png", name: "mío.png" } }],
  [{ fileSize: 921_600 }, { ok: true }],
  [{ fileSize: 921_601 }, { error: "El logo pesa más de 900 KB. Elige una imagen más ligera." }],
  [{ mimeType: "image/gif" }, { error: "Selecciona una imagen PNG, JPEG o WebP." }],
  [{ uri: "logo", mimeType: "" }, { ok: false }],
])("checks the picked image %j", (image, expected) => {
  expect(checkLogoAsset({ uri: "logo.webp", content: new Blob(), ...image })).toMatchObject(expected);
});
