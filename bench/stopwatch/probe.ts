/** Something that a screen shows: an element within reach that matches `selector` and holds `text`. */
export interface Sign {
  selector: string;
  text?: string;
}

/** A bridge call or a request. Instants are milliseconds since the epoch, so Node's can be set beside them. */
export interface Span {
  what: string;
  start: number;
  end: number;
}

export interface Recording {
  /** When the browser received the input, which is before the page got round to it. */
  tappedAt: number;
  calls: Span[];
  requests: Span[];
}

interface Probe {
  /** Starts a recording. Refuses a `sign` that already shows, since waiting for it would measure nothing. */
  record(sign?: Sign): void;
  /** What is still under way counts as ending now. */
  stop(): Recording;
  /** The end of the first frame that shows the recording's sign. */
  paintedAt?: Promise<number>;
  whenPainted(sign: Sign): Promise<number>;
  /** Waits until no call or request has been under way for that long. */
  whenQuiet(ms: number): Promise<void>;
  /** Presses each of them as soon as it shows, much faster than a driver outside the page can. */
  pressInTurn(signs: Sign[]): Promise<void>;
  /** Runs now what the page has asked to run at that rhythm. */
  fireIntervals(everyMs: number): void;
}

declare global {
  interface Window {
    probe: Probe;
  }
}

/** Runs in the page before its own scripts. It travels as text, so it can use nothing from outside itself. */
export function installProbe(): void {
  const GIVE_UP_MS = 120_000;
  const now = () => performance.timeOrigin + performance.now();
  const intervals = new Map<unknown, { everyMs: number; run(): void }>();
  const emptyRecording = (): Recording => ({ tappedAt: Number.NaN, calls: [], requests: [] });
  // The first recording is of the page's start.
  let recording: Recording | null = emptyRecording();
  let underWay = 0;
  let lastBusyAt = 0;

  async function track<Value>(list: "calls" | "requests", what: string, work: () => Promise<Value>) {
    const span = { what, start: now(), end: Number.POSITIVE_INFINITY };
    recording?.[list].push(span);
    underWay += 1;
    try {
      return await work();
    } finally {
      underWay -= 1;
      span.end = now();
      lastBusyAt = span.end;
    }
  }

  function tracked(member: unknown, name: string): unknown {
    if (typeof member === "function") {
      return (...args: unknown[]) => {
        const sql = args.find((arg) => typeof arg === "string" && arg.includes(" "));
        return track("calls", String(sql ?? name), () => member(...args));
      };
    }
    if (typeof member !== "object" || member === null) return member;
    return Object.fromEntries(Object.entries(member).map(([key, value]) => [key, tracked(value, key)]));
  }

  function find({ selector, text = "" }: Sign): HTMLElement | undefined {
    return [...document.querySelectorAll<HTMLElement>(selector)].find(
      (element) => element.textContent.includes(text) && !element.closest("[inert]"),
    );
  }

  /** Looks only when the document changes: looking at every frame would keep the page drawing. */
  function whenShown(sign: Sign): Promise<HTMLElement> {
    return new Promise((resolve, reject) => {
      const giveUp = setTimeout(() => reject(new Error(`Never shown: ${JSON.stringify(sign)}`)), GIVE_UP_MS);
      const changes = new MutationObserver(look);
      changes.observe(document, { subtree: true, childList: true, characterData: true, attributes: true });
      look();

      function look(): void {
        const element = find(sign);
        if (!element) return;
        clearTimeout(giveUp);
        changes.disconnect();
        resolve(element);
      }
    });
  }

  window.probe = {
    record(sign) {
      if (sign && find(sign)) throw new Error(`Already shown: ${JSON.stringify(sign)}`);
      recording = emptyRecording();
      this.paintedAt = sign && this.whenPainted(sign);
    },
    stop() {
      const finished = recording;
      if (!finished) throw new Error("Nothing was being recorded.");
      recording = null;
      for (const span of [...finished.calls, ...finished.requests]) span.end = Math.min(span.end, now());
      return finished;
    },
    async whenPainted(sign) {
      await whenShown(sign);
      await new Promise(requestAnimationFrame);
      // A message posted from a frame's callback arrives once that frame has been laid out and painted.
      const { port1, port2 } = new MessageChannel();
      port2.postMessage(null);
      return new Promise((resolve) => {
        port1.onmessage = () => resolve(now());
      });
    },
    async whenQuiet(ms) {
      while (underWay > 0 || now() - lastBusyAt < ms) await new Promise((wake) => setTimeout(wake, 10));
    },
    async pressInTurn(signs) {
      for (const sign of signs) {
        await whenShown(sign);
        // A screen's effects run just after it shows, and may change it again.
        await new Promise((wake) => setTimeout(wake));
        const element = await whenShown(sign);
        // Without a pointer the page would take the employee for gone, and lock.
        element.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
        element.click();
      }
    },
    fireIntervals(everyMs) {
      for (const interval of intervals.values()) if (interval.everyMs === everyMs) interval.run();
    },
  };

  const noteTap = ({ timeStamp }: Event) => {
    if (recording) recording.tappedAt = performance.timeOrigin + timeStamp;
  };
  window.addEventListener("click", noteTap, { capture: true });

  let bridge: unknown;
  Object.defineProperty(window, "tolmarDesktop", {
    get: () => bridge,
    set(value) {
      bridge = tracked(value, "bridge");
    },
  });

  const { fetch, setInterval, clearInterval } = window;
  Object.assign(window, {
    fetch: (url: string, init?: RequestInit) => track("requests", String(url), () => fetch(url, init)),
    setInterval(run: () => void, everyMs: number) {
      const id = setInterval(run, everyMs);
      intervals.set(id, { everyMs, run });
      return id;
    },
    clearInterval(id: number) {
      intervals.delete(id);
      clearInterval(id);
    },
  });
}
