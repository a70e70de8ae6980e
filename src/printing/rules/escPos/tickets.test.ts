/*
 * Checks the ticket builders by reading back what they emit. `comanda` and `receipt` lay a test's
 * few fields over a small default ticket of 24 columns and over the default settings. The bytes
 * are then compared raw through `latin1`, or parsed by `readEscPos` into tickets and lines with
 * their size and boldness. `everyTicket` makes a fuller set, which the snapshots and the property
 * test share.
 */
import * as fc from "fast-check";
import { describe, expect, it } from "vitest";
import { drawTicket } from "#dev/printer/drawTicket.ts";
import { readEscPos } from "#dev/printer/escPosReader.ts";
import {
  type ComandaTicketSettings,
  type ReceiptTicketSettings,
  TICKET_SETTINGS_DEFAULTS,
} from "#src/store/rules/ticketSettings.ts";
import { decodeEscPosBytes } from "./commands.ts";
import { buildKitchenTicketEscPos } from "./kitchenTicket.ts";
import { buildAccountTicketEscPos, buildCustomerTicketEscPos } from "./receiptTickets.ts";
import { buildTestPageEscPos } from "./testPage.ts";
import type { KitchenTicketInput, SalesTicketInput } from "./ticketContent.ts";

/**
 * `createdAt` is no real date, and the expected bytes show it printed as it stands, so no clock or
 * time zone sways them. With no folio, the reference is the last ten characters of `orderId`:
 * "order_123456" prints as "der_123456".
 */
const HEADING = {
  restaurantName: "El Ñu",
  branchName: "Centro",
  tableLabel: "Mesa 4",
  orderId: "order_123456",
  createdAt: "hoy",
};
const LOGO = { width: 8, height: 1, data: "/w==" };
/**
 * 5800 cents print as $58.00, the same amount as the default subtotal and total in `receipt`.
 */
const TACOS = { quantity: 1, name: "Tacos", unitPrice: 5800 };

/**
 * Latin-1 gives one character for each byte, so an expected string can spell out commands as
 * `\x1b` or `\x1d` and still match byte for byte.
 */
const latin1 = (bytes: Uint8Array) => Buffer.from(bytes).toString("latin1");
/**
 * Lines of all the tickets in the bytes run together here; a test that counts copies has to call
 * `readEscPos` itself.
 */
const linesOf = (bytes: Uint8Array) => readEscPos(bytes).flatMap(({ lines }) => lines);
const textsOf = (bytes: Uint8Array) => linesOf(bytes).map(({ text }) => text);

function comanda(input: Partial<KitchenTicketInput>, settings?: Partial<ComandaTicketSettings>) {
  // `input` is spread last, so a test can replace any default, the columns and lines included.
  const ticket = { ...HEADING, columns: 24, lines: [TACOS], ...input };
  return buildKitchenTicketEscPos(ticket, { ...TICKET_SETTINGS_DEFAULTS.comanda, ...settings });
}

function receipt(
  input: Partial<SalesTicketInput>,
  settings?: Partial<ReceiptTicketSettings>,
  build = buildCustomerTicketEscPos,
) {
  // The amounts are not worked out from `lines`: a test that changes the dishes still gets a
  // subtotal of 5800 unless it passes its own.
  const ticket = { ...HEADING, columns: 24, lines: [TACOS], subtotal: 5800, tip: 0, total: 5800, ...input };
  return build(ticket, { ...TICKET_SETTINGS_DEFAULTS.receipt, ...settings });
}

