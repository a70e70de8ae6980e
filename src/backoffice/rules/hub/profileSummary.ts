/*
 * Merges the profile read from the server with the local session into a name, a detail line and
 * labelled rows. Where a local session exists, its name and role win over the server's.
 */
import { formatDayMonthYear } from "#src/lib/dates.ts";
import { fullRoleLabel } from "#src/store/rules/roles.ts";
import type { LocalSession } from "#src/store/rules/sessions.ts";

interface ServerProfile {
  account: { displayName: string; email: string; emailVerifiedAt: string | null; createdAt: string };
  user: { id: string; role: string };
  organization: { name: string };
  device: { name: string };
}

/** The server's session may be another employee's, whose e-mail address is then not shown. */
export function describeProfile(
  { account, user, organization, device }: ServerProfile,
  session: LocalSession | null,
) {
  // Serves both the "Rol" row and the detail line when the e-mail is withheld.
  const role = fullRoleLabel(session?.role ?? user.role);
  // With server user "u1" and a local session of "u2", the detail is the role of "u2"; with no
  // session, or one of "u1", it is the account's e-mail.
  return {
    name: session?.displayName ?? account.displayName,
    detail: !session || session.userId === user.id ? account.email : role,
    rows: [
      { label: "Rol", value: role },
      { label: "Restaurante", value: organization.name },
      { label: "Dispositivo", value: device.name },
      {
        label: "Estado de cuenta",
        value: account.emailVerifiedAt ? "Correo verificado" : "Correo pendiente",
      },
      { label: "Alta", value: formatDayMonthYear(account.createdAt, account.createdAt) },
    ],
  };
}
