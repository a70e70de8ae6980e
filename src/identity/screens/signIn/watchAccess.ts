import { type AccessNews, subscribeToAccessNews } from "#src/store/session/accessNews.ts";
import { getCurrentLocalSession } from "#src/store/session/localSession.ts";
import { tellsOfAnotherBranch } from "../../rules/branchAccess.ts";
import { DEVICE_REVOKED_TITLE } from "../../rules/revocation.ts";
import { refreshUsersAndCredentials } from "./credentialRefresh.ts";
import { endSession, reviewSession } from "./sessionReview.ts";

/** Ends the session when sync learns that its right to work has. Answers the function that stops watching. */
export function watchAccess(): () => void {
  return subscribeToAccessNews((news) => void heed(news).catch(() => undefined));
}

async function heed(news: AccessNews): Promise<void> {
  const session = getCurrentLocalSession();
  if (!session) return;
  // The wipe is left to the next sign-in: it must never come in the middle of a sale.
  if (news.kind === "deviceRevoked") return endSession(session, DEVICE_REVOKED_TITLE, news.message);

  await reviewSession();
  // Branches are stored from the workspace alone, so a record can only tell that it is time to read it.
  const hasMoved = news.records.some((record) => tellsOfAnotherBranch(record, session));
  if (hasMoved && getCurrentLocalSession() === session) await refreshUsersAndCredentials();
}