/** One ticket of every kind, with every option on and every text passed through `text`. */
function everyTicket(columns: number, text = (usual: string) => usual): Uint8Array[] {
  const heading = {
    columns,
    restaurantName: text("Taquería El Trompo"),
    branchName: text("Centro"),
    tableLabel: text("Mesa 4"),
    orderId: text("order_1"),
    folio: text("007"),
    waiterName: text("Iñaki"),
    guestCount: 3,
    createdAt: text("2026-03-10T20:05:00.000Z"),
    logo: LOGO,
  };
  const tacos = {
    quantity: 2,
    name: text("Tacos de cochinita pibil con cebolla morada"),
    unitPrice: 10000,
    discountAmount: 2000,
    notes: text("Sin cacahuate ni ajonjolí, la niña es alérgica"),
    modifiers: [{ name: text("Queso"), priceDelta: 1500 }],
  };
  const drink = { groupName: text("Bebida"), name: text("Horchata"), quantity: 2, extraPrice: 500 };
  const lines = [tacos, { quantity: 1, name: text("Combo"), unitPrice: 10400, comboComponents: [drink] }];
  const reason = text("El cliente cambió de opinión");
  const pickup = { billNumber: text("#6GK8"), customerName: text("Sofía Íñiguez") };
  // The amounts agree with each other: 2 x 10000 + 10400 is 30400, less the discount of 3000 gives
  // 27400; a tip of 2740 makes 30140, and the 10140 paid leave 20000 owing.
  const bill = {
    ...heading,
    lines,
    discount: 3000,
    subtotal: 27400,
    tip: 2740,
    total: 30140,
    paid: 10140,
    pickup,
    selfInvoiceUrl: text("https://example.test/factura/8f3a2c9d41b7"),
  };
  const business = {
    showLogo: true,
    commercialName: text("El Trompo"),
    legalName: text("Trompos del Bajío, S.A. de C.V."),
    taxId: text("TBA010203AB1"),
    address: text("Av. Juárez 10, Col. Centro, 06000 Ciudad de México"),
    phone: text("55 1234 5678"),
    extraLines: [text("Abrimos diario")],
    footerMessage: text("¡Vuelve pronto!"),
    selfInvoiceText: text("Factura tu consumo"),
    suggestedTipPercents: [10, 15],
  };
  const kitchen = {
    showLogo: true,
    showGuestCount: true,
    showOrderType: true,
    beep: true,
    footerText: text("Revisa antes de salir"),
  };
  const order = {
    lines,
    orderType: "takeout",
    pickup,
    preparationAreaName: text("Parrilla"),
    headerLines: [text("Urgente")],
    note: text("Empacar aparte"),
  } as const;
  // The order stays fixed, since the snapshots join the tickets in sequence. The corrected dish
  // was sent at the ticket's own time and the cancelled one six days before, so both cases of
  // `dishSentAt` get printed.
  return [
    comanda({ ...heading, ...order }, kitchen),
    comanda(
      {
        ...heading,
        station: "bar",
        lines: [tacos],
        correction: { summary: text("Cantidad: 1 a 2"), reason },
        dishSentAt: heading.createdAt,
      },
      { showLogo: true, productTextSize: "double" },
    ),
    comanda(
      { ...heading, lines: [tacos], cancellation: { reason }, dishSentAt: "2026-03-04T20:05:00.000Z" },
      { showLogo: true, cut: "partial" },
    ),
    receipt(bill, business, buildAccountTicketEscPos),
    receipt({ ...bill, paymentMethod: "external_card" }, business),
    buildTestPageEscPos({ ...heading, printerName: text("Caja") }),
  ];
}

it.each([
  [58, 32],
  [80, 48],
])("lays out every kind of ticket on %i mm", async (widthMm, columns) => {
  // Each width has its own sample file, so a change of layout shows up as a readable difference in
  // both.
  const paper = everyTicket(columns).flatMap(readEscPos).map(drawTicket).join("\n");
  // The file comparison is asynchronous; without the `await` a mismatch could go unnoticed by this
  // test.
  await expect(`${paper}\n`).toMatchFileSnapshot(`samples/${widthMm}mm.txt`);
});

