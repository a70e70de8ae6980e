/*
 * Lets staff switch the cash drawer on for this device and open it by hand. Both actions go
 * through `cash`: the switch sends a request directly, while the button opens a sheet that asks
 * for a reason. Warnings explain why the drawer cannot be opened, or why it will not open by
 * itself on a cash payment.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { SwitchRow } from "#src/ui/controls/Switch.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { CASH_DRAWER_SWITCH_LABEL, canShowManualDrawerButton } from "../../../rules/cash/cashDrawerRules.ts";
import { configureCashDrawerRequest } from "../cashRequests.ts";
import type { DeviceDrawer } from "../loadCashScreen.ts";
import type { CashAdmin } from "../useCashAdmin.ts";

export function DrawerCard({ cash, drawer }: { cash: CashAdmin; drawer: DeviceDrawer }) {
  // This is the device's own branch. The request and the sheet use its id and not `cash.branchId`,
  // which follows the branch chosen on the screen. Without it the switch is disabled and the
  // button is hidden.
  const { enabled, branch, printer, opensOnCash } = drawer;
  const canOpen = canShowManualDrawerButton({
    deviceFlagEnabled: enabled,
    hasCashierPrinter: printer !== null,
  });
  // The blocks are not exclusive: when `canOpen` holds and `opensOnCash` is false, the warning
  // appears above the button, since opening by hand does not depend on that setting.
  return (
    <Section title="Cajón de dinero">
      <Card>
        <SwitchRow
          label={CASH_DRAWER_SWITCH_LABEL}
          description="Actívalo solo en el equipo de la caja, donde está la impresora con el cajón. Pide autorización de gerente."
          value={enabled}
          disabled={cash.busy || !branch}
          onChange={(value) => branch && cash.send(configureCashDrawerRequest(branch.id, value))}
        />
        {enabled && !printer && <Notice tone="warning">{missingPrinterWarning(drawer)}</Notice>}
        {canOpen && !opensOnCash && (
          <Notice tone="warning">
            Al cobrar en efectivo el cajón no se abre solo: falta activar «Abrir el cajón al cobrar en
            efectivo» en Más → Tickets (dueño o administrador).
          </Notice>
        )}
        {canOpen && branch && (
          <>
            <Button
              variant="secondary"
              icon="cash"
              label="Abrir cajón"
              disabled={cash.busy}
              onPress={() => cash.openSheet({ mode: "openDrawer", branchId: branch.id })}
            />
            <Muted>{printerCaption(drawer)}Pide motivo y autorización de gerente; queda en auditoría.</Muted>
          </>
        )}
      </Card>
    </Section>
  );
}

function missingPrinterWarning({ branch }: DeviceDrawer): string {
  const subject = branch ? `La sucursal de este equipo (${branch.name})` : "Este equipo";
  return `${subject} no tiene impresora de caja configurada, así que el cajón no se puede abrir desde aquí.`;
}

/**
 * The text ends in a space because another sentence follows it directly. A branch "Centro" with a
 * printer "Barra" gives "Impresora de caja de Centro: Barra. ", and a printer without a name gives
 * an empty string.
 */
function printerCaption({ branch, printer }: DeviceDrawer): string {
  if (!printer?.name) return "";
  return `Impresora de caja${branch?.name ? ` de ${branch.name}` : ""}: ${printer.name}. `;
}
