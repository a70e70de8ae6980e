// @vitest-environment happy-dom
import { act } from "react";
import { expect, it, onTestFinished, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { dialogQueue } from "#src/ui/overlays/dialogs.ts";
import { loadCustomerOrders, loadPendingCustomerOrders } from "../../api/customerOrdersClient.ts";
import type { PublicCustomerOrder } from "../../rules/publicOrders.ts";
import { PublicCustomerOrdersPanel } from "./PublicCustomerOrdersPanel.tsx";
import { usePendingOnlineOrders } from "./usePendingOnlineOrders.ts";
import { recountPendingOnlineOrders, usePendingOnlineOrdersCount } from "./usePendingOnlineOrdersCount.ts";

// Vitest hoists these mocks above the imports, so the panel and both hooks load with the network
// client and the staff session already replaced. Each test then has to say what the loaders it
// uses answer.
vi.mock("../../api/customerOrdersClient.ts");
vi.mock("../../api/staffApi.ts");
vi.mock("#src/store/database/readyDatabase.ts", () => ({ getLocalDatabase: async () => null }));
// Fixes the branch whatever database it is handed, which is why the null database above is enough.
// The last test checks that this id reaches the loader.
vi.mock("#src/store/workspace/deviceSettings.ts", () => ({ loadOperatingBranchId: async () => "branch_a" }));

/**
 * It holds just the fields these tests need, hence the cast. The address is set although the order
 * is a pickup, so that the first test can show it stays out of a pickup's row.
 */
const ANA = {
  id: "ana",
  status: "pending_confirmation",
  customerName: "Ana",
  totalCents: 125_000,
  fulfillmentType: "pickup",
  paymentMode: "prepaid",
  deliveryAddress: "Mesones 21",
  lines: [{ quantity: 3 }, { quantity: 1 }],
} as PublicCustomerOrder;

/**
 * Keeps the name, total and lines of ANA, so both rows begin with "Ana" and differ by handover,
 * payment and id.
 */
const BETO: PublicCustomerOrder = {
  ...ANA,
  id: "beto",
  fulfillmentType: "delivery",
  paymentMode: "pay_on_delivery",
};

it("describes each order, asks before a rejection, and holds the buttons of the busy one alone", async () => {
  const decisions = { onAccept: vi.fn(), onReject: vi.fn() };
  const { container } = await renderComponent(
    <PublicCustomerOrdersPanel orders={[ANA, BETO]} error={null} busyOrderId="ana" {...decisions} />,
  );
  // 125,000 cents read as $1,250, and "2 productos" counts the two lines, not the 3 + 1 units in
  // them. The six dots are the two buttons of the busy order, each showing "...".
  expect([...container.querySelectorAll("li")].map((row) => row.textContent)).toEqual([
    "Ana · $1,250Para llevar · 2 productos · Prepago......",
    "Ana · $1,250Delivery · 2 productos · Paga al recibirMesones 21RechazarAceptar",
  ]);

  // Clicks the buttons of both rows in turn. Those of the busy order must do nothing, so a single
  // acceptance arrives, with the whole order as its argument.
  for (const button of container.querySelectorAll("button")) await act(async () => button.click());
  expect(decisions.onAccept.mock.calls).toEqual([[BETO]]);
  expect(decisions.onReject).not.toHaveBeenCalled();
  const [question] = dialogQueue.get();
  // The second button of the dialog confirms the rejection, and only then is onReject called, with
  // the id rather than the order.
  await act(async () => question?.answer(question.buttons[1] ?? null));
  expect(decisions.onReject.mock.calls).toEqual([["beto"]]);
});

it("takes no tap for a moment once its orders have moved up", async () => {
  const panel = { error: null, busyOrderId: null, onAccept: vi.fn(), onReject: vi.fn() };
  const { container, rerender } = await renderComponent(
    <PublicCustomerOrdersPanel orders={[ANA, BETO]} {...panel} />,
  );
  // Looks from the list upwards for an inline style that blocks the pointer, so the block may sit
  // on the list or on an ancestor.
  const takesTaps = () => !container.querySelector("ul")?.closest("[style*='pointer-events: none']");
  // The list has to be taking taps first, or the check after the rerender could pass because of a
  // block left from mounting.
  await vi.waitFor(() => expect(takesTaps()).toBe(true));
  await rerender(<PublicCustomerOrdersPanel orders={[BETO]} {...panel} />);
  expect(takesTaps()).toBe(false);
});

it("praises nobody before the server has answered", async () => {
  const panel = { error: null, busyOrderId: null, onAccept: vi.fn(), onReject: vi.fn() };
  const { container, rerender } = await renderComponent(
    <PublicCustomerOrdersPanel orders={null} {...panel} />,
  );
  // Null orders mean no answer yet, while the empty array below is an answer with nothing pending.
  expect(container.textContent).not.toContain("Buen trabajo");
  await rerender(<PublicCustomerOrdersPanel orders={[]} {...panel} />);
  expect(container.textContent).toContain("Buen trabajo");
});

it("goes on listing whoever orders while its screen stays open", async () => {
  // The fake clock must be in place before rendering, so that the hook's interval is created on
  // it. The restoring is registered at once and runs even if an assertion fails.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The first load finds nobody and later ones find Ana, so the text can go from 0 to 1 only
  // through a reload.
  vi.mocked(loadPendingCustomerOrders).mockResolvedValueOnce([]).mockResolvedValue([ANA]);
  const List = () => usePendingOnlineOrders(true, [], { onFocus: false }).data?.length;

  const { container } = await renderComponent(<List />);
  expect(container.textContent).toBe("0");
  await act(() => vi.advanceTimersByTimeAsync(30_000));
  expect(container.textContent).toBe("1");
});

it("counts the branch's orders every 45 s and after an answer, keeps the count on a failure, and stops when disabled", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const load = vi.mocked(loadCustomerOrders);
  // Three answers in order: two pending on mounting, a failure on the poll that must leave 2, then
  // one pending because the other order is now rejected.
  load
    .mockResolvedValueOnce([ANA, BETO])
    .mockRejectedValueOnce(new Error("offline"))
    .mockResolvedValue([ANA, { ...BETO, status: "rejected" }]);
  const Badge = ({ enabled }: { enabled: boolean }) => usePendingOnlineOrdersCount(enabled);
  const nextPoll = () => act(() => vi.advanceTimersByTimeAsync(45_000));

  const { container, rerender } = await renderComponent(<Badge enabled />);
  expect(container.textContent).toBe("2");
  await nextPoll();
  expect(container.textContent).toBe("2");
  // The clock doesn't move here, so the drop to 1 comes from the explicit recount and not from a
  // poll.
  await act(async () => recountPendingOnlineOrders());
  expect(container.textContent).toBe("1");

  await rerender(<Badge enabled={false} />);
  await nextPoll();
  expect(container.textContent).toBe("0");
  // Mounting, one poll and one recount make three loads. A fourth would mean that the timer
  // outlived the disabling.
  expect(load.mock.calls.map(([, branchId]) => branchId)).toEqual(["branch_a", "branch_a", "branch_a"]);
});