it("lets no text act as a printer command or overrun the paper", () => {
  // Control sequences and a line break as they would sit in a name. The last two hold letters
  // whose low bytes equal those of a command: cutting U+011B to one byte would give `\x1b`. The
  // filter splits off the accents instead, so they print as "e@" and "gVA".
  const command = fc.constantFrom(
    "\x1bp\x00\x19\xfa",
    "\x1dV\x00",
    "\x1dV\x01",
    "\x1bB\x02\x02",
    "\x10\x04",
    "\n",
    "\u011b@",
    "\u011dV\u0100",
  );
  // Joining a random number of parts also puts commands in the middle of ordinary text and across
  // the places where lines wrap. The `size` setting lets strings really grow towards 70
  // characters, beyond the width of narrow paper.
  const hostile = fc.array(
    fc.oneof(command, fc.string({ unit: "binary" }), fc.string({ maxLength: 70, size: "max" })),
  );
  // The reader reports a cut, a beep or a drawer pulse as a line of text in brackets, which is how
  // actions are told from print.
  const ACTIONS = /^\[(beep|cut|partial cut|drawer pulse.*)\]$/;
  const actionsOf = (tickets: Uint8Array[]) => tickets.flatMap(textsOf).filter((text) => ACTIONS.test(text));

  fc.assert(
    fc.property(hostile, fc.integer({ min: 24, max: 96 }), (parts, columns) => {
      // The same hostile string stands in for every text at once, so each field that goes through
      // `text` is tried in each run.
      const tickets = everyTicket(columns, () => parts.join(""));
      // A byte that the reader cannot place would mean that part of a text got through as
      // something other than print.
      expect(tickets.flatMap(readEscPos).flatMap(({ unknownBytes }) => unknownBytes)).toEqual([]);
      // The builders emit some actions themselves, so the list need not be empty: it must equal
      // that of the usual texts at the same width, with none added, lost or moved.
      expect(actionsOf(tickets)).toEqual(actionsOf(everyTicket(columns)));
      // A double-size character takes two columns, while a tall one is only higher and still takes
      // one.
      const widths = tickets
        .flatMap(linesOf)
        .map(({ text, size }) => text.length * (size === "double" ? 2 : 1));
      expect(Math.max(...widths)).toBeLessThanOrEqual(columns);
    }),
    { numRuns: 40 },
  );
});

