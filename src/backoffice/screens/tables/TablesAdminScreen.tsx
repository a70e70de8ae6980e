/*
 * Shows two views in one screen: the zones of a branch, or the tables of one zone once
 * `setup.openZone` is set. Both views and all the sheets work from the same `setup`, so they share
 * one load. The zone and table forms are opened through local state, whereas the QR sheets follow
 * the state kept by `useQrCodes` and have their own `close`.
 */
import { useState } from "react";
import { branchNameOf } from "#src/identity/rules/reachableBranches.ts";
import { AdminScreen } from "#src/identity/screens/admin/AdminScreen.tsx";
import type { AdminRoom, AdminTable } from "../../api/adminTableReplies.ts";
import { describeTableCount } from "../../rules/adminTableRules.ts";
import { BranchQrSheet } from "./qr/BranchQrSheet.tsx";
import { TableQrSheet } from "./qr/TableQrSheet.tsx";
import { useQrCodes } from "./qr/useQrCodes.ts";
import { TableSheet } from "./TableSheet.tsx";
import { useTableSetup } from "./useTableSetup.ts";
import { ZoneList } from "./ZoneList.tsx";
import { ZoneSheet } from "./ZoneSheet.tsx";
import { ZoneTables } from "./ZoneTables.tsx";

const TEXTS = {
  loading: "Cargando mesas",
  empty: "Vincula esta tablet para administrar zonas y mesas.",
  error: "No se pudo cargar mesas",
};

/**
 * Being one value, it allows a single form at a time. A zone form without `zone` creates one; a
 * table form must carry its zone, since a new table takes its room and branch from it.
 */
type OpenSheet = { kind: "zone"; zone?: AdminRoom } | { kind: "table"; zone: AdminRoom; table?: AdminTable };

export function TablesAdminScreen() {
  const setup = useTableSetup();
  const qr = useQrCodes(setup);
  const [sheet, setSheet] = useState<OpenSheet | null>(null);
  const close = () => setSheet(null);
  const zone = setup.openZone;
  // With no zone open the comparison is against undefined, and the result goes unused because the
  // zone list is drawn instead.
  const tables = setup.tables.filter(({ roomId }) => roomId === zone?.id);

  // Spread into `AdminScreen`, so `back` exists only inside a zone and `add` only in the zone
  // list. Inside a zone, adding is left to the button in `ZoneTables`.
  const header = zone
    ? {
        title: zone.name,
        subtitle: `${branchNameOf(setup.branches, zone.branchId) ?? "Sucursal"} · ${describeTableCount(tables.length)}`,
        back: { label: "Zonas", onPress: setup.closeZone, subView: true },
      }
    : {
        title: "Zonas",
        subtitle: "Selecciona una zona para ver y agregar sus mesas.",
        add: { label: "Nueva zona", onPress: () => setSheet({ kind: "zone" }) },
      };

  const sheets = (
    <>
      {sheet?.kind === "zone" && <ZoneSheet setup={setup} zone={sheet.zone} onClose={close} />}
      {sheet?.kind === "table" && (
        <TableSheet setup={setup} zone={sheet.zone} table={sheet.table} onClose={close} />
      )}
      {qr.tableQr && <TableQrSheet {...qr.tableQr} onClose={qr.close} />}
      {qr.branchQr && <BranchQrSheet {...qr.branchQr} onClose={qr.close} />}
    </>
  );

  return (
    <AdminScreen admin={setup.admin} load={setup.load} {...header} texts={TEXTS} sheets={sheets}>
      {() =>
        zone ? (
          <ZoneTables
            tables={tables}
            isBusy={setup.admin.isBusy}
            onEditZone={() => setSheet({ kind: "zone", zone })}
            onAdd={() => setSheet({ kind: "table", zone })}
            onEdit={(table) => setSheet({ kind: "table", zone, table })}
            onShowQr={qr.showTable}
          />
        ) : (
          <ZoneList setup={setup} qr={qr} />
        )
      }
    </AdminScreen>
  );
}
