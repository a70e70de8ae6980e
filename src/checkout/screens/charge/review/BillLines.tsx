/*
 * Lists the lines of the bill in the order the bill gives them, with a header that counts the
 * selected ones or, with none selected, invites the user to tap lines to split the bill.
 */
import { ListCard } from "#src/ui/display/Card.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import type { LoadedCharge } from "../flow/useCharge.ts";
import { BillLineRow } from "./BillLineRow.tsx";

export function BillLines({ charge }: { charge: LoadedCharge }) {
  const count = charge.selection.lineIds.length;
  return (
    <Section
      title="Líneas de la cuenta"
      right={<Muted>{count > 0 ? `${count} seleccionadas` : "Toca para dividir"}</Muted>}
    >
      <ListCard>
        {charge.bill.lines.map((line) => (
          <BillLineRow key={line.id} charge={charge} line={line} />
        ))}
      </ListCard>
    </Section>
  );
}
