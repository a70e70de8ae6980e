/*
 * Checks how customers are saved and how the pickers of the delivery form find customers and
 * drivers, against a test restaurant's database. The customer tests write through the real
 * functions and read back through the overview, so they cover both the stored rows and how they
 * are shown. The picker tests seed rows directly, to get exact names, branches and active flags.
 */
import { describe, expect, it } from "vitest";
import { expectAllOrNothing } from "#dev/testing/allOrNothing.ts";
import { seedRows } from "#dev/testing/seedRows.ts";
import { expectRefusal, rowsOf } from "#dev/testing/testOrders.ts";
import { createTestRestaurant, TEST_SCOPE, testBranch, testUser } from "#dev/testing/testRestaurant.ts";
import { updateById } from "#src/store/database/sql.ts";
import { createCustomer, updateCustomer } from "./customers.ts";
import {
  loadActiveCustomerOptions,
  loadDeliveryDriverOptions,
  searchActiveCustomers,
} from "./deliveryOptions.ts";
import { startDeliveryOrder } from "./deliveryOrders.ts";
import { loadPhase4State } from "./overview.ts";

const { organizationId, branchId } = TEST_SCOPE;
const branches = [testBranch(branchId, { name: "Centro" }), testBranch("branch_roma")];

describe("a customer", () => {
  it("is stored tidied with consents and tags, and an update replaces all of it", async () => {
    const db = await createTestRestaurant();
    const id = await expectAllOrNothing(db, () =>
      createCustomer(db, {
        ...TEST_SCOPE,
        name: " Ana ",
        email: " ANA@Example.com",
        tags: "Vip, vip, ,Barrio",
        marketingConsent: { sms: true },
      }),
    );
    // " Ana " loses its blanks and the e-mail its capitals. "Vip, vip, ,Barrio" gives two tags:
    // the repeat differs only in case and the empty piece is dropped. Consents that were not given
    // read as false.
    expect((await loadPhase4State(db)).customers).toMatchObject([
      {
        name: "Ana",
        branchName: "Centro",
        email: "ana@example.com",
        phone: "",
        tags: ["vip", "barrio"],
        marketingConsent: { email: false, sms: true, whatsapp: false },
        active: true,
      },
    ]);

    // The input leaves out branch, e-mail, tags and consents, so the update must empty them rather
    // than keep the old values.
    await expectAllOrNothing(db, () => updateCustomer(db, id, { name: "Ana T.", active: false }));
    expect((await loadPhase4State(db)).customers).toMatchObject([
      {
        name: "Ana T.",
        branchId: null,
        email: "",
        tags: [],
        marketingConsent: { sms: false },
        active: false,
      },
    ]);
    // Still a single row after two saves, because consents are upserted by customer id.
    expect(await rowsOf(db, "customer_marketing_consents")).toMatchObject([
      { source: "admin", sync_status: "pending" },
    ]);
  });

  it("needs a name, and must exist to be updated", async () => {
    const db = await createTestRestaurant();
    await expectRefusal(
      db,
      () => createCustomer(db, { organizationId, name: "  " }),
      "Captura el nombre del cliente.",
    );
    // The name is blank too, yet the missing customer is reported: existence is checked before the
    // fields are.
    await expectRefusal(
      db,
      () => updateCustomer(db, "nobody", { name: "", active: true }),
      "El cliente no existe.",
    );
  });

  it("counts in the overview every delivery once, however many tags he has, and spends only on paid ones", async () => {
    const db = await createTestRestaurant();
    const customerId = await createCustomer(db, { organizationId, name: "Ana", tags: ["a", "b"] });
    const delivery = { ...TEST_SCOPE, customerId, customerName: "Ana", address: "Mesones 21" };
    // Only this order is paid, so its 10000 is the whole amount spent, while the open one of 700
    // still counts as an order. Joining the two tags to the orders would wrongly give 4 orders and
    // 20000.
    await updateById(db, "orders", await startDeliveryOrder(db, delivery), { status: "paid", total: 10000 });
    const openId = await startDeliveryOrder(db, delivery);
    await updateById(db, "orders", openId, { total: 700 });

    const { customers, deliveryOrders } = await loadPhase4State(db);
    expect(customers).toMatchObject([{ orderCount: 2, totalSpent: 10000 }]);
    // The paid delivery has left the list; the open one stays.
    expect(deliveryOrders).toMatchObject([{ id: openId, deliveryStatus: "preparing", itemCount: 0 }]);
  });
});

