import { Card } from "#src/ui/display/Card.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { bulkUpdateAdminCatalogProducts } from "../../api/productsClient.ts";
import { CardAction } from "../CardAction.tsx";
import type { MenuAdmin } from "../useMenuAdmin.ts";
import styles from "./SelectionBar.module.css";

const BULK_ACTION = "bulk-availability";

export function SelectionBar({ menu }: { menu: MenuAdmin }) {
  const { admin, selection } = menu;
  const busy = admin.isBusy(BULK_ACTION);

  const setAvailability = (active: boolean) =>
    admin.runRowAction({
      id: BULK_ACTION,
      async run() {
        await bulkUpdateAdminCatalogProducts({ productIds: selection.ids, active }, admin.api);
        selection.clear();
        await menu.catalog.changed(`${selection.ids.length} productos actualizados.`);
      },
    });

  return (
    <Card accent accessibilityLabel="Selección" className={styles.bar}>
      <Row wrap justify="between">
        <Text weight={700}>{`${selection.ids.length} productos seleccionados`}</Text>
        <Row wrap gap={6}>
          <CardAction label="Activar" disabled={busy} onPress={() => setAvailability(true)} />
          <CardAction label="Pausar" disabled={busy} onPress={() => setAvailability(false)} />
          <CardAction
            label="Editar en lote"
            disabled={busy}
            onPress={() => menu.openSheet({ kind: "bulk" })}
          />
          <CardAction variant="ghost" label="Limpiar" disabled={busy} onPress={selection.clear} />
        </Row>
      </Row>
    </Card>
  );
}
