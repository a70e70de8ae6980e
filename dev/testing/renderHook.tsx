import { FocusContext } from "#src/ui/navigation/screenHooks.ts";
import { renderComponent } from "./renderComponent.ts";

/** Mounts a hook in a screen whose focus the test controls. */
export async function renderHook<Result>(useHook: () => Result) {
  let latest: Result;
  function Probe() {
    latest = useHook();
    return null;
  }
  const screen = (focused: boolean) => (
    <FocusContext value={focused}>
      <Probe />
    </FocusContext>
  );
  const { rerender } = await renderComponent(screen(true));
  return { current: () => latest, redraw: (focused = true) => rerender(screen(focused)) };
}
