/*
 * Shows how many products are selected and offers bulk actions on them. Availability is changed
 * right here through the admin's row-action runner, while the wider edit opens the bulk sheet.
 * With nothing selected, the bar stays in place with its buttons disabled.
 */
import { cx } from "#src/ui/classNames.ts";
import { Card } from "#src/ui/display/Card.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { bulkUpdateAdminCatalogProducts } from "../../api/productsClient.ts";
import { CardAction } from "../CardAction.tsx";
import type { MenuAdmin } from "../useMenuAdmin.ts";
import styles from "./SelectionBar.module.css";

/**
 * Passed both to runRowAction and to isBusy; the two must match, or the buttons would not be
 * disabled while the update runs.
 */
const BULK_ACTION = "bulk-availability";

/** Always there, or the first tick would move the rows from under the next one. */
export function SelectionBar({ menu }: { menu: MenuAdmin }) {
  const { admin, selection } = menu;
  const none = selection.ids.length === 0;
  const disabled = none || admin.isBusy(BULK_ACTION);

  const setAvailability = (active: boolean) =>
    admin.runRowAction({
      id: BULK_ACTION,
      async run() {
        // If this rejects, the lines below do not run and the selection stays for another try.
        await bulkUpdateAdminCatalogProducts({ productIds: selection.ids, active }, admin.api);
        selection.clear();
        // The count is still right after clear(), which sets new state and leaves the array of
        // this render as it was: with three products ticked, the message says 3.
        await menu.catalog.changed(`${selection.ids.length} productos actualizados.`);
      },
    });

  return (
    <Card accent={!none} accessibilityLabel="Selección" className={cx(styles.bar, !none && styles.inUse)}>
      <Row>
        <Text weight={700} grow>{`${selection.ids.length} productos seleccionados`}</Text>
        <Row gap={6}>
          <CardAction label="Activar" disabled={disabled} onPress={() => setAvailability(true)} />
          <CardAction label="Pausar" disabled={disabled} onPress={() => setAvailability(false)} />
          <CardAction
            label="Editar en lote"
            disabled={disabled}
            onPress={() => menu.openSheet({ kind: "bulk" })}
          />
          <CardAction variant="ghost" label="Limpiar" disabled={disabled} onPress={selection.clear} />
        </Row>
      </Row>
    </Card>
  );
}
