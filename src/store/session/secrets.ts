import { getTolmarDesktop } from "../desktop/bridge.ts";

/** A platform's own store for secrets, used where there is neither a host nor a page storage. */
interface Keychain {
  getItem(key: string, options: typeof KEYCHAIN_ACCESS): Promise<string | null>;
  setItem(key: string, value: string, options: typeof KEYCHAIN_ACCESS): Promise<void>;
  deleteItem(key: string): Promise<void>;
}

declare global {
  var tolmarKeychain: Keychain | undefined;
}

interface SecretStore {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  deleteItem(key: string): Promise<void>;
}

const KEYCHAIN_ACCESS = { whenUnlockedOnly: true, thisDeviceOnly: true } as const;

export async function getSecret(key: string): Promise<string | null> {
  return currentStore().getItem(key);
}

/** In an ordinary browser nothing is stored: any script of the page could read it back. */
export async function setSecret(key: string, value: string): Promise<void> {
  await currentStore().setItem(key, value);
}

export async function deleteSecret(key: string): Promise<void> {
  await currentStore().deleteItem(key);
}

function currentStore(): SecretStore {
  return getTolmarDesktop()?.secureStore ?? pageStore() ?? keychainStore();
}

function pageStore(): SecretStore | null {
  try {
    const storage = window.localStorage;
    if (typeof storage.getItem !== "function") return null;
    return {
      getItem: async () => null,
      setItem: async () => {},
      deleteItem: async (key) => storage.removeItem(key),
    };
  } catch {
    // There is no page, or the browser denies it its storage.
    return null;
  }
}

function keychainStore(): SecretStore {
  const keychain = globalThis.tolmarKeychain;
  if (!keychain) throw new Error("El almacen seguro no esta disponible en este dispositivo.");
  return {
    getItem: (key) => keychain.getItem(key, KEYCHAIN_ACCESS),
    setItem: (key, value) => keychain.setItem(key, value, KEYCHAIN_ACCESS),
    deleteItem: (key) => keychain.deleteItem(key),
  };
}
