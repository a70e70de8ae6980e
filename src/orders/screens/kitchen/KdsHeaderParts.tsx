/*
 * Supplies the kitchen header's two buttons and its notice banner. All three are drawn from props
 * alone and report a press to the screen, which holds the open sheet and the notice.
 */
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { HeaderAction } from "#src/ui/headers/HeaderButtons.tsx";
import { getKdsAlertSettingsSummary, type KdsAlertSettings } from "../../rules/kds/alertSettings.ts";
import styles from "./KdsHeaderParts.module.css";
import type { KdsNotice } from "./useKitchenAlerts.ts";

/**
 * The dot tells the cooks that tickets may be hidden by a filter, which an empty grid alone would
 * not show.
 */
export function KdsFilterButton({ filtering, onPress }: { filtering: boolean; onPress(): unknown }) {
  return (
    <HeaderAction accessibilityLabel="Filtros" onPress={onPress}>
      <Icon name="filter" size={18} stroke={2} />
      {filtering && <span className={styles.dot} />}
    </HeaderAction>
  );
}

/**
 * Reads the settings' summary out in the label, since the bell shows no more than on or off.
 */
export function KdsAlertButton({ settings, onPress }: { settings: KdsAlertSettings; onPress(): unknown }) {
  // React would write a false data attribute as "false", and a selector on its presence would
  // still match. With undefined the attribute is left out.
  return (
    <span className={styles.alerts} data-on={settings.enabled || undefined}>
      <HeaderAction
        accessibilityLabel={`Alertas KDS: ${getKdsAlertSettingsSummary(settings)}`}
        onPress={onPress}
      >
        <Icon name="bell" size={18} stroke={2} />
        {settings.enabled && <span className={styles.dot} />}
      </HeaderAction>
    </span>
  );
}

/**
 * It has no timer: it waits for a cook to look up. Its place in the header is always free, so that no ticket
 * moves under a finger.
 */
export function KdsNoticeBanner({ notice, onDismiss }: { notice: KdsNotice | null; onDismiss(): unknown }) {
  // The alert region stays mounted while empty, so a screen reader notices the text arriving in
  // it. The whole banner is the button, and the cross is just a sign.
  return (
    <div role="alert" className={styles.notice}>
      {notice && (
        <Pressable className={styles.banner} data-tone={notice.tone} onPress={onDismiss}>
          <Icon name={notice.tone === "danger" ? "warning" : "bell"} stroke={2} />
          <Text size={15} weight={700} lines={2} grow>
            {notice.message}
          </Text>
          <Icon name="close" size={18} />
        </Pressable>
      )}
    </div>
  );
}
