import { isAdminRole } from "#src/store/rules/roles.ts";

export const MAX_LOGO_BYTES = 900 * 1024;
export const LOGO_RECOMMENDED_WIDTH_PX = 600;

const LOGO_ACCEPTED_TYPES = ["image/png", "image/jpeg", "image/webp"] as const;

type LogoType = (typeof LOGO_ACCEPTED_TYPES)[number];

/** The first extension of each type is the one that a nameless file is given. */
const EXTENSIONS: Record<LogoType, readonly string[]> = {
  "image/png": ["png"],
  "image/jpeg": ["jpg", "jpeg"],
  "image/webp": ["webp"],
};

export interface TicketLogo {
  version: string;
  /** The address of a picture of the logo in black and white, as it prints. */
  previewPng: string;
  width: number;
  height: number;
}

export interface PickedLogoImage {
  uri: string;
  /** Travels with its address, since the page's policy forbids fetching a picked file. */
  content: Blob;
  mimeType?: string;
  fileName?: string;
  fileSize?: number;
}

export interface TicketLogoFile extends Pick<PickedLogoImage, "uri" | "content"> {
  name: string;
  type: LogoType;
}

type LogoAssetCheck = { ok: true; file: TicketLogoFile } | { ok: false; error: string };

export function checkLogoAsset(image: PickedLogoImage): LogoAssetCheck {
  const type = acceptedTypeOf(image);
  if (!type) return { ok: false, error: "Selecciona una imagen PNG, JPEG o WebP." };
  if ((image.fileSize ?? 0) > MAX_LOGO_BYTES) {
    return { ok: false, error: "El logo pesa más de 900 KB. Elige una imagen más ligera." };
  }
  const name = image.fileName?.trim() || `logo.${EXTENSIONS[type][0]}`;
  return { ok: true, file: { uri: image.uri, content: image.content, name, type } };
}

export function canEditTicketLogo(role?: string | null): boolean {
  return isAdminRole(role ?? "");
}

function acceptedTypeOf({ mimeType, uri }: PickedLogoImage): LogoType | undefined {
  const declared = mimeType === "image/jpg" ? "image/jpeg" : mimeType;
  if (declared) return LOGO_ACCEPTED_TYPES.find((type) => type === declared);
  const [path = ""] = uri.toLowerCase().split("?");
  return LOGO_ACCEPTED_TYPES.find((type) =>
    EXTENSIONS[type].some((extension) => path.endsWith(`.${extension}`)),
  );
}
