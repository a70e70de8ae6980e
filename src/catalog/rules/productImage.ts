const MAX_IMAGE_BYTES = 2 * 1024 * 1024;

const EXTENSIONS: Partial<Record<string, string>> = {
  "image/jpeg": "jpg",
  "image/png": "png",
  "image/webp": "webp",
};

/** The multipart body that uploads a picked file or a photo. Throws the message to show when it is refused. */
export function productImageForm(image: Blob, altText: string): FormData {
  const fileName = image instanceof File ? image.name : "";
  const type = image.type || typeFromName(fileName);
  const extension = EXTENSIONS[type];
  if (!extension) throw new Error("Selecciona una imagen JPEG, PNG o WebP.");
  if (image.size > MAX_IMAGE_BYTES) throw new Error("La imagen excede el limite de 2 MB.");

  const form = new FormData();
  form.append("file", new File([image], fileName || `producto.${extension}`, { type }));
  form.append("altText", altText.trim());
  return form;
}

function typeFromName(fileName: string): string {
  const extension = /\.(png|webp)$/.exec(fileName.toLowerCase())?.[1];
  return `image/${extension ?? "jpeg"}`;
}

/** The body that points a product at a hosted image. Throws the message to show without an address. */
export function hostedImageToInput({ imageUrl, altText }: { imageUrl: string; altText: string }) {
  if (!imageUrl.trim()) throw new Error("Captura una URL de imagen o selecciona una foto.");
  return { imageUrl: imageUrl.trim(), altText: altText.trim() };
}
