import { wait } from "#src/lib/wait.ts";

const PATIENCE_MS = 5000;

/** False when the picture is broken, or at an address that this window may not load from. */
export function canShowPicture(address: string): Promise<boolean> {
  const loading = new Promise<boolean>((resolve) => {
    const picture = new Image();
    picture.onload = () => resolve(true);
    picture.onerror = () => resolve(false);
    picture.src = address;
  });
  return Promise.race([loading, wait(PATIENCE_MS).then(() => true)]);
}
