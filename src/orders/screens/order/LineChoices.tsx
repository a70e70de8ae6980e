import { describeComboComponent } from "#src/printing/rules/escPos/ticketContent.ts";
import { Muted } from "#src/ui/display/Text.tsx";
import type { OrderLine } from "../../rules/orderRecords.ts";

interface LineChoicesProps {
  line: Pick<OrderLine, "modifiers" | "comboComponents" | "notes">;
}

/** What the guest chose, and the note for the kitchen: only they tell two lines of one product apart. */
export function LineChoices({ line }: LineChoicesProps) {
  const modifiers = line.modifiers.map(({ name }) => name).join(", ");
  const components = line.comboComponents.map(describeComboComponent).join(", ");
  return (
    <>
      {modifiers && <Muted color="ink2">{modifiers}</Muted>}
      {components && <Muted color="ink2">{components}</Muted>}
      {line.notes && <Muted color="warning">{line.notes}</Muted>}
    </>
  );
}
