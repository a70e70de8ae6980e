import type { SaveFileRequest } from "#src/bridge/records.ts";
import { base64ToBytes, textToBase64 } from "#src/lib/base64.ts";
import { getTolmarDesktop, saveDesktopFile } from "./bridge.ts";

export type FileHandover = "saved" | "cancelled" | "shared";

export const CANNOT_SHARE_FILES_MESSAGE = "El dispositivo no permite compartir archivos desde Tolmar.";

/** The system's share sheet, as a browser offers it. */
export type ShareSheet = Partial<Pick<Navigator, "canShare" | "share">>;

interface OfferedFile {
  name: string;
  mimeType: SaveFileRequest["mimeType"];
  /** `bom` marks a saved text as UTF-8 for spreadsheets. */
  content: { text: string; bom?: boolean } | { base64: string };
  shareTitle: string;
  /** The failure where there is neither a host nor a share sheet. */
  unavailableMessage?: string;
  sharing?: ShareSheet;
}

/** Hands a file to the user: through the host's Save-as, or without a host through the share sheet. */
export async function saveOrShareFile(file: OfferedFile): Promise<FileHandover> {
  const desktop = getTolmarDesktop();
  if (!desktop) return shareFile(file);
  const { name, mimeType, content } = file;
  const base64 = "base64" in content ? content.base64 : textToBase64(content.text, content);
  return saveDesktopFile(desktop, { suggestedName: name, mimeType, base64 });
}

async function shareFile({ content, sharing = navigator, ...file }: OfferedFile): Promise<FileHandover> {
  const data = "text" in content ? content.text : base64ToBytes(content.base64);
  const offer = { title: file.shareTitle, files: [new File([data], file.name, { type: file.mimeType })] };
  if (!sharing.canShare?.(offer)) throw new Error(file.unavailableMessage ?? CANNOT_SHARE_FILES_MESSAGE);
  return openShareSheet(offer, sharing);
}

export async function openShareSheet(
  offer: ShareData,
  sharing: ShareSheet = navigator,
): Promise<FileHandover> {
  if (!sharing.share) throw new Error("Este equipo no puede compartir archivos.");
  try {
    await sharing.share(offer);
    return "shared";
  } catch (error) {
    if (error instanceof DOMException && error.name === "AbortError") return "cancelled";
    throw error;
  }
}
