/*
 * Supplies the shared frame for strips of incoming table requests: a titled panel that sorts items
 * into groups, a card for one request, and a button that shows when it is busy. The panel doesn't
 * draw items itself but calls its `children` function with each item and the group it fell into.
 * The caller usually answers with a card, passing the group on so that the badge matches. Nothing
 * here holds state.
 */
import type { ReactNode } from "react";
import type { TableRequest } from "#src/customers/rules/tableRequests.ts";
import { Button } from "#src/ui/controls/Button.tsx";
import { Icon, type IconName } from "#src/ui/display/Icon.tsx";
import { Pill } from "#src/ui/display/Pill.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import {
  groupRealtimeItems,
  REALTIME_BUCKETS,
  type RealtimeBucket,
  type RealtimeItem,
  requestTableLabel,
} from "../../../rules/floor/realtimeActivity.ts";
import styles from "./ActivityPanel.module.css";

/**
 * Generic so that the `children` function receives the caller's own item type, with its extra
 * fields, and not just what grouping needs.
 */
interface ActivityPanelProps<Item> {
  title: string;
  summary: string;
  icon: IconName;
  tone: "warning" | "accent";
  /**
   * Shown above the groups and announced as an alert; the items stay visible beneath it. Null
   * shows nothing.
   */
  error: string | null;
  items: readonly Item[];
  /**
   * Decides, together with the items, how they are grouped; null is accepted when there is no
   * current user.
   */
  currentUserId: string | null;
  /**
   * Called once per item of a group. The results form an array, so the returned element must carry
   * its own `key`.
   */
  children(item: Item, bucket: RealtimeBucket): ReactNode;
}

/** The groups share one strip, so that the panel takes the height of one card from the tables. */
export function ActivityPanel<Item extends RealtimeItem>(props: ActivityPanelProps<Item>) {
  const { title, summary, icon, tone, error, items, currentUserId, children } = props;
  return (
    <section aria-label={title} className={styles.panel} data-tone={tone}>
      <Row>
        <Icon name={icon} color="var(--tone-text)" stroke={2} />
        <Text as="h2" size={15} weight={700} lines={1}>
          {title}
        </Text>
        <Muted style={{ flex: "none" }}>{summary}</Muted>
      </Row>
      {error && (
        <Text size={13} color="danger" role="alert">
          {error}
        </Text>
      )}
      <Row scroll gap={16} align="stretch" className={styles.groups}>
        {groupRealtimeItems(items, currentUserId).map((group) => (
          <Stack as="section" key={group.key} aria-label={group.title} gap={4} className={styles.group}>
            <Muted as="h3" size={10.5} weight={700} className={styles.upperCase}>
              {group.title}
            </Muted>
            <Row grow align="stretch">
              {group.items.map((item) => children(item, group.key))}
            </Row>
          </Stack>
        ))}
      </Row>
    </section>
  );
}

interface ActivityCardProps {
  request: TableRequest;
  bucket: RealtimeBucket;
  /**
   * Preferred width in pixels, capped at the container's width less 20. At 294, a container 300
   * wide gives a card of 280, and one 400 wide leaves it at 294.
   */
  width: number;
  highlighted: boolean;
  actions: ReactNode;
  children: ReactNode;
}

/**
 * Badge text and tone are looked up from the bucket, while `highlighted` is left to the caller and
 * only sets a data attribute for the stylesheet.
 */
export function ActivityCard({ request, bucket, width, highlighted, actions, children }: ActivityCardProps) {
  const label = requestTableLabel(request);
  const { badge, tone } = REALTIME_BUCKETS[bucket];
  return (
    <article
      aria-label={label}
      className={styles.card}
      data-highlighted={highlighted}
      style={{ width: `min(${width}px, 100cqi - 20px)` }}
    >
      <Row>
        <Text weight={700} lines={1} grow>
          {label}
        </Text>
        <span className={styles.badge}>
          <Pill tone={tone} textStyle={{ textTransform: "uppercase", fontSize: "var(--text-10-5)" }}>
            {badge}
          </Pill>
        </span>
      </Row>
      <Stack gap={2} grow>
        {children}
      </Stack>
      <Row equal>{actions}</Row>
    </article>
  );
}

interface ActivityButtonProps {
  label: string;
  variant: "secondary" | "ink";
  busy: boolean;
  onPress(): unknown;
}

/**
 * While busy, the label gives way to dots and the button is disabled, so a second tap can't start
 * the same action again.
 */
export function ActivityButton({ label, busy, ...props }: ActivityButtonProps) {
  return <Button {...props} size="sm" label={busy ? "..." : label} disabled={busy} />;
}
