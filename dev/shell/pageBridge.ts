// Runs in the page before its own scripts: the browser shell's counterpart of the Electron preload.
import type { BridgeEnvelope, BridgeTransport } from "#src/bridge/channels.ts";
import { createBridge } from "#src/bridge/createBridge.ts";
import { decodeMessage, encodeMessage, type HostMessage, type PageMessage, SOCKET_PATH } from "./wire.ts";

// A customer's phone has no bridge, and a look at that page must not take the till's window away.
if (!location.pathname.startsWith("/public-ordering/")) {
  window.tolmarDesktop = createBridge(connect(), "browser");
}

function connect(): BridgeTransport {
  const socket = new WebSocket(`ws://${location.host}${SOCKET_PATH}`);
  const opened = new Promise((resolve) => socket.addEventListener("open", resolve));
  const waiting = new Map<number, (envelope: BridgeEnvelope) => void>();
  let nextId = 1;

  async function send(message: PageMessage): Promise<void> {
    const text = encodeMessage(message);
    await opened;
    if (socket.readyState === WebSocket.OPEN) socket.send(text);
  }

  socket.addEventListener("message", ({ data }) => {
    const message = decodeMessage<HostMessage>(data);
    if (message.kind === "css") return insertCss(message.css);
    waiting.get(message.id)?.(message.envelope);
    waiting.delete(message.id);
  });
  // Requests in flight stay unanswered, as they would in a window whose process has ended.
  socket.addEventListener("close", showDisconnected);
  void send({ kind: "ready", url: location.href });

  return (channel, args) =>
    new Promise((resolve, reject) => {
      const id = nextId++;
      waiting.set(id, resolve);
      send({ kind: "request", id, url: location.href, channel, args }).catch(reject);
    });
}

function insertCss(css: string): void {
  document.head.prepend(Object.assign(document.createElement("style"), { textContent: css }));
}

function showDisconnected(): void {
  const cover = document.createElement("div");
  cover.textContent = "Esta ventana ya no está conectada: Tolmar se cerró o se abrió en otra ventana.";
  cover.style.cssText =
    "position:fixed;inset:0;z-index:2147483647;display:grid;place-items:center;padding:24px;" +
    "background:#0b0b0be6;color:#fff;font:18px system-ui";
  document.documentElement.append(cover);
}
