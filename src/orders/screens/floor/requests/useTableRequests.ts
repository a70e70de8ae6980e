import { requireStaffSession } from "#src/customers/api/staffApi.ts";
import {
  claimWaiterCall,
  loadOpenWaiterCalls,
  resolveWaiterCall,
} from "#src/customers/api/waiterCallsClient.ts";
import { acceptQrOrder, rejectQrOrder } from "#src/customers/data/incoming/qrOrderAutoAccept.ts";
import type { QrOrder } from "#src/customers/rules/tableRequests.ts";
import { successNotice } from "#src/lib/actionNotice.ts";
import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { useLoad } from "#src/ui/hooks/useLoad.ts";
import { requestTableLabel } from "../../../rules/floor/realtimeActivity.ts";
import { type ShowNotice, useRowAction } from "../../service/useRowAction.ts";
import { loadQrOrderList } from "./loadTableRequests.ts";

/** The guests on a list still wait when its reload fails. */
const WAITS_FOR_AN_ANSWER = { keepDataOnError: true, retryMs: 30_000 };
const PIN_NEEDED = "Para ver lo que piden las mesas, vuelve a ingresar tu PIN con conexión a internet.";

/** Without a session nothing would be asked, and the empty answer would take the waiting guests off the floor. */
async function askServer<Answer>(question: () => Promise<Answer>): Promise<Answer> {
  await requireStaffSession(PIN_NEEDED);
  return question();
}

/**
 * A guest's dishes come in unsent, and nobody cooks them until somebody sends them. A cashier's panel beside
 * the floor can't, but the order screen can.
 */
function whereToSend(orders: readonly QrOrder[], canEnter: boolean): string {
  const tables = [...new Set(orders.map(requestTableLabel))].join(", ");
  return canEnter
    ? `Abre ${tables} y presiona Enviar a cocina.`
    : `Envíalo desde la cuenta completa de ${tables}.`;
}

interface TableRequestsInput {
  canEnter: boolean;
  showNotice: ShowNotice;
  /** Reads the tables and the selected bill again. */
  reloadBills(): Promise<unknown>;
}

export type TableRequests = ReturnType<typeof useTableRequests>;

/** What guests have asked for through their tables' QR codes. */
export function useTableRequests({ canEnter, showNotice, reloadBills }: TableRequestsInput) {
  const currentUserId = getCurrentLocalSession()?.userId ?? null;
  async function onTakenIn(orders: readonly QrOrder[]): Promise<void> {
    if (orders.length > 0)
      showNotice({ tone: "warning", text: `Entró un pedido QR. ${whereToSend(orders, canEnter)}` });
    await reloadBills();
  }

  const calls = useLoad(() => askServer(loadOpenWaiterCalls), [], {
    ...WAITS_FOR_AN_ANSWER,
    fallbackError: "No se pudieron cargar las llamadas de mesero.",
  });
  const orders = useLoad(() => askServer(() => loadQrOrderList(onTakenIn)), [], {
    ...WAITS_FOR_AN_ANSWER,
    fallbackError: "No se pudieron cargar pedidos QR.",
  });

  const reload = () => Promise.all([calls.reload(), orders.reload()]);
  const reloadTab = () => Promise.all([reloadBills(), reload()]);
  const callAction = useRowAction(showNotice, reloadTab);
  const orderAction = useRowAction(showNotice, reloadTab);

  // What was answered leaves the lists at once: should their reload fail, they stay as they are.
  const dropCall = (callId: string) => calls.update((open) => open.filter(({ id }) => id !== callId));
  const dropOrder = (orderId: string) =>
    orders.update((list) => ({ ...list, items: list.items.filter(({ id }) => id !== orderId) }));

  const onClaim = (callId: string) =>
    callAction.run(callId, "No se pudo tomar la llamada de mesero.", async () => {
      const claimed = await claimWaiterCall(callId);
      calls.update((open) => open.map((call) => (call.id === claimed.id ? claimed : call)));
      return successNotice("Llamada de mesero tomada.");
    });

  const onAcknowledge = (callId: string) =>
    callAction.run(callId, "No se pudo cerrar la llamada de mesero.", async () => {
      await resolveWaiterCall(callId, "acknowledged");
      dropCall(callId);
      return successNotice("Llamada de mesero atendida.");
    });

  const onAccept = (order: QrOrder) =>
    orderAction.run(order.id, "No se pudo aceptar el pedido QR.", async () => {
      const db = await getLocalDatabase();
      const { orderId } = await acceptQrOrder({
        db,
        order,
        openedByUserId: currentUserId,
        // The lines are on the bill by now, whatever the server answers.
        onImported: reloadBills,
      });
      dropOrder(order.id);
      const number = orderId.slice(-6).toUpperCase();
      return successNotice(`Pedido QR aceptado en orden ${number}. ${whereToSend([order], canEnter)}`);
    });

  const onReject = (order: QrOrder) =>
    orderAction.run(order.id, "No se pudo rechazar el pedido QR.", async () => {
      await rejectQrOrder(await getLocalDatabase(), order);
      dropOrder(order.id);
      return successNotice("Pedido QR rechazado.");
    });

  return {
    reload,
    waiterCalls: {
      calls: calls.data ?? [],
      error: calls.error,
      busyCallId: callAction.busyId,
      currentUserId,
      onClaim,
      onAcknowledge,
    },
    qrOrders: {
      orders: orders.data?.items ?? [],
      error: orders.error ?? orders.data?.error ?? null,
      busyOrderId: orderAction.busyId,
      currentUserId,
      onAccept,
      onReject,
    },
  };
}
