import type { ActionNotice } from "#src/lib/actionNotice.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import styles from "./PinnedNotice.module.css";

/** Stays in view however far down the page the button that caused it is. */
export function PinnedNotice({ notice }: { notice: ActionNotice | null }) {
  if (!notice) return null;
  return (
    <div className={styles.pinned}>
      <Notice tone={notice.tone}>{notice.text}</Notice>
    </div>
  );
}