describe("the delivery pickers", () => {
  it("list up to 80 active customers, the branch's own before those of every branch", async () => {
    const db = await createTestRestaurant({ branches });
    const customer = (name: string, branch_id: string | null, active = 1) => ({
      id: name,
      name,
      branch_id,
      active,
    });
    // B100 to B184, more than the limit by themselves. With the branch's three active customers in
    // front, 77 places remain, so the list ends at B176.
    const everywhere = Array.from({ length: 85 }, (_, index) => customer(`B${100 + index}`, null));
    const others = [
      customer("Zoe", branchId),
      customer("Óscar", branchId),
      customer("ana", branchId),
      customer("Abel", "branch_roma"),
      customer("Aida", branchId, 0),
    ];
    await seedRows(db, "customers", ...everywhere, ...others);

    const options = await loadActiveCustomerOptions(db, TEST_SCOPE);
    expect(options).toHaveLength(80);
    // "Óscar" stands between "ana" and "Zoe" only because the result is sorted again by Spanish
    // rules; SQLite would put the accented capital after every plain letter.
    expect(options.slice(0, 4)).toMatchObject([
      { name: "ana" },
      { name: "Óscar" },
      { name: "Zoe", branchName: "Centro" },
      { name: "B100", branchName: null },
    ]);
    // Without a branch, the test on branch_id compares with NULL and matches nothing, which leaves
    // just the customers of every branch.
    expect((await loadActiveCustomerOptions(db, { organizationId }))[0]?.name).toBe("B100");
  });

  it("find every regular by name or phone, whatever the accents, beyond the first eighty", async () => {
    const db = await createTestRestaurant({ branches });
    // Ninety names that sort before Zoé's, so a search through the picker's first eighty would
    // miss her.
    const crowd = Array.from({ length: 90 }, (_, index) => ({ id: `c${index}`, name: `Ana ${index}` }));
    const regular = { id: "zoe", name: "Zoé Núñez", phone: "(33) 8675 2109" };
    await seedRows(
      db,
      "customers",
      ...[...crowd, regular].map((customer) => ({ ...customer, branch_id: branchId, active: 1 })),
      { id: "roma", name: "Zoe Nuñez", branch_id: "branch_roma", active: 1 },
    );
    // The first two queries keep only the letter z in their pattern, since vowels and n may bear
    // accents. The third becomes the digits 3, 3, 8, 6, 7, 5 in that order, with anything between
    // them, and so matches the phone despite its brackets and blanks.
    for (const query of ["  zoe  nunez", "NÚÑEZ", "33 86-75"]) {
      expect(await searchActiveCustomers(db, { ...TEST_SCOPE, query })).toMatchObject([{ id: "zoe" }]);
    }
  });

  it("offer as drivers the active employees who may work at the branch", async () => {
    const users = [
      testUser("server"),
      testUser("cashier", { branchIds: ["branch_roma"] }),
      testUser("kitchen"),
      testUser("manager"),
    ];
    const db = await createTestRestaurant({ branches, users });
    // Without access rows the kitchen employee may work in every branch, so he must be offered at
    // this one too.
    await db.runAsync("DELETE FROM user_branch_access WHERE user_id = 'user_kitchen'");
    await updateById(db, "users", "user_manager", { status: "disabled" });

    const roles = async (scope?: { branchId: string }) =>
      (await loadDeliveryDriverOptions(db, scope)).map(({ role }) => role);
    // The cashier has access to the other branch only, and the manager is disabled.
    expect(await roles({ branchId })).toEqual(["kitchen", "server"]);
    // Leaving out the branch lifts the branch test but not the status test: the cashier appears,
    // the manager still does not.
    expect(await roles()).toEqual(["cashier", "kitchen", "server"]);
  });
});
