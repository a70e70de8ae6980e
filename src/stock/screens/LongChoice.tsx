import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import type { ChoiceProps } from "#src/ui/fields/options.ts";
import styles from "./stock.module.css";

/** Chips for a whole storeroom: they scroll by themselves, so that the fields below stay in reach. */
export function LongChoice(props: Omit<ChoiceProps<string>, "label" | "error">) {
  return (
    <div ref={scrollToChosen} className={styles.longChoice}>
      <ChoiceChips {...props} />
    </div>
  );
}

/** A sheet is laid out only once it has opened, which is after its content has mounted. */
function scrollToChosen(box: HTMLDivElement | null): void {
  requestAnimationFrame(() => {
    const chosen = box?.querySelector<HTMLElement>("[aria-pressed=true]");
    if (box && chosen) box.scrollTop = chosen.offsetTop - chosen.offsetHeight;
  });
}
