/*
 * Loads the ticket settings and holds the state of editing them: the cards with their drafts, the
 * open card, the notice and the running action. Edits touch the loaded cards alone. A save runs
 * through perform, which puts the task's answer in the notice; it reads the server again, merges,
 * writes, updates the card and then copies the result to this device.
 */
import { useState } from "react";
import { useAdminLoad } from "#src/identity/screens/admin/useAdminLoad.ts";
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { type ActionNotice, dangerNotice } from "#src/lib/actionNotice.ts";
import { requestErrorText } from "#src/store/api/errors.ts";
import type { TicketSettingsOverrides } from "#src/store/rules/ticketSettings.ts";
import { useAction } from "#src/ui/hooks/useAction.ts";
import { useVisitNotice } from "#src/ui/navigation/screenHooks.ts";
import { getAdminTicketSettings, putAdminTicketSettings } from "../../api/adminTicketSettingsClient.ts";
import { applySavedSettings } from "./localCopy.ts";
import { changeCard, documentToSave, type ScopeCard, type TicketCards, toTicketCards } from "./scopeCards.ts";

export type TicketEditor = ReturnType<typeof useTicketEditor>;

/**
 * Names a card's save, such as "branch:save", so that it can be recognised in runningAction.
 */
export const saveActionOf = (card: ScopeCard) => `${card.key}:save`;

/** The documents of the device's branch, with the screen's one running action and its notice. */
export function useTicketEditor(admin: Admin) {
  const branchId = admin.ownBranchId;
  const [openKey, setOpenKey] = useState<string | null>(null);
  const [notice, setNotice] = useVisitNotice<ActionNotice | null>(null);
  const action = useAction();

  async function readCards(): Promise<TicketCards> {
    const reply = await getAdminTicketSettings({ branchId, ...admin.api });
    return toTicketCards(reply, admin.workspace?.organization.id ?? "", branchId);
  }
  const load = useAdminLoad(admin, readCards, { key: branchId, blankOnReload: true });

  // Takes just the key from the card and applies the changes to the cards as load.update hands
  // them over, so a card captured before an await does not bring back old fields.
  function change({ key }: ScopeCard, changes: Partial<ScopeCard>): void {
    load.update((cards) => changeCard(cards, key, changes));
  }

  function edit(card: ScopeCard, draft: TicketSettingsOverrides): void {
    change(card, { draft });
    setNotice(null);
  }

  // Clears the save error as well, which edit leaves showing.
  function discard(card: ScopeCard): void {
    change(card, { draft: card.saved, error: null });
    setNotice(null);
  }

  /** Shows what the task answers, or why it failed. */
  function perform(key: string, task: () => Promise<ActionNotice | null>): void {
    async function report(): Promise<void> {
      // Takes down the previous notice first, so that it does not stay up while the task runs.
      setNotice(null);
      setNotice(await task().catch((error) => dangerNotice(requestErrorText(error))));
    }
    void action.run(report, { key });
  }

  // A failure goes to the card's own error and the answer is null, so perform shows no notice for
  // it.
  async function save(card: ScopeCard): Promise<ActionNotice | null> {
    const { scope, scopeId } = card;
    change(card, { error: null });
    try {
      // Reads the documents again because the put replaces the whole one: a phone changed
      // elsewhere survives when the user edited just the footer. If this read fails, nothing is
      // sent.
      const document = documentToSave(card, await readCards());
      const settings = await putAdminTicketSettings(scope, scopeId, document, admin.api);
      // Both take the server's answer, so the next merge starts from what is stored there.
      change(card, { saved: settings, draft: settings });
      return applySavedSettings({ scopeType: scope, scopeId, settings });
    } catch (error) {
      change(card, { error: requestErrorText(error) });
      return null;
    }
  }

  return {
    load: branchId ? load : { ...load, state: { status: "empty" } as const },
    branch: admin.branches.find(({ id }) => id === branchId),
    api: admin.api,
    notice,
    setNotice,
    busy: action.busy,
    runningAction: action.busyKey,
    perform,
    openKey,
    // One card is open at a time: opening another closes the first, and toggling the open one
    // closes it.
    toggle: ({ key }: ScopeCard) => setOpenKey(key === openKey ? null : key),
    edit,
    discard,
    save: (card: ScopeCard) => perform(saveActionOf(card), () => save(card)),
  };
}
