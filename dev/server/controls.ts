import { openSession, type SessionHolder, type SessionReply } from "./access/sessions.ts";
import { requireById } from "./http/errors.ts";
import { addDevice } from "./organization/devices.ts";
import { createOrganization, type Organization, type StoredRecord } from "./organization/organization.ts";
import type { ServerState } from "./state.ts";
import { listRecords } from "./sync/records.ts";

/** What tests and the launcher may do to the server's state without going through HTTP. */
export type Controls = {
  organization(id: string): Organization;
  /** Adds a restaurant with nothing in it. */
  addOrganization(fields: { id: string; name?: string }): Organization;
  /** A back-office edit: devices pull whatever `change` does to the organization. */
  edit<Result>(organizationId: string, change: (organization: Organization) => Result): Result;
  records(organizationId: string, type?: string): StoredRecord[];
  /** A session without pairing or PIN. A device that the server doesn't know yet is added. */
  issueSession(holder: SessionHolder): SessionReply & { userRole?: string };
  /** Ends every employee's session, and with `devices` the devices' own tokens too. */
  expireSessions(options?: { devices?: boolean }): void;
  lastCodeMailedTo(email: string): string | undefined;
};

export function createControls(state: ServerState, commit: () => void): Controls {
  const organization = (id: string) => requireById(state.organizations, id, `Unknown organization ${id}`);

  function edit<Result>(organizationId: string, change: (organization: Organization) => Result): Result {
    const result = change(organization(organizationId));
    commit();
    return result;
  }

  return {
    organization,
    edit,
    addOrganization({ id, name = id }) {
      state.organizations.push(createOrganization(id, name));
      return edit(id, (added) => added);
    },
    records: (organizationId, type) => listRecords(organization(organizationId), type),
    issueSession: ({ organizationId, userId, deviceId }) =>
      edit(organizationId, (holder) => {
        const id = deviceId ?? "device_test";
        if (!holder.devices.some((device) => device.id === id)) addDevice(holder, { id });
        const session = openSession(state, { organizationId, userId, deviceId: id });
        const userRole = holder.users.find((user) => user.id === userId)?.role;
        return userRole ? { ...session, userRole } : session;
      }),
    expireSessions({ devices = false } = {}) {
      state.sessions = state.sessions.filter((session) => !devices && session.userId === null);
      commit();
    },
    lastCodeMailedTo: (email) => state.mailbox.findLast((mail) => mail.to === email)?.code,
  };
}
