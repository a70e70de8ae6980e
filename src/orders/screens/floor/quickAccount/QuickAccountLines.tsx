/*
 * Lists the active lines of a table's account with their choices, status and amount. Users who may
 * enter products get quantity buttons on draft lines and a serve button on lines that await
 * serving; others only read. Both controls act through the account object and use the line's id as
 * busy key, so work on one line leaves the others usable.
 */
import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Settling } from "#src/ui/layout/Settling.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { awaitsServing, quickLineStatusText } from "../../../rules/floor/quickAccount.ts";
import type { OrderLine } from "../../../rules/orderRecords.ts";
import { DraftLineButtons } from "../../order/DraftLineButtons.tsx";
import { LineChoices } from "../../order/LineChoices.tsx";
import styles from "./QuickAccountLines.module.css";
import type { QuickAccount } from "./useQuickAccount.ts";

interface QuickAccountLinesProps {
  account: QuickAccount;
  canEnter: boolean;
}

/**
 * Statuses without an entry give undefined, which passes no colour of its own to the text.
 */
const STATUS_COLORS: Partial<Record<OrderLine["status"], string>> = { draft: "warning", served: "success" };

export function QuickAccountLines({ account, canEnter }: QuickAccountLinesProps) {
  // The spinner shows only while there are no lines, so a reload with lines at hand keeps them on
  // screen.
  if (account.activeLines.length === 0) {
    return (
      <Stack grow align="center" justify="center">
        {account.loading ? <Spinner color="accent" /> : <Muted size={13.5}>Sin productos todavía.</Muted>}
      </Stack>
    );
  }
  // The layout string joins the line ids, as in "a,b": adding, removing or reordering lines
  // changes it, a new quantity does not. The amount is price times quantity, so 3 at 85 shows 255
  // with no discount taken off. Without entry rights a draft's quantity stands in the status text,
  // because the buttons that would show it are absent.
  return (
    <Settling awaited layout={account.activeLines.map(({ id }) => id).join()}>
      <ul className={styles.lines}>
        {account.activeLines.map((line) => (
          <li key={line.id} aria-label={line.name} className={styles.line}>
            <Stack gap={1} grow>
              <Text weight={700} lines={2}>
                {line.name}
              </Text>
              <LineChoices line={line} />
              <Muted size={12} weight={500} color={STATUS_COLORS[line.status]}>
                {!canEnter && line.status === "draft" && `${line.quantity}× · `}
                {quickLineStatusText(line)}
              </Muted>
            </Stack>
            {canEnter && line.status === "draft" && <DraftControls line={line} account={account} />}
            <Stack gap={2} align="end" className={styles.end}>
              <Mono weight={700}>{MXN(line.unitPrice * line.quantity)}</Mono>
              {canEnter && awaitsServing(line) && <ServeButton line={line} account={account} />}
            </Stack>
          </li>
        ))}
      </ul>
    </Settling>
  );
}

interface LineProps {
  line: OrderLine;
  account: QuickAccount;
}

function DraftControls({ line, account }: LineProps) {
  // The new quantity is passed on as the buttons report it, together with the line's id.
  return (
    <DraftLineButtons
      line={line}
      disabled={account.isBusy(line.id)}
      onChange={(quantity) => account.changeQty(line.id, quantity)}
    >
      <Mono weight={700} align="center" className={styles.quantity}>
        {line.quantity}
      </Mono>
    </DraftLineButtons>
  );
}

/** It stands below the amount, where an unsent line has no button: "one more" must not become "served". */
function ServeButton({ line, account }: LineProps) {
  // Covers this line only; the "serve" key belongs to serving the whole table.
  const busy = account.isBusy(line.id);
  return (
    <Button
      className={styles.serve}
      variant="secondary"
      size="sm"
      label={busy ? "Sirviendo…" : "Servido"}
      disabled={busy}
      onPress={() => account.serveLine(line)}
    />
  );
}
