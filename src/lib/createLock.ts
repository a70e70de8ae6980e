type Lock = <Result>(work: () => Promise<Result>) => Promise<Result>;

/**
 * Runs each piece of work once all earlier ones have settled; a failure reaches only its own caller.
 * Work that waits for the lock it holds waits forever.
 */
export function createLock(): Lock {
  let lastTurn: Promise<unknown> = Promise.resolve();
  return (work) => {
    const turn = lastTurn.then(work);
    lastTurn = turn.catch(() => undefined);
    return turn;
  };
}