describe("kitchen tickets", () => {
  // The emoji is dropped and leaves the space before it, and the break inside the note becomes a
  // space. Of the five line feeds at the end, one closes the last line and four move the paper
  // clear of the cutter.
  it("are, by default, exactly these bytes", () => {
    const rule = `${"-".repeat(24)}\n`;
    expect(
      latin1(
        comanda({ station: "kitchen", lines: [{ quantity: 2, name: "Taco  ½ 🌮", notes: " sin\nsal " }] }),
      ),
    ).toBe(
      "\x1b@\x1ba\x01\x1d!\x11COCINA\n\x1d!\x00El Nu\nCentro\nMesa 4\nhoy\n\x1ba\x00" +
        `${rule}2 x Taco  1/2 \n  Nota: sin sal\n${rule}Orden der_123456\n\n\n\n\n\x1dV\x00`,
    );
  });

  // At 24 columns with an indent of 2, normal and tall text have room for 22 characters, and the
  // whole note with its label needs 27. Double size halves the paper to 12 columns and leaves 10,
  // so even "alergica al", with 11, has to break.
  it.each([
    ["normal", ["  Nota: alergica al", "  cacahuate"]],
    ["tall", ["  Nota: alergica al", "  cacahuate"]],
    ["double", ["  Nota:", "  alergica", "  al", "  cacahuate"]],
  ] as const)("keep the whole of a long note in %s size", (size, pieces) => {
    const lines = [{ ...TACOS, notes: "alérgica al cacahuate" }];
    const printed = linesOf(comanda({ lines }, { productTextSize: size, highlightNotes: true }));
    // Only the pieces of the note may be bold: `toMatchObject` also compares the length of the
    // array, so another bold line would fail here.
    expect(printed.filter(({ bold }) => bold)).toMatchObject(pieces.map((text) => ({ text, size })));
    // Size and boldness last until they are switched back, so the line of the order number shows
    // whether the dishes reset both.
    expect(printed.find(({ text }) => text.startsWith("Orden"))).toMatchObject({
      bold: false,
      size: "normal",
    });
  });

  it("write out the signs between figures", () => {
    // Dropping these signs would turn "10–12" into "1012" and −5 into 5. The degree sign has no
    // substitute and disappears, hence "-5 C".
    const lines = ["Cerveza 2×1", "Alitas 10–12 pzas", "Agua −5 °C"].map((name) => ({ quantity: 1, name }));
    expect(textsOf(comanda({ lines }))).toEqual(
      expect.arrayContaining(["1 x Cerveza 2x1", "1 x Alitas 10-12 pzas", "1 x Agua -5 C"]),
    );
  });

  it("write fractions out, and lose no word to the room that they take", () => {
    // Written out, the summary grows from 23 to 28 characters, so wrapping must come after the
    // conversion. "1½" gets a space, or it would read as 11/2; "¾kg" has no digit before it and
    // gets none.
    const correction = { summary: "¼ Pollo -> 1½ Pollos ya", reason: "" };
    const texts = textsOf(comanda({ correction, lines: [{ quantity: 1, name: "¾kg Carnitas" }] }));
    expect(texts).toEqual(
      expect.arrayContaining(["  1/4 Pollo -> 1 1/2", "  Pollos ya", "1 x 3/4kg Carnitas"]),
    );
  });

  it("merge equal dishes, or give each line its own copies when asked", () => {
    const [cheese, salsa] = [
      { name: "Queso", priceDelta: 0 },
      { name: "Salsa", priceDelta: 0 },
    ];
    // The first and third lines are equal, because the order of modifiers does not count and a
    // blank note is the same as no note. The second has a real note and stays apart.
    const lines = [
      { ...TACOS, modifiers: [cheese, salsa] },
      { ...TACOS, quantity: 3, modifiers: [cheese, salsa], notes: "dorados" },
      { ...TACOS, modifiers: [salsa, cheese], notes: " " },
    ];
    // One string for each ticket, with the quantities on it joined by commas: "2,3" is a single
    // ticket with two rows of tacos.
    const dishes = (bytes: Uint8Array) =>
      readEscPos(bytes).map(({ text }) => text.match(/\d(?= x Tacos)/g)?.join());
    expect(dishes(comanda({ lines }))).toEqual(["2,3"]);
    // Nothing is merged here, and each line comes out twice in a row. The line of three tacos
    // remains one ticket with its quantity, not three tickets.
    expect(dishes(comanda({ lines }, { onePerLine: true, copies: 2 }))).toEqual([
      "1",
      "1",
      "3",
      "3",
      "1",
      "1",
    ]);
    // A cancellation keeps to one merged ticket even when the settings ask for one per line.
    expect(dishes(comanda({ lines, cancellation: { reason: "" } }, { onePerLine: true }))).toEqual(["2,3"]);
    expect(textsOf(comanda({}, { cut: "none" }))).not.toContain("[cut]");
  });
});

