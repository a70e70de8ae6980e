/*
 * Shows the branch name and the state of the shift as two pills. A null or empty name leaves its
 * pill out, while the shift's pill stays: a null opening time reads "Sin turno", and any other is
 * formatted as a time.
 */
import { formatTime } from "#src/lib/dates.ts";
import { cx } from "#src/ui/classNames.ts";
import { Icon } from "#src/ui/display/Icon.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import styles from "./BranchPills.module.css";
import type { Floor } from "./loadFloor.ts";

export function BranchPills({ branchName, shiftOpenedAt }: Pick<Floor, "branchName" | "shiftOpenedAt">) {
  return (
    <div className={styles.pills}>
      {branchName && (
        <span className={cx(styles.pill, styles.branch)}>
          <Icon name="store" size={17} color="ink3" />
          <Text lines={1}>{branchName}</Text>
        </span>
      )}
      <span className={styles.pill}>
        <span className={styles.dot} data-open={shiftOpenedAt !== null} />
        {shiftOpenedAt === null ? "Sin turno" : `Turno abierto · ${formatTime(shiftOpenedAt)}`}
      </span>
    </div>
  );
}
