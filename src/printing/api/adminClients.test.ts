/*
 * Pins down how the admin clients for ticket settings and printers read server replies. A stubbed
 * API answers each request, so the cases vary the reply and check what is completed, what is
 * dropped and what is refused. Ticket settings are read leniently, while an uploaded logo and a
 * registered printer must be whole in their required fields.
 */
import { describe, expect, it } from "vitest";
import { answering } from "#dev/testing/testAdminApi.ts";
import { TICKET_SETTINGS_DEFAULTS } from "#src/store/rules/ticketSettings.ts";
import { newPrinterForm } from "../rules/printers/newPrinterForm.ts";
import { createAdminPrinter } from "./adminPrinterClient.ts";
import {
  parseTicketSettings,
  putAdminTicketSettings,
  uploadAdminTicketLogo,
} from "./adminTicketSettingsClient.ts";

const INVALID_REPLY = "El backend devolvio una respuesta invalida.";

describe("ticket settings", () => {
  it("a partial reply is completed, and what is unusable in it left out", () => {
    // Each part is faulty in its own way. The organization's `copies: 9` is dropped but `beep`
    // stays, the branch has an empty id and becomes null, and only the third station has both id
    // and name. Its "grill" is read as "kitchen", and a width given as text becomes 0.
    const reply = {
      organization: { settings: { comanda: { copies: 9, beep: true } } },
      branch: { id: "", settings: {} },
      stations: [null, { id: "a" }, { id: "b", name: "Parrilla", station: "grill" }],
      defaults: { comanda: { copies: 2 } },
      logo: { version: "1", previewPng: "data:", width: "600", height: 200 },
    };
    expect(parseTicketSettings(reply)).toEqual({
      organization: { settings: { comanda: { beep: true } } },
      branch: null,
      stations: [{ id: "b", name: "Parrilla", station: "kitchen", settings: {} }],
      defaults: { ...TICKET_SETTINGS_DEFAULTS, comanda: { ...TICKET_SETTINGS_DEFAULTS.comanda, copies: 2 } },
      logo: { version: "1", previewPng: "data:", width: 0, height: 200 },
    });
    // Leniency stops at the top level: a reply that is no object is refused.
    expect(() => parseTicketSettings([])).toThrow(INVALID_REPLY);
  });

  // A reply without `settings` stands for what was sent. A reply with `settings: null` does count
  // as an answer, and stands for an empty document.
  it.each([
    [null, { receipt: { phone: "55" } }],
    [{ settings: null }, {}],
    [{ settings: { receipt: { phone: "33" } } }, { receipt: { phone: "33" } }],
  ])("a save answered with %j stands for %j", async (reply, stored) => {
    const api = answering(() => reply);
    expect(await putAdminTicketSettings("branch", "a/b c", { receipt: { phone: "55" } }, api)).toEqual(
      stored,
    );
    // The slash and the space in the scope id are escaped, so the id stays one path segment.
    expect(api.paths).toEqual(["/v1/admin/configuracion/tickets/branch/a%2Fb%20c"]);
  });

  it("an upload that is not answered with a logo has failed", async () => {
    const file = { uri: "a.png", name: "a.png", type: "image/png", content: new Blob() } as const;
    // The empty version alone makes the logo unusable.
    const api = answering(() => ({ version: "", previewPng: "data:" }));
    await expect(uploadAdminTicketLogo(file, api)).rejects.toThrow(INVALID_REPLY);
  });
});

describe("a registered printer", () => {
  const PRINTER = {
    id: "p",
    organizationId: "o",
    branchId: "b",
    name: "Caja",
    station: "cashier",
    address: "x",
  };
  // The form is the same in each case; only the server's reply differs.
  const register = (reply: unknown) =>
    createAdminPrinter(
      newPrinterForm([], "b", true),
      answering(() => reply),
    );

  it("has the standard paper unless the server tells another", async () => {
    // The fields that `PRINTER` lacks, with the values the reader fills in.
    const defaults = { preparationAreaId: null, connection: "lan", paperWidthMm: 80, charsPerLine: 48 };
    expect(await register(PRINTER)).toEqual({ ...PRINTER, ...defaults });
  });

  // The second reply has both an empty id and an unknown station, and the message names the
  // station: it is the field read first.
  it.each([
    [null, INVALID_REPLY],
    [{ ...PRINTER, id: "", station: "grill" }, "El backend devolvio station invalido."],
    [{ ...PRINTER, address: "" }, "El backend devolvio address invalido."],
  ])("is refused when the reply is faulty (%#)", (reply, message) =>
    expect(register(reply)).rejects.toThrow(message),
  );
});
