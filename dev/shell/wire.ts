/*
 * Defines what page and host say to each other over the socket, and turns it into text and back. A
 * value that JSON would lose is replaced by a small object under the `TAG` key, which `untag`
 * turns back on the other side. `tag` and `untag` must therefore change together.
 */
import type { BridgeChannel, BridgeEnvelope } from "#src/bridge/channels.ts";

export const OPEN_PATH = "/__shell/open";
export const SOCKET_PATH = "/__shell/socket";
export const BRIDGE_SCRIPT_PATH = "/__shell/bridge.js";

export type PageMessage =
  | { kind: "ready"; url: string }
  | { kind: "request"; id: number; url: string; channel: BridgeChannel; args: unknown[] };

export type HostMessage =
  { kind: "answer"; id: number; envelope: BridgeEnvelope } | { kind: "css"; css: string };

const TAG = "@wire";

type Tagged =
  { [TAG]: "absent" } | { [TAG]: "bigint" | "number"; text: string } | { [TAG]: "bytes"; bytes: number[] };

/** JSON that also carries absent values, big integers, infinities and byte arrays, as a real shell does. */
export function encodeMessage(message: PageMessage | HostMessage): string {
  // A replacer makes a large result several times slower, and hardly any needs one.
  if (!needsTags(message)) return JSON.stringify(message);
  // It has to be a `function`: `this` is the object that holds the key, and an arrow function
  // couldn't reach the raw value there.
  return JSON.stringify(message, function (this: Record<string, unknown>, key, value: unknown) {
    // `value` has been through `toJSON` already, which hides a Buffer.
    return tag(this[key]) ?? value;
  });
}

export function decodeMessage<Message extends PageMessage | HostMessage>(text: string): Message {
  // The search only spares most texts the slower parse. An ordinary string that happens to contain
  // the tag takes the long way and comes out unchanged.
  return text.includes(TAG) ? JSON.parse(text, (_key, value: unknown) => untag(value)) : JSON.parse(text);
}

function needsTags(value: unknown): boolean {
  if (tag(value)) return true;
  return typeof value === "object" && value !== null && Object.values(value).some(needsTags);
}

function tag(value: unknown): Tagged | null {
  if (value === undefined) return { [TAG]: "absent" };
  if (typeof value === "bigint") return { [TAG]: "bigint", text: String(value) };
  if (typeof value === "number" && !Number.isFinite(value)) return { [TAG]: "number", text: String(value) };
  return value instanceof Uint8Array ? { [TAG]: "bytes", bytes: [...value] } : null;
}

function untag(value: unknown): unknown {
  if (typeof value !== "object" || value === null || !(TAG in value)) return value;
  const tagged = value as Tagged;
  switch (tagged[TAG]) {
    case "absent":
      // A reviver that returns undefined removes the property, so `{ a: undefined }` comes back as
      // `{}`. In an array the place stays, as a hole that reads as undefined.
      return undefined;
    case "bigint":
      return BigInt(tagged.text);
    case "number":
      return Number(tagged.text);
    case "bytes":
      return Uint8Array.from(tagged.bytes);
  }
}