describe("receipts", () => {
  // The price already contains the tax, so the total of $58.00 is split into $50.00 and $8.00
  // instead of growing. The title has 15 characters and would need 30 columns at double size, so
  // it is only made taller. Footer lines are cut at column 24.
  it("are, by default, exactly these bytes", () => {
    const [single, double] = ["-", "="].map((character) => `${character.repeat(24)}\n`);
    expect(latin1(receipt({ paymentMethod: "cash" }))).toBe(
      "\x1b@\x1ba\x01\x1d!\x01TICKET DE VENTA\n\x1d!\x00\x1bE\x01El Nu\n\x1bE\x00Centro\n\x1ba\x00" +
        `${double}MESA: Mesa 4\nFOLIO: der_123456\nFECHA: hoy\nHORA: hoy\n${double}` +
        `CANTDESCRIPCION  IMPORTE\n${single}1   Tacos         $58.00\n${double}` +
        "SUBTOTAL:         $50.00\nIVA:               $8.00\n\x1bE\x01TOTAL:            $58.00\n\x1bE\x00" +
        `${single}PAGO: EFECTIVO\n\x1ba\x01GRACIAS POR SU PREFERENC\nESTE NO ES COMPROBANTE F\nTolmar\n\n\n\n\n\x1dV\x00`,
    );
  });

  it("merge equal lines with their discounts, and fit any name into its column", () => {
    const discounted = { ...TACOS, discountAmount: 100 };
    // The two discounted lines become one row of 2 x 5800 with a discount of 2 x 100, while the
    // price of 6000 keeps the last one apart. A name with nothing printable becomes "Producto". A
    // word too long for the name column is cut at its 11 characters, and the words after it go on
    // the next row.
    const lines = [
      discounted,
      { ...TACOS, name: "🌮" },
      discounted,
      { ...TACOS, name: "Supercalifragil con sal" },
      { ...TACOS, unitPrice: 6000 },
    ];
    expect(decodeEscPosBytes(receipt({ lines }))).toContain(
      [
        "2   Tacos        $116.00",
        "DESC.             -$2.00",
        "1   Producto      $58.00",
        "1   Supercalifr   $58.00",
        "    con sal             ",
        "1   Tacos         $60.00",
      ].join("\n"),
    );
  });

  it("owe what an annulled payment leaves open, which the bill of a table need not say", () => {
    // Passing `build` as undefined lets the default of `receipt` apply, so the first two calls
    // make customer tickets.
    const owed = (paid: number, build?: typeof buildCustomerTicketEscPos) =>
      textsOf(receipt({ paid }, {}, build)).filter((text) => text.startsWith("POR PAGAR:"));
    expect(owed(0)).toEqual(["POR PAGAR:        $58.00"]);
    expect(owed(5800)).toEqual([]);
    expect(owed(0, buildAccountTicketEscPos)).toEqual([]);
  });

  it("leave out whatever the settings turn off", () => {
    const lines = [{ ...TACOS, notes: "dorados", modifiers: [{ name: "Queso", priceDelta: 0 }] }];
    const input = {
      lines,
      waiterName: "Ana",
      guestCount: 2,
      selfInvoiceUrl: "https://example.test",
      logo: LOGO,
    };
    // `footerMessage` is a blank, which must count as no message. The logo has no entry here, so
    // the check for "image" rests on the default settings.
    const off = {
      commercialName: "",
      footerMessage: " ",
      showBranchName: false,
      showWaiter: false,
      showGuestCount: false,
      showFiscalDisclaimer: false,
      showTaxBreakdown: false,
      showItemNotes: false,
      showSelfInvoiceQr: false,
      showTolmarFooter: false,
    };
    for (const build of [buildCustomerTicketEscPos, buildAccountTicketEscPos]) {
      const text = textsOf(receipt(input, off, build)).join("\n");
      expect(text).not.toMatch(
        /El Nu|Centro|Ana|PERSONAS|FISCAL|IVA|Queso|dorados|image|example|GRACIAS|Tolmar/,
      );
      // Without the tax breakdown the subtotal is the full $58.00, not the $50.00 before tax.
      expect(text).toContain("SUBTOTAL:         $58.00");
    }
  });

  // `copies` is obeyed by the customer ticket only; the account comes out once whatever the
  // setting says.
  it("repeat the sales ticket but never the account", () => {
    expect(readEscPos(receipt({}, { copies: 3 }))).toHaveLength(3);
    expect(readEscPos(receipt({}, { copies: 3 }, buildAccountTicketEscPos))).toHaveLength(1);
  });
});
