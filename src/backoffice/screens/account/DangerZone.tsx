/*
 * Folds the two irreversible deletions, local data and the whole account, behind one row that has
 * to be opened first. The policy decides which of them are listed, and with neither allowed
 * nothing is drawn. Pressing one opens its sheet, which asks for the confirmation and does the
 * deleting; this component only tracks what is open.
 */
import { useEffect, useRef, useState } from "react";
import { ListCard } from "#src/ui/display/Card.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { DeleteAccountSheet } from "./DeleteAccountSheet.tsx";
import { EraseLocalDataSheet } from "./EraseLocalDataSheet.tsx";

const WARNING = "Estas acciones eliminan datos y no se pueden deshacer.";

interface DangerZoneProps {
  restaurantName: string;
  policy: { canDeleteLocalRestaurantData: boolean; canDeleteAccount: boolean };
}

export function DangerZone({ restaurantName, policy }: DangerZoneProps) {
  const { canDeleteLocalRestaurantData, canDeleteAccount } = policy;
  const [expanded, setExpanded] = useState(false);
  // One value for both sheets, so they can't be open together.
  const [sheet, setSheet] = useState<"local" | "account" | null>(null);
  // It ends a long list, so it would unfold out of sight.
  const zone = useRef<HTMLDivElement>(null);
  // Effects run after the new rows are in the page, so the scroll measures the unfolded height.
  // "nearest" moves no further than needed, and not at all if the zone is already in view. Folding
  // doesn't scroll.
  useEffect(() => {
    if (expanded) zone.current?.scrollIntoView({ block: "nearest" });
  }, [expanded]);
  // Has to stay below the hooks: React needs the same hooks on each render, and the policy can
  // change between two of them.
  if (!canDeleteLocalRestaurantData && !canDeleteAccount) return null;

  // Closing unmounts the sheet, so a phrase typed earlier is gone when it opens again. Each sheet
  // also gets its permission as `allowed`, so one withdrawn while the sheet is open is refused on
  // submit.
  const sheetProps = { restaurantName, onClose: () => setSheet(null) };
  return (
    <div ref={zone} style={{ scrollMargin: 12 }}>
      <ListCard>
        <ListRow
          icon="trash"
          tone="danger"
          title="Zona de riesgo"
          subtitle={WARNING}
          expanded={expanded}
          chevron={false}
          right={<Icon name={expanded ? "chevUp" : "chevDown"} size={18} color="ink3" />}
          onPress={() => setExpanded(!expanded)}
        >
          {expanded && <Notice tone="warning">{WARNING}</Notice>}
        </ListRow>
        {expanded && canDeleteLocalRestaurantData && (
          <DangerRow
            title="Eliminar datos locales del restaurante"
            subtitle="Solo borra este dispositivo. La cuenta y datos en servidor no se eliminan aquí."
            onPress={() => setSheet("local")}
          />
        )}
        {expanded && canDeleteAccount && (
          <DangerRow
            title="Eliminar cuenta y todos los datos"
            subtitle="Solicitud permanente. Tu cuenta y datos del servidor se eliminan en 30 días."
            onPress={() => setSheet("account")}
          />
        )}
      </ListCard>
      {sheet === "local" && <EraseLocalDataSheet {...sheetProps} allowed={canDeleteLocalRestaurantData} />}
      {sheet === "account" && <DeleteAccountSheet {...sheetProps} allowed={canDeleteAccount} />}
    </div>
  );
}

function DangerRow(row: { title: string; subtitle: string; onPress(): void }) {
  return <ListRow {...row} icon="trash" tone="danger" />;
}
