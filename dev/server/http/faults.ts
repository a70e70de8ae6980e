import { setTimeout as sleep } from "node:timers/promises";
import { RESPONSE_ALREADY_SENT } from "@hono/node-server/utils/response";
import type { Next } from "hono";
import type { ContentfulStatusCode } from "hono/utils/http-status";
import { ApiError } from "./errors.ts";
import type { RouteContext } from "./routes.ts";

/** The start of "METHOD /path?query", such as "POST /v1/sync/events", or a pattern for it. "" is any call. */
type Call = string | RegExp;

/** How many calls the fault strikes: one, unless said otherwise. `Infinity` lasts until `clear`. */
type Times = { times?: number };

type Refusal = { status?: ContentfulStatusCode; message?: string; code?: string; issues?: string[] };

/** `reached` settles when a call is being held; `release` lets it go on. */
type Hold = { reached: Promise<void>; release: () => void };

type Strike = (c: RouteContext, next: Next) => Promise<void>;

export type Faults = {
  /** Answers an error (500 by default) without doing the work. */
  fail(call: Call, options?: Refusal & Times): void;
  /** Cuts the connection without doing the work. */
  drop(call: Call, options?: Times): void;
  /** Does the work, then cuts the connection. */
  loseReply(call: Call, options?: Times): void;
  /** Holds the call before the work. */
  hang(call: Call, options?: Times): Hold;
  /** Does the work, then holds the reply. */
  holdReply(call: Call, options?: Times): Hold;
  /** Does the work, then waits before replying; every such call, unless `times` is given. */
  delay(call: Call, milliseconds: number | (() => number), options?: Times): void;
  /** Forgets every fault and lets held calls go on. */
  clear(): void;
};

export function createFaults(): { faults: Faults; strike: Strike } {
  const armed: { call: Call; left: number; strike: Strike }[] = [];
  const holds: Hold[] = [];

  function arm(call: Call, options: Times | undefined, strike: Strike): void {
    armed.push({ call, left: options?.times ?? 1, strike });
  }

  function createHold(): [Hold, wait: () => Promise<void>] {
    const reached = Promise.withResolvers<void>();
    const released = Promise.withResolvers<void>();
    const hold = { reached: reached.promise, release: released.resolve };
    holds.push(hold);
    const wait = () => {
      reached.resolve();
      return released.promise;
    };
    return [hold, wait];
  }

  const faults: Faults = {
    fail(call, { status = 500, message = "Falla simulada del servidor.", times, ...details } = {}) {
      arm(call, { times }, () => Promise.reject(new ApiError(status, message, details)));
    },
    drop(call, options) {
      arm(call, options, async (c) => cutConnection(c));
    },
    loseReply(call, options) {
      arm(call, options, (c, next) => next().then(() => cutConnection(c)));
    },
    hang(call, options) {
      const [hold, wait] = createHold();
      arm(call, options, (_, next) => wait().then(next));
      return hold;
    },
    holdReply(call, options) {
      const [hold, wait] = createHold();
      arm(call, options, (_, next) => next().then(wait));
      return hold;
    },
    delay(call, milliseconds, options = { times: Infinity }) {
      const wait = () => sleep(typeof milliseconds === "number" ? milliseconds : milliseconds());
      arm(call, options, (_, next) => next().then(wait));
    },
    clear() {
      armed.length = 0;
      for (const hold of holds.splice(0)) hold.release();
    },
  };

  async function strike(c: RouteContext, next: Next): Promise<void> {
    const fault = armed.find(({ call, left }) => left > 0 && matches(call, describeCall(c)));
    if (!fault) return next();
    fault.left -= 1;
    return fault.strike(c, next);
  }

  return { faults, strike };
}

/** "METHOD /path?query". */
export function describeCall(c: RouteContext): string {
  return `${c.req.method} ${c.env.incoming.url}`;
}

function matches(call: Call, described: string): boolean {
  return typeof call === "string" ? described.startsWith(call) : call.test(described);
}

/** A browser silently resends a request whose connection closes without a byte, so the cut is a broken reply. */
function cutConnection(c: RouteContext): void {
  c.env.incoming.socket.end("HTTP/1.1 502 Cut\r\nContent-Length: 1\r\nContent-Length: 2\r\n\r\n");
  c.res = undefined;
  c.res = new Response(null, { headers: RESPONSE_ALREADY_SENT.headers });
}
