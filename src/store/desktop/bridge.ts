import type { SaveFileRequest, TolmarDesktop } from "#src/bridge/records.ts";

/** The host's bridge, or null when the page runs in an ordinary browser. Never cached. */
export function getTolmarDesktop(): TolmarDesktop | null {
  return typeof window === "undefined" ? null : (window.tolmarDesktop ?? null);
}

/** Offers a file through the host's Save-as. Only the user's own cancel is not an error. */
export async function saveDesktopFile(
  desktop: TolmarDesktop,
  request: SaveFileRequest,
): Promise<"saved" | "cancelled"> {
  const { saved } = await desktop.files.save(request);
  return saved ? "saved" : "cancelled";
}
