/*
 * Composes the text that the launcher prints once a device is up: where to open it, the pairing
 * code, the ordering page and the staff's PINs. It only returns the string; the ordering address
 * is resolved against the device's own openUrl.
 */
import { DEMO, DEMO_STAFF } from "../demo/demoRestaurant.ts";
import { DEMO_ORDERING_PATH } from "../demo/onlineOrdering.ts";
import type { Admission } from "./desk.ts";

export function banner(device: string, openUrl: string, admission: Admission): string {
  // Padding the role to 16 characters lines up the names, as the longest roles still fit.
  const staff = Object.entries(DEMO_STAFF).map(
    ([role, { name, pin }]) => `    ${pin}  ${role.padEnd(16)} ${name}`,
  );
  return [
    "",
    `  Tolmar is running as the device "${device}" of ${DEMO.name}.`,
    "",
    `  Open          ${openUrl}`,
    `  Pairing code  ${admission.pairingCode}  (asked for once, the first time)`,
    `  Order online  ${new URL(DEMO_ORDERING_PATH, openUrl)}  (as a customer)`,
    `  Server        ${admission.apiUrl}`,
    "",
    "  PINs",
    ...staff,
    "",
    "  Another device: npm start cocina    Stop: Ctrl+C    Start afresh: stop, and delete .tolmar",
    "",
  ].join("\n");
}
