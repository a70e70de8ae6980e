/*
 * Lets a browser page stand where a desktop window would: what the host asks of the window goes
 * out over a web socket, and the page's messages come back as window events or bridge requests. An
 * upgrade request must pass the checks in `acceptSockets` before its socket becomes `current`, the
 * state that the window's methods and the socket's listeners share. From then on `receive` reports
 * a ready page to `events`, or answers a request through the responder of its channel.
 */
import type { Server } from "node:http";
import { type WebSocket, WebSocketServer } from "ws";
import type { BridgeChannel } from "#src/bridge/channels.ts";
import type { BridgeResponder } from "#src/host/shell/desktopShell.ts";
import type { ShellWindow, WindowEvents } from "#src/host/shell/windows.ts";
import type { LaunchSecret } from "./launchSecret.ts";
import { decodeMessage, encodeMessage, type HostMessage, type PageMessage, SOCKET_PATH } from "./wire.ts";

export interface SocketSite {
  server: Server;
  origin: string;
  secret: LaunchSecret;
  responders: ReadonlyMap<BridgeChannel, BridgeResponder>;
}

/** The window is whichever page connected last; a page that is replaced or lost has left its document. */
export function createSocketWindow(site: SocketSite, events: WindowEvents, onLoad: () => void): ShellWindow {
  let current: WebSocket | null = null;

  const window: ShellWindow = {
    load: onLoad,
    isDestroyed: () => false,
    isMinimized: () => false,
    restore() {},
    focus() {},
    resetZoom() {},
    insertCss: async (css) => send(current, { kind: "css", css }),
    listPrinters: async () => [],
    runScript: () => Promise.reject(new Error("The browser shell can't run a script in its page.")),
    capturePng: () => Promise.reject(new Error("The browser shell can't capture its page.")),
  };

  // `current` changes before the old socket is closed, so the old one's "close" event no longer
  // matches `current` and can't clear its successor. The first page to connect replaces nothing,
  // so no document is reported as left.
  function makeCurrent(socket: WebSocket | null): void {
    const previous = current;
    current = socket;
    previous?.close();
    if (previous) events.leavingDocument(`${site.origin}/`);
  }

  async function receive(socket: WebSocket, text: string): Promise<void> {
    const message = decodeMessage<PageMessage>(text);
    if (message.kind === "ready") {
      events.documentReady(message.url);
      events.loaded(message.url);
      return;
    }
    const respond = site.responders.get(message.channel);
    if (!respond) throw new Error(`Unknown channel ${message.channel}`);
    // A page that was replaced while its message was under way still gets its answer, but its
    // sender has no window.
    const sender = { window: socket === current ? window : null, isMainFrame: true, frameUrl: message.url };
    send(socket, { kind: "answer", id: message.id, envelope: await respond(sender, message.args) });
  }

  acceptSockets(site, (socket) => {
    makeCurrent(socket);
    // A message that can't be decoded, an unknown channel and a responder that rejects all end
    // here, and cost the page its connection.
    socket.on("message", (data) => receive(socket, data.toString()).catch(() => socket.terminate()));
    socket.on("error", () => socket.terminate());
    socket.on("close", () => socket === current && makeCurrent(null));
  });
  return window;
}

function acceptSockets({ server, origin, secret }: SocketSite, onSocket: (socket: WebSocket) => void): void {
  const sockets = new WebSocketServer({ noServer: true });
  server.on("upgrade", (request, connection, head) => {
    const { host, origin: pageOrigin } = request.headers;
    const isOwnPage = request.url === SOCKET_PATH && `http://${host}` === origin && pageOrigin === origin;
    if (isOwnPage && secret.isHeldBy(request)) {
      sockets.handleUpgrade(request, connection, head, onSocket);
    } else {
      // The refused connection may break while the 403 is being written, and an "error" event
      // without a listener would end the process.
      connection.on("error", () => connection.destroy());
      connection.end("HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n");
    }
  });
}

function send(socket: WebSocket | null, message: HostMessage): void {
  socket?.send(encodeMessage(message));
}
