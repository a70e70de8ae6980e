export const BRIDGE_GLOBAL = "tolmarDesktop";

export type BridgeChannel =
  | "tolmar:app:info"
  | "tolmar:db:exec"
  | "tolmar:db:run"
  | "tolmar:db:first"
  | "tolmar:db:all"
  | "tolmar:db:begin"
  | "tolmar:db:end"
  | "tolmar:db:info"
  | "tolmar:secure:available"
  | "tolmar:secure:get"
  | "tolmar:secure:set"
  | "tolmar:secure:delete"
  | "tolmar:printers:list"
  | "tolmar:printers:raw"
  | "tolmar:printers:tcp"
  | "tolmar:printers:bt:list"
  | "tolmar:printers:bt:print"
  | "tolmar:files:save"
  | "tolmar:files:pdf";

/** Failures travel as data, so that the page sees the host's own message and not a shell's wrapping. */
export type BridgeEnvelope =
  { ok: true; value?: unknown } | { ok: false; error: { message: string; name: string } };

/** Carries one request to the host and brings back its answer. */
export type BridgeTransport = (channel: BridgeChannel, args: unknown[]) => Promise<BridgeEnvelope>;
