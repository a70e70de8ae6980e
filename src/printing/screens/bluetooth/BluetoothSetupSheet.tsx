/*
 * Shows a sheet that lists a branch's Bluetooth printers and lets the employee pair them one by
 * one. The pairing state lives in usePrinterPairing; the sheet hands each row its own state, the
 * shared busy flag and a callback for its printer. A press on a row's button runs the pairing, and
 * the state that comes back turns the button into a spinner, then into a check mark or a retry
 * button with the failure under the row.
 */
import { Button } from "#src/ui/controls/Button.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import type { BluetoothPrinter } from "../../data/printerAdmin.ts";
import { PRINTER_STATION_LABELS } from "../../rules/printers/printerRules.ts";
import { type PairingState, usePrinterPairing } from "./usePrinterPairing.ts";

interface BluetoothSetupSheetProps {
  printers: readonly BluetoothPrinter[];
  onClose(): void;
}

export function BluetoothSetupSheet({ printers, onClose }: BluetoothSetupSheetProps) {
  // The hook's isDone holds when no printer is left to pair, so an empty list counts as done and
  // the footer reads "Listo" at once.
  const { stateOf, pair, isBusy, isDone } = usePrinterPairing(printers);
  const footer = (
    <Button
      full
      label={isDone ? "Listo" : "Después"}
      variant={isDone ? "primary" : "secondary"}
      onPress={onClose}
    />
  );
  // While a pairing runs the sheet is not dismissable, and its onClose handler does nothing
  // either, since isBusy short-circuits the call.
  return (
    <AdaptiveSheet
      title="Vincula las impresoras Bluetooth"
      dismissable={!isBusy}
      onClose={() => isBusy || onClose()}
      footer={footer}
    >
      <Text color="ink2">
        Para imprimir comandas desde este equipo, vincúlalo con las impresoras de la sucursal. Android puede
        pedirte el PIN de la impresora (casi siempre 8362 o 9471). Puedes hacerlo después.
      </Text>
      <ListCard>
        {printers.map((printer) => (
          <PrinterRow
            key={printer.id}
            printer={printer}
            state={stateOf(printer)}
            disabled={isBusy}
            onPair={() => pair(printer)}
          />
        ))}
      </ListCard>
    </AdaptiveSheet>
  );
}

interface PairingControlProps {
  state: PairingState;
  /**
   * True while any printer is being paired, not just this one. With Barra busy, Barra shows a
   * spinner and Caja keeps its button but can't be pressed, so the sheet starts one pairing at a
   * time.
   */
  disabled: boolean;
  onPair(): unknown;
}

/**
 * Takes the printer out and passes the remaining props on whole, so a prop added to
 * PairingControlProps reaches the control without a change here. A station without a label is
 * shown by its raw value.
 */
function PrinterRow({ printer, ...control }: PairingControlProps & { printer: BluetoothPrinter }) {
  const { state } = control;
  return (
    <ListRow
      icon="print"
      title={printer.name}
      subtitle={PRINTER_STATION_LABELS[printer.station] ?? printer.station}
      actions={<PairingControl {...control} />}
    >
      {state.status === "failed" && <Muted color="danger">{state.message}</Muted>}
    </ListRow>
  );
}

function PairingControl({ state, disabled, onPair }: PairingControlProps) {
  if (state.status === "busy") return <Spinner />;
  if (state.status === "done") {
    return (
      <Row gap={4}>
        <Icon name="check" size={16} color="success" />
        <Text size={13} weight={600} color="success">
          Vinculada
        </Text>
      </Row>
    );
  }
  // What remains is idle or failed, and both offer the same action; a failed printer can be tried
  // again as often as needed.
  return (
    <Button
      size="sm"
      label={state.status === "failed" ? "Reintentar" : "Vincular"}
      disabled={disabled}
      onPress={onPair}
    />
  );
}
