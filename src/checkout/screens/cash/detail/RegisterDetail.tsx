/*
 * Assembles the view of the register selected in `cash`: heading, tabs, a warning about a shift
 * left open from an earlier day, and the content of the current tab. Nothing here holds state. The
 * selected tab and the opening sheet belong to `cash`, so buttons in the heading and the banner
 * move the user by calling it. Whether `register.openShift` is null decides which action the
 * heading offers and which tabs can work.
 */
import { formatDateTime, nowIso } from "#src/lib/dates.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { TabPill } from "#src/ui/controls/Chip.tsx";
import { Card } from "#src/ui/display/Card.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Notice } from "#src/ui/display/Notice.tsx";
import { EmptyPanel } from "#src/ui/display/StatePanel.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { TitledCard } from "#src/ui/display/TitledCard.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { CASH_TABS, hasStaleShift } from "../../../rules/cash/cashAdminView.ts";
import type { CashAdminRegister, SummarizedCashShift } from "../../../rules/cash/cashRecords.ts";
import { OpenStatePill } from "../OpenStatePill.tsx";
import type { CashAdmin } from "../useCashAdmin.ts";
import { CloseShiftTab } from "./CloseShiftTab.tsx";
import { DayTab } from "./DayTab.tsx";
import { HistoryTab } from "./HistoryTab.tsx";
import { MovementTab } from "./MovementTab.tsx";
import { ShiftTab } from "./ShiftTab.tsx";

interface DetailProps {
  cash: CashAdmin;
  register: CashAdminRegister;
  /** The newest shifts of all registers. */
  shifts: SummarizedCashShift[];
}

export function RegisterDetail({ cash, shifts }: Omit<DetailProps, "register">) {
  const { register } = cash;
  if (!register) {
    return (
      <EmptyPanel title="Selecciona una caja" message="Regresa al listado y elige una caja para operarla." />
    );
  }
  // The banner is left out on the "corte" tab, since its button leads there. Staleness is judged
  // at each render with the current time, so it can appear on a shift that was current when the
  // screen opened.
  return (
    <>
      <RegisterHeading cash={cash} register={register} />
      <Row role="tablist" wrap>
        {CASH_TABS.map(({ id, label }) => (
          <TabPill key={id} label={label} active={id === cash.tab} onPress={() => cash.selectTab(id)} />
        ))}
      </Row>
      {register.openShift && hasStaleShift(register, nowIso()) && cash.tab !== "corte" && (
        <StaleShiftBanner
          openedAt={register.openShift.openedAt}
          onGoToClose={() => cash.selectTab("corte")}
        />
      )}
      <CurrentTab cash={cash} register={register} shifts={shifts} />
    </>
  );
}

function RegisterHeading({ cash, register }: Omit<DetailProps, "shifts">) {
  const open = register.openShift !== null;
  // With an open shift the button leads to the close, and on that tab it would lead nowhere:
  // `action` is then false, which React renders as nothing.
  const action = open ? (
    cash.tab !== "corte" && (
      <Button size="sm" variant="ink" label="Hacer corte" onPress={() => cash.selectTab("corte")} />
    )
  ) : (
    <Button
      size="sm"
      label="Abrir caja"
      onPress={() => cash.openSheet({ mode: "openShift", registerId: register.id })}
    />
  );
  return (
    <Card>
      <Row wrap gap={12} style={{ minHeight: 44 }}>
        <IconTile name="cash" />
        <Stack gap={0} style={{ flex: "1 1 140px" }}>
          <Text size={15} weight={700}>
            {register.name}
          </Text>
          <Muted>{register.branchName}</Muted>
        </Stack>
        <OpenStatePill open={open} />
        {action}
      </Row>
    </Card>
  );
}

function StaleShiftBanner({ openedAt, onGoToClose }: { openedAt: string; onGoToClose(): void }) {
  return (
    <Notice
      tone="warning"
      title="Turno del día anterior"
      action={<Button size="sm" variant="secondary" label="Ir a Corte" onPress={onGoToClose} />}
    >
      Este turno se abrió el {formatDateTime(openedAt)} y sigue abierto. Ciérralo para empezar el día de hoy;
      mientras siga abierto, las ventas de hoy se acumulan en el corte anterior.
    </Notice>
  );
}

/**
 * The order of the checks matters. Day, history and shift tabs also work without an open shift, so
 * they are matched before the `!shift` exit; what comes after it can rely on `shift` being there.
 */
function CurrentTab({ cash, register, shifts }: DetailProps) {
  const { tab } = cash;
  const shift = register.openShift;
  if (tab === "día") return <DayTab cash={cash} />;
  if (tab === "historial") return <HistoryTab registerId={register.id} newest={shifts} />;
  if (tab === "turno") {
    return (
      <ShiftTab shift={shift} onOpen={() => cash.openSheet({ mode: "openShift", registerId: register.id })} />
    );
  }
  if (!shift) {
    return (
      <TitledCard
        title="Sin turno abierto"
        hint='Abre un turno en la pestaña "Turno" para registrar movimientos o cerrar el corte.'
      />
    );
  }
  // The key gives each shift its own form. When a rollover replaces the shift while this tab is
  // open, the count error of the closed one does not carry over.
  if (tab === "corte") return <CloseShiftTab key={shift.id} cash={cash} shift={shift} />;
  // Whatever id is not matched above ends here, and any but "in" records a withdrawal, so a new
  // tab needs its own branch earlier. The key remounts the form between the two directions:
  // without it React would keep the instance and its amount error. The typed draft survives, as it
  // lives in `cash.drafts`.
  return (
    <MovementTab
      key={tab}
      cash={cash}
      registerId={register.id}
      type={tab === "in" ? "cash_in" : "cash_out"}
    />
  );
}
