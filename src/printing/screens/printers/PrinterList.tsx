/*
 * Lists the printers of the selected branch, and opens one when its row is pressed. The printers
 * and the selected branch come from the status object, while branches, jobs and preparation areas
 * come from the loaded state, which is used to work out the error count and the station text of
 * each row. A help text at the end depends on whether the desktop bridge is present.
 */
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { countText } from "#src/lib/text.ts";
import { getTolmarDesktop } from "#src/store/desktop/bridge.ts";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import type { PrinterAdminState } from "../../data/printerAdmin.ts";
import {
  getPrinterScopedJobs,
  isLeftUnprinted,
  printerStationText,
} from "../../rules/printers/printerAdminView.ts";
import type { PrinterStatus } from "./usePrinterStatus.ts";

/**
 * Used when the desktop bridge exists. There Windows does the Bluetooth pairing, so the text sends
 * the user to Windows first.
 */
const DESKTOP_HELP =
  "Dueño, admin y gerente/supervisor pueden registrar impresoras desde este equipo. Las impresoras de Windows solo imprimen desde la PC donde están instaladas. Bluetooth: empareja la impresora en Windows primero.";
/**
 * Used without the desktop bridge, and so also in a plain browser, whatever the device is.
 */
const TABLET_HELP =
  "Dueño, admin y gerente/supervisor pueden registrar impresoras desde la tablet. Bluetooth guarda el identificador; la impresión física depende del dispositivo emparejado.";

export function PrinterList({ status, state }: { status: PrinterStatus; state: PrinterAdminState }) {
  // A restaurant with a single branch gets no selector, as there is nothing to choose. The
  // selector changes status.branchId through selectBranch, and the rows below follow
  // status.printers. LAN printers get the success tone on their station pill and the other
  // connections a neutral one.
  return (
    <>
      {state.branches.length > 1 && (
        <BranchSelector
          branches={state.branches}
          selectedBranchId={status.branchId}
          onChange={status.selectBranch}
        />
      )}
      <Section title="Impresoras de la sucursal">
        {status.printers.length === 0 ? (
          <EmptyCard message="No hay impresoras configuradas en esta sucursal." />
        ) : (
          <ListCard>
            {status.printers.map((printer) => (
              <ListRow
                key={printer.id}
                icon="print"
                title={printer.name}
                subtitle={<Mono>{printer.address}</Mono>}
                right={
                  <>
                    <FailedJobs jobs={getPrinterScopedJobs(state.jobs, printer.id)} />
                    <Pill tone={printer.connection === "lan" ? "success" : "neutral"}>
                      <Text lines={1}>{printerStationText(printer, state.preparationAreas)}</Text>
                    </Pill>
                  </>
                }
                onPress={() => status.openPrinter(printer.id)}
              />
            ))}
          </ListCard>
        )}
      </Section>
      <Muted>{getTolmarDesktop() ? DESKTOP_HELP : TABLET_HELP}</Muted>
    </>
  );
}

/**
 * Takes jobs that are already narrowed to one printer, so its count belongs to that row alone.
 */
function FailedJobs({ jobs }: { jobs: PrinterAdminState["jobs"] }) {
  const failed = jobs.filter(isLeftUnprinted).length;
  // With no failed job this yields false, which React renders as nothing. Both word forms are
  // passed on, for one error and for several.
  return failed > 0 && <Pill tone="danger">{countText(failed, "error", "errores")}</Pill>;
}
