export type GlobalErrorHandler = (error: unknown, isFatal?: boolean) => void;

export interface GlobalErrorHook {
  getGlobalHandler?(): GlobalErrorHandler | undefined;
  setGlobalHandler?(handler: GlobalErrorHandler): void;
}

let handler: GlobalErrorHandler | undefined;

/** Also for errors that a boundary caught, which never reach the window. */
export function raiseGlobalError(error: unknown, isFatal = false): void {
  handler?.(error, isFatal);
}

const onError = (event: ErrorEvent) => raiseGlobalError(event.error ?? event.message);
const onRejection = (event: PromiseRejectionEvent) => raiseGlobalError(event.reason);

/** The page's uncaught errors and rejections, as one replaceable handler. The console still shows them. */
export const pageErrorHook: GlobalErrorHook = {
  getGlobalHandler: () => handler,
  setGlobalHandler(next) {
    handler = next;
    window.addEventListener("error", onError);
    window.addEventListener("unhandledrejection", onRejection);
  },
};
