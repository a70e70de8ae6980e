export interface PinSecret {
  pinHash: string;
  pinSalt: string;
}

/** What lets one employee sign in on this device without a connection. */
export interface LocalAuthCredential extends PinSecret {
  id: string;
  organizationId: string;
  userId: string;
  email: string;
  createdAt: string;
  /** When the server last confirmed the credential; empty if it never has. */
  syncedAt: string;
  /** The PIN is temporary and must be changed at the next sign-in. */
  mustChange: boolean;
}
