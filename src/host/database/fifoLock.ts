export type Release = () => void;

/** Gives `acquire`: it resolves, with the way to release, once every earlier caller has released. */
export function createFifoLock(): () => Promise<Release> {
  let tail: Promise<void> = Promise.resolve();
  return () => {
    const turn = tail;
    const { promise, resolve } = Promise.withResolvers<void>();
    tail = promise;
    return turn.then(() => resolve);
  };
}
