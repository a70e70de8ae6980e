import { useState } from "react";
import { nowIso } from "#src/lib/dates.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { useRouteParams } from "#src/ui/navigation/screenHooks.ts";
import {
  type CashAdminView,
  type CashTab,
  chooseCashBranchId,
  findRegisterToClose,
} from "../../rules/cash/cashAdminView.ts";
import type { CashAdminRegister } from "../../rules/cash/cashRecords.ts";
import { loadCashScreen } from "./loadCashScreen.ts";
import { useCashRequests } from "./useCashRequests.ts";
import { useDrafts } from "./useDrafts.ts";

export type CashSheet =
  | { mode: "cashRegister"; register?: CashAdminRegister }
  | { mode: "deleteCashRegister"; register: CashAdminRegister }
  | { mode: "openShift"; registerId: string }
  | { mode: "openDrawer"; branchId: string };

export type CashAdmin = ReturnType<typeof useCashAdmin>;

/** The state that the list, the detail tabs and the sheets of the cash screen share. */
export function useCashAdmin() {
  const [chosenBranchId, setChosenBranchId] = useState(useRouteParams().branchId ?? "");
  const [sheet, setSheet] = useState<CashSheet | null>(null);
  const load = useLoad(loadCashScreen, [chosenBranchId], { fallbackError: "No se pudo cargar caja." });
  const requests = useCashRequests(load.reload);

  const wantedBranchIds = [chosenBranchId, getCurrentLocalSession()?.branchId];
  const branchId = chooseCashBranchId(load.data?.branches ?? [], wantedBranchIds);
  const registers = load.data?.registers.filter((register) => register.branchId === branchId);
  const { select, selectTab, ...selection } = useRegisterSelection(
    registers,
    load.data?.ownShiftId ?? null,
    load.reload,
  );

  const drafts = {
    opening: useDrafts({ openingAmount: "" }),
    movement: useDrafts({ amount: "", reason: "" }),
    closing: useDrafts({ countedCash: "", note: "", rollover: true }),
  };

  /** A notice is about the last request, so moving on to something else withdraws it. */
  function withoutNotice<Value>(change: (value: Value) => void) {
    return (value: Value) => {
      requests.clearNotice();
      change(value);
    };
  }

  return {
    ...requests,
    ...selection,
    load,
    branchId,
    registers: registers ?? [],
    sheet,
    drafts,
    chooseBranch: withoutNotice(setChosenBranchId),
    selectRegister: withoutNotice(select),
    selectTab: withoutNotice(selectTab),
    openSheet: withoutNotice<CashSheet>(setSheet),
    closeSheet: () => setSheet(null),
  };
}

/** Which register's detail is showing, and on which tab. `registers` is undefined until they are loaded. */
function useRegisterSelection(
  registers: CashAdminRegister[] | undefined,
  ownShiftId: string | null,
  reload: () => Promise<void>,
) {
  const { tab, shiftId = ownShiftId } = useRouteParams();
  const [selected, setSelected] = useState<{ id: string; tab: CashTab } | null>(null);
  const [opensOnClose, setOpensOnClose] = useState(tab === "corte");
  const register = registers?.find(({ id }) => id === selected?.id);

  // Decided while rendering, so that the list never flashes before the close form.
  if (registers && opensOnClose) {
    const toClose = findRegisterToClose(registers, nowIso(), shiftId);
    setOpensOnClose(false);
    setSelected(toClose ? { id: toClose.id, tab: "corte" } : null);
  }
  if (registers && selected && !register) setSelected(null);

  /** The screen may have stood open for hours while other devices took payments. */
  function show(id: string, tab: CashTab): void {
    setSelected({ id, tab });
    void reload();
  }

  const view: CashAdminView = selected ? "detail" : "list";
  return {
    view,
    register,
    tab: selected?.tab ?? "turno",
    select: (id: string) => show(id, "turno"),
    selectTab: (tab: CashTab) => selected && show(selected.id, tab),
    showList: () => setSelected(null),
  };
}
