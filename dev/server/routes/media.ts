import { randomUUID } from "node:crypto";
import { badRequest, requireById } from "../http/errors.ts";
import { createRoutes, type RouteContext } from "../http/routes.ts";

const IMAGE_TYPES = ["image/png", "image/jpeg", "image/webp"];

export const mediaRoutes = createRoutes();

mediaRoutes.get("/media/:id", (c) => {
  const file = requireById(c.var.state.media, c.req.param("id"), "El archivo no existe.");
  return c.body(Buffer.from(file.base64, "base64"), 200, { "content-type": file.contentType });
});

/** The PNG, JPEG or WebP image in a field of the request's multipart form. */
export async function readUploadedImage(c: RouteContext, field: string, maxBytes: number): Promise<File> {
  const file = (await c.req.parseBody())[field];
  if (!(file instanceof File)) throw badRequest("Falta la imagen.");
  if (!IMAGE_TYPES.includes(file.type)) throw badRequest("La imagen debe ser PNG, JPEG o WebP.");
  if (file.size > maxBytes) throw badRequest("La imagen es demasiado grande.");
  return file;
}

/** Keeps a file and answers the address that serves it, to anyone and without a token. */
export async function storeMedia(c: RouteContext, file: Blob): Promise<string> {
  const id = randomUUID();
  const base64 = Buffer.from(await file.arrayBuffer()).toString("base64");
  c.var.state.media.push({ id, contentType: file.type, base64 });
  return new URL(`/media/${id}`, c.req.url).href;
}
