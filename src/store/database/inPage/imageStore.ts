/** Keeps the bytes of one database file between page loads. */
export interface ImageStore {
  /**
   * Undefined when nothing has been saved under this name yet.
   */
  load(): Promise<Uint8Array | undefined>;
  /** Resolves once the image is on disk. */
  save(image: Uint8Array): Promise<void>;
}

const FILES = "files";

export async function openImageStore(name: string): Promise<ImageStore> {
  const opening = indexedDB.open(name);
  // Runs when the database is first created, the only moment at which IndexedDB lets a store be
  // added.
  opening.onupgradeneeded = () => opening.result.createObjectStore(FILES);
  const storage = await resultOf(opening);

  return {
    load: () => resultOf(storage.transaction(FILES).objectStore(FILES).get(name)),
    save: (image) =>
      new Promise((resolve, reject) => {
        const transaction = storage.transaction(FILES, "readwrite", { durability: "strict" });
        // Waits for the transaction and not for the `put`, whose success comes before the commit
        // and can still be undone by an abort, for instance when the disk quota runs out.
        transaction.oncomplete = () => resolve();
        transaction.onabort = () => reject(transaction.error);
        transaction.objectStore(FILES).put(image, name);
      }),
  };
}

function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
