/*
 * Lists the selected branch's registers as rows that swipe open to edit or delete. Pressing a row
 * selects its register through `cash`, and the two actions open sheets. `useOpenSwipeRow` holds a
 * single open row id that the rows share, so opening one row closes another.
 */
import { useEffect, useRef, useState } from "react";
import { nowIso } from "#src/lib/dates.ts";
import { SwipeRow } from "#src/ui/controls/SwipeRow.tsx";
import { Card, ListCard } from "#src/ui/display/Card.tsx";
import { ListRow } from "#src/ui/display/ListRow.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Section } from "#src/ui/display/Section.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import {
  getCashRegisterSwipeBusyId,
  getCashRegisterSwipeRowId,
  hasStaleShift,
} from "../../../rules/cash/cashAdminView.ts";
import type { CashAdminRegister } from "../../../rules/cash/cashRecords.ts";
import { OpenStatePill } from "../OpenStatePill.tsx";
import type { CashAdmin } from "../useCashAdmin.ts";

export function RegisterList({ cash }: { cash: CashAdmin }) {
  // While a row is open, pressing any register in the list only closes the actions; it takes a
  // second press to select one. The ref goes on the element around the rows, so that touches
  // inside it can be told from those outside.
  const { list, openRowId, setOpenRowId } = useOpenSwipeRow();
  return (
    <Section title="Cajas">
      {cash.registers.length === 0 ? (
        <Card>
          <Muted>No hay cajas configuradas para esta sucursal.</Muted>
        </Card>
      ) : (
        <div ref={list}>
          <ListCard>
            {cash.registers.map((register) => (
              <SwipeRow
                key={register.id}
                id={getCashRegisterSwipeRowId(register.id)}
                label={register.name}
                openId={openRowId}
                onOpenChange={setOpenRowId}
                disabled={cash.busyKey === getCashRegisterSwipeBusyId("delete", register.id)}
                actions={[
                  {
                    label: "Editar",
                    tone: "warning",
                    onPress: () => cash.openSheet({ mode: "cashRegister", register }),
                  },
                  {
                    label: "Borrar",
                    tone: "danger",
                    onPress: () => cash.openSheet({ mode: "deleteCashRegister", register }),
                  },
                ]}
              >
                <RegisterRow
                  register={register}
                  onPress={() => (openRowId ? setOpenRowId(null) : cash.selectRegister(register.id))}
                />
              </SwipeRow>
            ))}
          </ListCard>
        </div>
      )}
    </Section>
  );
}

function RegisterRow({ register, onPress }: { register: CashAdminRegister; onPress(): void }) {
  // The stale test comes first, so a register that passes it shows "Día anterior" in place of the
  // usual open or closed pill.
  const state = hasStaleShift(register, nowIso()) ? (
    <Pill tone="warning">Día anterior</Pill>
  ) : (
    <OpenStatePill open={register.openShift !== null} />
  );
  return (
    <ListRow
      icon="cash"
      title={register.name}
      subtitle={register.branchName}
      right={state}
      chevron={false}
      onPress={onPress}
    />
  );
}

/** The one row whose actions are showing. Scrolling, or touching anything outside the list, closes it. */
function useOpenSwipeRow() {
  const list = useRef<HTMLDivElement>(null);
  const [openRowId, setOpenRowId] = useState<string | null>(null);

  // Listens only while a row is open, and starts afresh when the open row changes.
  useEffect(() => {
    if (!openRowId) return;
    // Scrolling the page has the document itself as its target, which the list does not contain,
    // so it closes the row. A press on a row or its actions has a target inside the list and
    // leaves the row open for the press to be handled.
    const closeFromOutside = ({ target }: Event) => {
      if (!(target instanceof Node && list.current?.contains(target))) setOpenRowId(null);
    };
    const listening = new AbortController();
    // Scroll events of inner elements do not bubble, so only the capture phase lets the document
    // see them. The shared signal lets one abort remove both listeners.
    for (const type of ["scroll", "pointerdown"]) {
      document.addEventListener(type, closeFromOutside, { capture: true, signal: listening.signal });
    }
    return () => listening.abort();
  }, [openRowId]);

  return { list, openRowId, setOpenRowId };
}
