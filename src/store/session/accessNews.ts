type PulledRecord = { aggregateType: string; aggregateId: string; payload: Record<string, unknown> };

/** What sync learns in passing about who may work here. Whether a session ends is for the listener to say. */
export type AccessNews = { kind: "records"; records: readonly PulledRecord[] } | { kind: "deviceRevoked" };

const listeners = new Set<(news: AccessNews) => void>();

export function announceAccessNews(news: AccessNews): void {
  for (const listener of [...listeners]) listener(news);
}

export function subscribeToAccessNews(listener: (news: AccessNews) => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
