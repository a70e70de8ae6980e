/*
 * Shows a floating button that opens a panel of order options and navigates to the chosen one.
 * Opening mounts a modal with a backdrop, the panel and a second button at the same offset, so the
 * first seems to turn into a close button. One open flag is the only state, and every way out
 * clears it.
 */
import { useState } from "react";
import { type NewOrderOption, routeForNewOrder } from "#src/orders/screens/service/newOrder.ts";
import { cx } from "#src/ui/classNames.ts";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { IconTile } from "#src/ui/display/IconTile.tsx";
import { Muted, Text } from "#src/ui/display/Text.tsx";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { Modal } from "#src/ui/overlays/Modal.tsx";
import styles from "./NewOrderFab.module.css";

export const FAB_SIZE = 56;
/**
 * Space between the button and the panel: with a bottomOffset of 40, the panel starts 40 + 56 + 18
 * = 114 px from the bottom.
 */
const PANEL_GAP = 18;
/**
 * Shared by the backdrop and the open button, which do the same. The backdrop is out of the tab
 * order, so the keyboard stops at only one of them.
 */
const CLOSE_LABEL = "Cerrar nueva orden";

interface NewOrderFabProps {
  options: readonly NewOrderOption[];
  /** From the bottom of the window to the bottom of the button. */
  bottomOffset: number;
}

export function NewOrderFab({ options, bottomOffset }: NewOrderFabProps) {
  const [open, setOpen] = useState(false);
  // Stands after useState, because hooks must run in the same order on every render. A role
  // without options, such as "kitchen", gets no button.
  if (options.length === 0) return null;

  const close = () => setOpen(false);

  function start({ action }: NewOrderOption): void {
    // The tab bar can stay mounted through the navigation, so without this the panel would remain
    // open over the next screen.
    close();
    router.push(routeForNewOrder(action));
  }

  return (
    <>
      <Fab bottom={bottomOffset} onPress={() => setOpen(true)} />
      {open && (
        <Modal accessibilityLabel="Nueva orden" onClose={close}>
          <button
            type="button"
            tabIndex={-1}
            aria-label={CLOSE_LABEL}
            className={styles.backdrop}
            onClick={close}
          />
          <div className={styles.panel} style={{ bottom: bottomOffset + FAB_SIZE + PANEL_GAP }}>
            {options.map((option) => (
              <OptionRow key={option.action} option={option} onPress={() => start(option)} />
            ))}
          </div>
          <Fab open bottom={bottomOffset} onPress={close} />
        </Modal>
      )}
    </>
  );
}

/**
 * The size is set inline from FAB_SIZE, so that it agrees with the offsets computed here and in
 * the tab bar.
 */
function Fab({ open, bottom, onPress }: { open?: boolean; bottom: number; onPress(): void }) {
  return (
    <Pressable
      className={cx(styles.fab, open && styles.open)}
      style={{ bottom, width: FAB_SIZE, height: FAB_SIZE }}
      accessibilityLabel={open ? CLOSE_LABEL : "Nueva orden"}
      onPress={onPress}
    >
      <Icon name="plus" size={24} stroke={2.4} />
    </Pressable>
  );
}

/**
 * The whole row is one press target; closing the panel and navigating are left to the caller.
 */
function OptionRow({ option, onPress }: { option: NewOrderOption; onPress(): void }) {
  return (
    <Pressable
      className={styles.option}
      accessibilityLabel={`Nueva orden: ${option.title}`}
      onPress={onPress}
    >
      <IconTile name={option.icon} size={38} />
      <Stack as="span" gap={0} grow>
        <Text size={13.5} weight={700}>
          {option.title}
        </Text>
        <Muted size={12}>{option.description}</Muted>
      </Stack>
      <Icon name="chev" size={15} color="ink3" stroke={2} />
    </Pressable>
  );
}
