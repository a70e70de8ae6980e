/*
 * Shows a pairing sheet after a sign-in when the branch has Bluetooth printers that still need
 * setup. A sign-in event starts the lookup, its result fills the `invitation` state, and that
 * state drives both the sheet and a periodic check that the same employee is still signed in.
 */
import { useEffect, useState } from "react";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useInterval } from "#src/ui/hooks/useInterval.ts";
import { listBranchBluetoothPrintersNeedingSetup } from "../../data/bluetoothReadiness.ts";
import type { BluetoothPrinter } from "../../data/printerAdmin.ts";
import { BluetoothSetupSheet } from "./BluetoothSetupSheet.tsx";
import { subscribePostLoginBluetoothSetup } from "./postLoginBluetoothSetup.ts";

const EMPLOYEE_CHECK_MS = 1000;

interface Invitation {
  /**
   * Remembers whom the invitation is for, so that it does not carry over to the next employee.
   */
  userId: string;
  printers: BluetoothPrinter[];
}

/** After a sign-in, invites the employee to pair the branch's printers. On the desktop none ever needs it. */
export function BluetoothPrinterSetupPrompt() {
  const [invitation, setInvitation] = useState<Invitation | null>(null);
  const close = () => setInvitation(null);

  useEffect(
    () =>
      subscribePostLoginBluetoothSetup(async ({ userId, branchId }) => {
        // A failed lookup counts as no printers, so no sheet opens and no error is shown.
        const printers = await findUnpairedPrinters(branchId).catch(() => []);
        if (printers.length > 0) setInvitation({ userId, printers });
      }),
    [],
  );

  function closeIfEmployeeChanged() {
    // Signing out closes the sheet too, because a missing session gives undefined, which differs
    // from the stored id.
    if (getCurrentLocalSession()?.userId !== invitation?.userId) close();
  }
  useInterval(closeIfEmployeeChanged, invitation ? EMPLOYEE_CHECK_MS : null);

  return invitation && <BluetoothSetupSheet printers={invitation.printers} onClose={close} />;
}

async function findUnpairedPrinters(branchId: string): Promise<BluetoothPrinter[]> {
  return listBranchBluetoothPrintersNeedingSetup(await getLocalDatabase(), branchId);
}
