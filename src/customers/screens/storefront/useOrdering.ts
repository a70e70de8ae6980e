/*
 * Holds the state of a storefront visit and carries out its two requests, registering the customer
 * and sending the order. It starts from what the opened visit brought, and an effect writes the
 * customer, session, cart and earlier order ids back to the portal state when they change, so that
 * a reload can go on from there. Sending needs an access and a checkout that can be submitted; the
 * order then enters the history, is taken out of the cart and turns the view to the orders tab.
 * Failures of both requests, and of loading the history, end in one shared message.
 */
import { useEffect, useState } from "react";
import { type ActionNotice, failureNotice, successNotice } from "#src/lib/actionNotice.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useStableCallback } from "#src/ui/hooks/useStableCallback.ts";
import { isAccessRefused, registerPublicOrderingCustomer } from "../../api/publicOrderingClient.ts";
import { savePublicOrderingCustomerPortalState } from "../../data/publicOrderingPortalState.ts";
import {
  contactOf,
  type OrderArrival,
  type PublicOrderingCheckoutDraft,
  setPublicOrderingLineQuantity,
  takeOrderOutOfCart,
} from "../../rules/storefront/checkoutDraft.ts";
import {
  buildPublicOrderingCustomerOrderInput,
  calculatePublicOrderingCheckout,
} from "../../rules/storefront/publicOrderingCheckout.ts";
import {
  type RegistrationForm,
  registrationFormOf,
  toRegistration,
} from "../../rules/storefront/registrationForm.ts";
import type { PublicOrderingCustomerOrder } from "../../rules/storefront/storefront.ts";
import type { Visit } from "./openVisit.ts";
import { sendOrderOnce } from "./sendOrder.ts";
import { useOrderHistory } from "./useOrderHistory.ts";

export type Ordering = ReturnType<typeof useOrdering>;

/** One visit to the storefront, from the first item to the sent order. */
export function useOrdering(visit: Visit) {
  const { token, storefront } = visit;
  const [tab, setTab] = useState<"menu" | "orders">(visit.arrival ? "orders" : "menu");
  const [customer, setCustomer] = useState(visit.customer);
  const [access, setAccess] = useState(visit.access);
  const [form, setForm] = useState(() => registrationFormOf(visit.customer));
  const [draft, setDraft] = useState(visit.draft);
  const [earlierOrderIds, setEarlierOrderIds] = useState(visit.earlierOrderIds);
  const [arrival, setArrival] = useState<OrderArrival | null>(visit.arrival);
  const [message, setMessage] = useState<ActionNotice | null>(null);
  const history = useOrderHistory(token, access, showFailure);
  const registering = useAction();
  const sending = useAction();
  const checkout = calculatePublicOrderingCheckout(storefront, draft);
  // Stays null when the order wasn't the whole cart, so the effect below goes on saving the draft
  // instead of clearing the saved one.
  const sentOrder = arrival?.isWholeCart ? arrival.order : null;

  useEffect(() => {
    savePublicOrderingCustomerPortalState(token, {
      customer,
      session: access,
      draft: sentOrder ? null : draft,
      earlierOrderIds,
    });
  }, [token, customer, access, draft, earlierOrderIds, sentOrder]);

  /** A refused access is dropped, which brings back the registration form; the cart stays. */
  function showFailure(failure: unknown, fallback: string): void {
    // A null access also makes the history reload, which empties it, and is saved as the session,
    // so the refused one isn't restored with the page.
    if (isAccessRefused(failure)) setAccess(null);
    setMessage(failureNotice(failure, fallback));
  }

  function changeDraft(change: (draft: PublicOrderingCheckoutDraft) => PublicOrderingCheckoutDraft): void {
    setMessage(null);
    // The updater form lets two changes made before the next render add up, instead of the second
    // undoing the first.
    setDraft(change);
  }

  function editForm(changes: Partial<RegistrationForm>): void {
    setMessage(null);
    setForm((typed) => ({ ...typed, ...changes }));
  }

  async function register(): Promise<void> {
    setMessage(null);
    const registered = await registerPublicOrderingCustomer(token, toRegistration(form, storefront.channel));
    setCustomer(registered.customer);
    setAccess(registered.session);
    // The contact details are spread last, so they replace what the cart held under the same keys
    // and leave its other fields alone.
    setDraft((cart) => ({ ...cart, ...contactOf(registered.customer) }));
    setMessage(successNotice("Registro listo. Ya puedes enviar tu pedido."));
  }

  async function send(): Promise<void> {
    // Both checks throw before any request is made; the wrapper around the returned send turns the
    // error into the message that the customer reads.
    if (!access) throw new Error("Registrate para enviar tu pedido.");
    if (!checkout.canSubmit) throw new Error(checkout.issues[0] ?? "Revisa tu pedido.");
    setMessage(null);
    const input = buildPublicOrderingCustomerOrderInput(storefront, draft);
    // Ids that aren't null mean that an attempt went unanswered, so its order is looked for before
    // anything is posted. The setter receives the new ids ahead of the post, and null once the
    // order is known to have arrived.
    const order = await sendOrderOnce({
      token,
      access,
      input,
      earlierOrderIds,
      remember: setEarlierOrderIds,
    });
    history.putFirst(order);
    showArrival(order);
  }

  /** Always with the order itself: its dishes leaving the cart would else look lost, and be ordered again. */
  const showArrival = useStableCallback((order: PublicOrderingCustomerOrder) => {
    const next = takeOrderOutOfCart(order, draft);
    setDraft(next.draft);
    setArrival(next.arrival);
    setTab("orders");
  });

  // The function that this makes resolves even when the task fails, because the failure is handed
  // to showFailure together with the fallback text.
  const reporting = (task: () => Promise<void>, fallback: string) => () =>
    task().catch((failure) => showFailure(failure, fallback));

  return {
    storefront,
    tab,
    setTab,
    /** Null for a guest, and for a customer who has to register again. */
    registeredCustomer: access && customer,
    hasAccess: access !== null,
    form,
    editForm,
    draft,
    editDraft: (changes: Partial<PublicOrderingCheckoutDraft>) =>
      changeDraft((cart) => ({ ...cart, ...changes })),
    setQuantity: (itemId: string, quantity: number) =>
      changeDraft((cart) => setPublicOrderingLineQuantity(cart, itemId, quantity)),
    checkout,
    message,
    history,
    arrival,
    /** With the status that the history shows. Only the order's own reply is sure to bring its tracking code. */
    sentOrder: sentOrder && {
      ...sentOrder,
      status: history.orders.find(({ id }) => id === sentOrder.id)?.status ?? sentOrder.status,
    },
    isRegistering: registering.busy,
    register: () => registering.run(reporting(register, "No se pudo completar el registro.")),
    isSending: sending.busy,
    send: () => sending.run(reporting(send, "No se pudo enviar el pedido.")),
  };
}
