export function isPicturePickerAvailable(): boolean {
  return typeof HTMLInputElement === "function" && "showPicker" in HTMLInputElement.prototype;
}

/**
 * Opens the system's file dialog on images; null when it is cancelled. Call it straight from a press.
 * The dialog lets any file through, so the caller checks the type.
 */
export function pickPicture(): Promise<File | null> {
  return new Promise((resolve) => {
    const input = document.createElement("input");
    input.type = "file";
    input.accept = "image/*";
    input.addEventListener("change", () => resolve(input.files?.[0] ?? null));
    input.addEventListener("cancel", () => resolve(null));
    input.showPicker();
  });
}
