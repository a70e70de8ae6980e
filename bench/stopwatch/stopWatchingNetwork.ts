import type { Page } from "@playwright/test";

interface PageInternals {
  _connection: {
    toImpl(page: Page): {
      delegate: { _mainFrameSession: { _client: { send(command: string): Promise<unknown> } } };
    };
  };
}

/**
 * Playwright has the browser send it a copy of every message on a socket, and so of the whole bridge, which
 * nearly doubles a round trip. Only its own session with the page can end that, and it offers no public way in.
 */
export async function stopWatchingNetwork(page: Page): Promise<void> {
  const { delegate } = (page as Page & PageInternals)._connection.toImpl(page);
  await delegate._mainFrameSession._client.send("Network.disable");
}
