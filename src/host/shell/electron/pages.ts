/*
 * Gives the application's pages an origin of their own and sets the rules of the default session.
 * `registerOrigin` must run before Electron is ready, while serving and the session's rules have
 * to wait until it is. Requests from pages come in through `handle`, which describes the sender
 * and leaves the verdict to the host.
 */
import { app, ipcMain, protocol, session } from "electron";
import type { ShellPages } from "../desktopShell.ts";
import { shellWindowOf } from "./appWindow.ts";

const APP_SCHEME = "app";
const APP_ORIGIN = `${APP_SCHEME}://pos`;

export const electronPages: ShellPages = {
  origin: APP_ORIGIN,

  registerOrigin() {
    // `standard` gives the scheme real origins and relative addresses; `secure` opens the web
    // features reserved for secure contexts.
    const privileges = {
      standard: true,
      secure: true,
      supportFetchAPI: true,
      corsEnabled: true,
      stream: true,
    };
    protocol.registerSchemesAsPrivileged([{ scheme: APP_SCHEME, privileges }]);
  },

  serve: (respond) => protocol.handle(APP_SCHEME, (request) => respond(request.url)),

  refuseEmbeddedViews() {
    app.on("web-contents-created", (_event, contents) => {
      contents.on("will-attach-webview", (event) => event.preventDefault());
    });
  },

  setPermissionRule(isGranted) {
    session.defaultSession.setPermissionRequestHandler((_contents, permission, decide, { requestingUrl }) =>
      decide(isGranted(permission, requestingUrl)),
    );
  },

  rewriteHeaders(urlPattern, rewriter) {
    const { webRequest } = session.defaultSession;
    const filter = { urls: [urlPattern] };
    // Electron keeps one listener for each of these events in a session, so a second call of
    // `rewriteHeaders` replaces the first, whatever its pattern.
    webRequest.onBeforeSendHeaders(filter, ({ requestHeaders }, proceed) =>
      proceed({ requestHeaders: rewriter.request(requestHeaders) }),
    );
    webRequest.onHeadersReceived(filter, ({ method, responseHeaders = {} }, proceed) =>
      proceed(rewriter.response(method, responseHeaders)),
    );
  },

  handle(channel, respond) {
    ipcMain.handle(channel, ({ sender, senderFrame }, ...args: unknown[]) => {
      // `senderFrame` is null once the frame has gone, and such a request counts as not coming
      // from the main frame.
      const isMainFrame = senderFrame !== null && senderFrame === sender.mainFrame;
      return respond({ window: shellWindowOf(sender), isMainFrame, frameUrl: senderFrame?.url }, args);
    });
  },
};
