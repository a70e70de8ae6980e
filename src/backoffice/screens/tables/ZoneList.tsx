/*
 * Shows the branch selector, the zones of the chosen branch and the two QR actions that cover the
 * whole branch. Pressing a zone sets the open zone id in the shared `setup`, which makes the
 * parent screen switch to its tables.
 */
import { EmptyCard } from "#src/identity/screens/admin/EmptyCard.tsx";
import { Button } from "#src/ui/controls/Button.tsx";
import { ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { LoadingPanel } from "#src/ui/display/StatePanel.tsx";
import { BranchSelector } from "#src/ui/fields/BranchSelector.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { describeTableCount } from "../../rules/adminTableRules.ts";
import type { QrCodes } from "./qr/useQrCodes.ts";
import type { TableSetup } from "./useTableSetup.ts";

export function ZoneList({ setup, qr }: { setup: TableSetup; qr: QrCodes }) {
  // `as const` keeps the variant as the literal "secondary" and not a plain string when the object
  // is spread into both buttons.
  const button = { variant: "secondary", disabled: setup.branches.length === 0 } as const;
  return (
    <>
      <BranchSelector
        branches={setup.branches}
        selectedBranchId={setup.branchId}
        onChange={setup.setBranchId}
      />
      <Zones {...setup} />
      <Row wrap>
        <Button
          {...button}
          icon="qr"
          label="QR de la sucursal"
          busy={qr.generating}
          onPress={qr.generateBranch}
        />
        <Button {...button} icon="download" label="Exportar" busy={qr.exporting} onPress={qr.exportBranch} />
      </Row>
    </>
  );
}

function Zones({ load, branchId, zones, setOpenZoneId }: TableSetup) {
  // After a switch of branch the loaded data may still be the previous branch's. With "b2"
  // selected and data for "b1", the panel is shown in place of the wrong zones.
  if (load.data?.branchId !== branchId) return <LoadingPanel compact title="Cargando mesas" />;
  // This has to come after the loading check, or a branch still being loaded could be reported as
  // having no zones.
  if (zones.length === 0) {
    return (
      <EmptyCard message="Esta sucursal aún no tiene zonas. Crea la primera (salón, terraza, barra) para poder agregarle mesas." />
    );
  }
  // Inactive zones can be opened like the others; they differ just in tone and pill.
  return (
    <ListCard>
      {zones.map(({ id, name, tableCount, active }) => (
        <ListRow
          key={id}
          icon="tables"
          tone={active ? "accent" : "neutral"}
          title={name}
          subtitle={describeTableCount(tableCount)}
          right={!active && <Pill>Inactiva</Pill>}
          accessibilityLabel={`${name}, ${tableCount} mesas`}
          onPress={() => setOpenZoneId(id)}
        />
      ))}
    </ListCard>
  );
}
