// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { DialogHost } from "./DialogHost.tsx";
import { showAlert } from "./dialogs.ts";

test("a message that comes while somebody is typing takes neither the next key nor the next tap", async () => {
  const { container } = await renderComponent(
    <>
      <input />
      <DialogHost />
    </>,
  );
  // Focus has to come first: the host checks for typing while it renders the dialog.
  container.querySelector("input")?.focus();
  // `void` discards the promise, which settles only when the dialog is answered; awaiting it would
  // hang the test.
  await act(async () => void showAlert("Comanda enviada", "Una impresora no respondió."));

  const button = document.querySelector("[role=alertdialog] button");
  expect(button?.textContent).toBe("Aceptar");
  // Without `data-autofocus` on the button, the modal focuses its own layer instead.
  expect(document.activeElement).not.toBe(button);
  expect(button?.closest("[style*='pointer-events: none']")).not.toBeNull();
});
