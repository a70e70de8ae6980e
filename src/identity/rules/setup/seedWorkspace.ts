import type { UserRole } from "#src/store/rules/roles.ts";
import type { Workspace } from "#src/store/rules/workspace.ts";

/** What the server tells a newly paired device about its restaurant and the user who issued the code. */
export type PairingSummary = {
  organizationId: string;
  organizationName: string;
  branchId: string;
  branchName: string;
  role: UserRole;
  userId: string;
  userEmail: string;
  userDisplayName: string;
  locale?: unknown;
};

const MEXICO = { code: "MX", currency: "MXN", timezone: "America/Mexico_City" };
const REGIONS = [
  MEXICO,
  { code: "AR", currency: "ARS", timezone: "America/Argentina/Buenos_Aires" },
  { code: "CO", currency: "COP", timezone: "America/Bogota" },
  { code: "CL", currency: "CLP", timezone: "America/Santiago" },
  { code: "PE", currency: "PEN", timezone: "America/Lima" },
];

/** The least a device can start from; the first workspace pull replaces it. */
export function createSeedWorkspace(summary: PairingSummary, deviceId: string): Workspace {
  const { organizationId, branchId } = summary;
  const region = resolveRegion(summary.locale);
  const unblocked = { status: "active", blockedAt: null, blockedReason: "" } as const;
  return {
    organization: { id: organizationId, name: summary.organizationName, ...region },
    branches: [
      { id: branchId, organizationId, name: summary.branchName, address: "", timezone: region.timezone },
    ],
    device: {
      id: deviceId,
      organizationId,
      branchId,
      name: "Tolmar",
      type: "terminal",
      platform: "android",
      ...unblocked,
    },
    users: [
      {
        id: summary.userId,
        organizationId,
        displayName: summary.userDisplayName,
        role: summary.role,
        pinEnabled: true,
        branchIds: [branchId],
        preparationAreaIds: [],
        ...unblocked,
      },
    ],
    rooms: [],
    tables: [],
    preparationAreas: [],
    menuCategories: [],
    menuItems: [],
    cashRegisters: [],
    printers: [],
  };
}

function resolveRegion(received: unknown) {
  const locale = typeof received === "string" ? received : MEXICO.code;
  const { currency, timezone } = REGIONS.find(({ code }) => locale.includes(code)) ?? MEXICO;
  return { country: locale.split("-")[1] ?? locale, currency, timezone };
}
