import type { Organization } from "./organization/organization.ts";

/** Who a bearer token speaks for: a device, an employee on a device, or an owner who is signing up. */
export type Session = {
  accessToken: string;
  expiresAt: string;
  organizationId: string;
  deviceId: string | null;
  userId: string | null;
};

export type PairingCode = {
  code: string;
  expiresAt: string;
  organizationId: string;
  branchId: string;
  /** The employee on whose behalf the code was issued. */
  userId: string;
  deviceName: string;
  assignedUserId: string | null;
};

export type Expiring = { value: string; expiresAt: string };

/** A sign-up under way. The password is checked and forgotten: no device ever signs in with it. */
export type Registration = {
  email: string;
  ownerName: string;
  code: Expiring | null;
  verifiedToken: Expiring | null;
};

type Mail = { to: string; code: string };

/** Everything the server knows, as plain JSON, so that one file carries it across a restart. */
export type ServerState = {
  organizations: Organization[];
  sessions: Session[];
  pairingCodes: PairingCode[];
  registrations: Registration[];
  mailbox: Mail[];
  /** When each throttled action was lately tried, in epoch milliseconds. */
  attempts: Record<string, number[]>;
  media: { id: string; contentType: string; base64: string }[];
};

export type ServerSettings = {
  /** Records in one page of a pull. */
  pageSize: number;
  /** Hand pushed payloads back as they came, with nothing added, renamed or kept from before. */
  verbatimEcho: boolean;
  /** The least that a server does: the last snapshot always wins, and nothing else changes a record. */
  plain: boolean;
  onMail: (mail: Mail) => void;
};

export function emptyState(): ServerState {
  return {
    organizations: [],
    sessions: [],
    pairingCodes: [],
    registrations: [],
    mailbox: [],
    attempts: {},
    media: [],
  };
}
