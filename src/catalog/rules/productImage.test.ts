/*
 * Checks which images are accepted for upload, and the name, type and trimmed alternative text
 * they travel with.
 */
import { expect, it } from "vitest";
import { productImageForm } from "./productImage.ts";

/**
 * The largest size accepted, in bytes; one more is refused below.
 */
const LIMIT = 2_097_152;
const file = (name: string, type: string, size = 1) => new File([new Uint8Array(size)], name, { type });

// A declared type wins over the extension. Without one the extension decides, in either case of
// letters, and JPEG is assumed when there is no extension.
it.each([
  [file("taco.png", "image/jpeg", LIMIT), "taco.png", "image/jpeg"],
  [file("TACO.WEBP", ""), "TACO.WEBP", "image/webp"],
  [file("taco", ""), "taco", "image/jpeg"],
  [new Blob(["photo"], { type: "image/jpeg" }), "producto.jpg", "image/jpeg"],
])("upload %# travels with a name and a type", (image, name, type) => {
  const form = productImageForm(image, " Un taco ");
  expect(form.get("file")).toMatchObject({ name, type, size: image.size });
  expect(form.get("altText")).toBe("Un taco");
});

it.each([
  [file("taco.gif", "image/gif"), "Selecciona una imagen JPEG, PNG o WebP."],
  [file("taco.jpg", "image/jpeg", LIMIT + 1), "La imagen excede el limite de 2 MB."],
])("upload %# is refused", (image, message) => {
  expect(() => productImageForm(image, "")).toThrow(message);
});
