type Serialize = <Result>(key: string, job: () => Promise<Result>) => Promise<Result>;

/** Jobs of one key run one after another, in the order given; a failed job never blocks the next. */
export function createJobQueues(): Serialize {
  const tails = new Map<string, Promise<unknown>>();
  return (key, job) => {
    const outcome = (tails.get(key) ?? Promise.resolve()).then(job);
    const forget = () => tails.get(key) === tail && tails.delete(key);
    const tail: Promise<unknown> = outcome.then(forget, forget);
    tails.set(key, tail);
    return outcome;
  };
}
