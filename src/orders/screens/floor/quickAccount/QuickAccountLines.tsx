import { MXN } from "#src/lib/money.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Spinner } from "#src/ui/display/Spinner.tsx";
import { Mono, Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { awaitsServing, quickLineStatusText } from "../../../rules/floor/quickAccount.ts";
import type { OrderLine } from "../../../rules/orderRecords.ts";
import { DraftLineButtons } from "../../order/DraftLineButtons.tsx";
import styles from "./QuickAccountLines.module.css";
import type { QuickAccount } from "./useQuickAccount.ts";

interface QuickAccountLinesProps {
  account: QuickAccount;
  canEnter: boolean;
}

const STATUS_COLORS: Partial<Record<OrderLine["status"], string>> = { draft: "warning", served: "success" };

export function QuickAccountLines({ account, canEnter }: QuickAccountLinesProps) {
  if (account.activeLines.length === 0) {
    return (
      <Stack grow align="center" justify="center">
        {account.loading ? <Spinner color="accent" /> : <Muted size={13.5}>Sin productos todavía.</Muted>}
      </Stack>
    );
  }
  return (
    <ul className={styles.lines}>
      {account.activeLines.map((line) => (
        <li key={line.id} aria-label={line.name} className={styles.line}>
          <Stack gap={1} grow>
            <Text weight={700} lines={2}>
              {line.name}
            </Text>
            <Muted size={12} weight={500} color={STATUS_COLORS[line.status]}>
              {quickLineStatusText(line)}
            </Muted>
          </Stack>
          <Row gap={10} className={styles.end}>
            {canEnter && <LineControls line={line} account={account} />}
            <Mono weight={700} align="right" className={styles.amount}>
              {MXN(line.unitPrice * line.quantity)}
            </Mono>
          </Row>
        </li>
      ))}
    </ul>
  );
}

function LineControls({ line, account }: { line: OrderLine; account: QuickAccount }) {
  const busy = account.isBusy(line.id);
  if (line.status === "draft") {
    return (
      <DraftLineButtons
        line={line}
        disabled={busy}
        onChange={(quantity) => account.changeQty(line.id, quantity)}
      >
        <Mono weight={700} align="center" className={styles.quantity}>
          {line.quantity}
        </Mono>
      </DraftLineButtons>
    );
  }
  if (!awaitsServing(line)) return null;
  return (
    <Button
      variant="secondary"
      size="sm"
      label={busy ? "Sirviendo…" : "Servido"}
      disabled={busy}
      onPress={() => account.serveLine(line.id)}
    />
  );
}
