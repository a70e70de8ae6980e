// @vitest-environment happy-dom
import { act } from "react";
import { expect, it, vi } from "vitest";
import { renderComponent } from "#dev/testing/renderComponent.ts";
import { Button } from "../controls/Button.tsx";
import { SearchField, TextField } from "../fields/TextField.tsx";
import { AdaptiveSheet } from "./AdaptiveSheet.tsx";

const ignore = () => {};

// Columns: the case, the selector of the control touched, whether the backdrop then closes the
// sheet, and `onSubmit`. "nothing" matches no element, so no event is sent.
it.each<[string, string, boolean, (() => void) | undefined]>([
  ["a form that nobody has touched", "nothing", true, ignore],
  ["a typed address", "textarea", false, undefined],
  ["a choice in a form", "button", false, ignore],
  ["a choice where there is nothing to submit", "button", true, undefined],
  ["a search", "input", true, ignore],
])("a tap beside %s closes the sheet or leaves it alone", async (_, touched, closes, onSubmit) => {
  const onClose = vi.fn();
  await renderComponent(
    <AdaptiveSheet title="Nueva entrega" onClose={onClose} onSubmit={onSubmit}>
      <SearchField value="" onChangeText={ignore} />
      <TextField multiline label="Dirección" value="" onChangeText={ignore} />
      <Button label="Domicilio" />
    </AdaptiveSheet>,
  );
  // With no footer the header shows its X, which comes before the content; a bare `button` would
  // find it and call `onClose` directly.
  const control = document.querySelector(`dialog form ${touched}:not([aria-label=Cerrar])`);
  await act(async () => {
    if (control?.matches("button")) control.dispatchEvent(new MouseEvent("click", { bubbles: true }));
    else control?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  // The backdrop is rendered ahead of the form, so it is the first hidden element found. The touch
  // has its own `act`, so it is handled before this tap.
  await act(async () => document.querySelector<HTMLElement>("dialog [aria-hidden]")?.click());
  expect(onClose).toHaveBeenCalledTimes(closes ? 1 : 0);
});
