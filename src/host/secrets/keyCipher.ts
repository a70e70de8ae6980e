/** The operating system's protection of short secrets, bound to the current user. */
export interface KeyCipher {
  isAvailable(): boolean;
  encrypt(text: string): Uint8Array;
  /** Fails on data that this user on this computer did not encrypt. */
  decrypt(bytes: Uint8Array): string;
}

export const NO_PROTECTION_MESSAGE = "El cifrado del sistema (DPAPI) no esta disponible en este equipo.";
