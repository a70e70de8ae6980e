/*
 * Checks that a save merges the user's edits field by field into what the server holds by then.
 */
import { expect, test } from "vitest";
import { resolveTicketSettings } from "../../rules/ticketSettingsDocuments.ts";
import { changeCard, documentToSave, toTicketCards } from "./scopeCards.ts";

test("two people who save one scope's tickets keep each other's fields", () => {
  const cardsWith = (settings: object) =>
    toTicketCards(
      {
        organization: { settings },
        branch: null,
        stations: [],
        defaults: resolveTicketSettings({}),
        logo: null,
      },
      "org",
      "centro",
    );
  const opened = cardsWith({ receipt: { phone: "5511" } });
  const draft = { receipt: { phone: "5511", footerMessage: "Vuelva pronto" } };
  const { organization } = changeCard(opened, "organization", { draft });
  // The draft left phone as it was opened, so the newer 5522 wins over its 5511. The address comes
  // from the server alone and stays, and footerMessage is the one real edit.
  expect(
    documentToSave(organization, cardsWith({ receipt: { phone: "5522", address: "Mesones 21" } })),
  ).toEqual({
    receipt: { phone: "5522", address: "Mesones 21", footerMessage: "Vuelva pronto" },
  });
});
