import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { onTestFinished } from "vitest";

Reflect.set(globalThis, "IS_REACT_ACT_ENVIRONMENT", true);

/** Mounts into the document until the test ends. The test file needs `@vitest-environment happy-dom`. */
export async function renderComponent(element: ReactNode) {
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container, { onCaughtError: () => {} });
  const rerender = (next: ReactNode) => act(async () => root.render(next));
  onTestFinished(async () => {
    await act(async () => root.unmount());
    container.remove();
  });
  await rerender(element);
  return { container, rerender };
}
