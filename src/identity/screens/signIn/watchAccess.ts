import { getLocalDatabase } from "#src/store/database/readyDatabase.ts";
import { type AccessNews, subscribeToAccessNews } from "#src/store/session/accessNews.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { storeRevocation } from "../../data/storedRevocation.ts";
import { tellsOfAnotherBranch } from "../../rules/branchAccess.ts";
import { reviewSession } from "./sessionReview.ts";
import { refreshUsersAndCredentials } from "./workspaceRefresh.ts";

/** Ends the session when sync learns that its right to work has. Answers the function that stops watching. */
export function watchAccess(): () => void {
  return subscribeToAccessNews((news) => void heed(news).catch(() => undefined));
}

async function heed(news: AccessNews): Promise<void> {
  // The wipe is left to the next sign-in: it must never come in the middle of a sale.
  if (news.kind === "deviceRevoked") await storeRevocation(await getLocalDatabase());
  await reviewSession();

  const session = getCurrentLocalSession();
  if (!session || news.kind !== "records") return;
  // Branches are stored from the workspace alone, so a record can only tell that it is time to read it.
  if (news.records.some((record) => tellsOfAnotherBranch(record, session)))
    await refreshUsersAndCredentials(session.organizationId);
}
