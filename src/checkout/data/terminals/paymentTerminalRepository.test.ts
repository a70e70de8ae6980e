/*
 * Runs the terminal repository against a test restaurant: one pass through creating, changing,
 * listing and deleting terminals, and a table of refused updates. Both start from the same valid
 * form and vary single fields.
 */
import { expect, test } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { auditTrail, expectRefusal } from "#dev/testing/testOrders.ts";
import { createTestRestaurant, TEST_SCOPE } from "#dev/testing/testRestaurant.ts";
import type { PaymentTerminalForm } from "../../rules/paymentTerminals.ts";
import {
  createPaymentTerminal,
  deletePaymentTerminal,
  loadActivePaymentTerminalsForBranch,
  loadPaymentTerminalAdminState,
  updatePaymentTerminal,
} from "./paymentTerminalRepository.ts";

/**
 * The spaces around the values are deliberate: the expected rows show them trimmed.
 */
const FORM: PaymentTerminalForm = {
  branchId: TEST_SCOPE.branchId,
  name: " Barra ",
  provider: "clip",
  providerLabel: " Mi banco ",
  terminalReference: " SN-1 ",
  notes: "",
  authorizedByUserId: "user_manager",
};

test("a terminal's kind and label follow its provider, and a deleted one leaves every list", async () => {
  const db = await createTestRestaurant();
  const clip = await expectAllOrNothing(db, () => createPaymentTerminal(db, FORM));
  await createPaymentTerminal(db, { ...FORM, id: " bank " });
  await updatePaymentTerminal(db, "bank", { ...FORM, name: "Caja", provider: "external" });
  // The external terminal comes first because the list sorts by integration type, and "external"
  // precedes "integrated". The label in the form is kept for it, but replaced by "Clip" for the
  // other.
  expect(await loadActivePaymentTerminalsForBranch(db, FORM.branchId)).toMatchObject([
    { id: "bank", integrationType: "external", providerLabel: "Mi banco" },
    {
      id: clip,
      name: "Barra",
      integrationType: "integrated",
      providerLabel: "Clip",
      terminalReference: "SN-1",
    },
  ]);

  await deletePaymentTerminal(db, clip, FORM);
  expect(await loadActivePaymentTerminalsForBranch(db, FORM.branchId)).toHaveLength(1);
  expect((await loadPaymentTerminalAdminState(db))?.terminals).toMatchObject([{ id: "bank" }]);
  // Two creations, an update and a deletion make four entries; the first creation is skipped.
  expect((await auditTrail(db)).slice(1)).toMatchObject([
    { action: "payment.terminal.created", reason: "Alta de terminal" },
    { action: "payment.terminal.updated", metadata: { name: "Caja", provider: "external" } },
    { action: "payment.terminal.deleted", reason: "Eliminacion de terminal" },
  ]);
  await expectRefusal(db, () => deletePaymentTerminal(db, clip, FORM), "La terminal no existe.");
});

// The cases follow the order of the checks. The first breaks two rules and expects the message for
// the branch, and the last passes every check but names a terminal that does not exist.
test.for<[Partial<PaymentTerminalForm>, string]>([
  [{ branchId: " ", name: "" }, "Selecciona una sucursal."],
  [{ provider: "external", providerLabel: " " }, "Captura el banco o proveedor externo."],
  [{ branchId: "gone" }, "La sucursal no existe."],
  [
    { authorizedByUserId: "user_cashier" },
    "Esta acción requiere autorización de Propietario, Administrador o Gerente.",
  ],
  [{}, "La terminal no existe."],
])("an update with %o is refused", async ([changes, message]) => {
  const db = await createTestRestaurant();
  await expectRefusal(db, () => updatePaymentTerminal(db, "gone", { ...FORM, ...changes }), message);
});
