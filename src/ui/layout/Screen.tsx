import type { CSSProperties, ReactNode } from "react";
import { cx } from "../classNames.ts";
import { type ColorRole, cssColor } from "../theme/tokens.ts";
import { useModuleWidthStyle } from "./EmbeddedModule.tsx";
import { KeyboardAvoider } from "./KeyboardAvoider.tsx";
import { TABLET_CONTENT_MAX_WIDTH } from "./metrics.ts";
import styles from "./Screen.module.css";
import edges from "./scrollEdges.module.css";

interface ScreenProps {
  /** Stays in place above the body. */
  header?: ReactNode;
  /** Stays in place below the body. */
  footer?: ReactNode;
  /** False gives a body of fixed height whose children scroll by themselves. */
  scroll?: boolean;
  /** Centres the content on wide windows; "module" is the width of an admin module. */
  maxWidth?: number | "module";
  /** Centres the body's children in the free height. */
  centered?: boolean;
  gap?: number;
  background?: ColorRole;
  children?: ReactNode;
}

/** The scaffold of every screen. The body scrolls across the whole width, however narrow its content. */
export function Screen({
  header,
  footer,
  scroll = true,
  maxWidth,
  centered,
  gap,
  background,
  children,
}: ScreenProps) {
  const capped = useModuleWidthStyle(maxWidth === "module" ? TABLET_CONTENT_MAX_WIDTH : maxWidth);
  const width: CSSProperties = maxWidth === undefined ? {} : capped;
  return (
    <KeyboardAvoider className={styles.screen} style={{ background: cssColor(background) }}>
      {header && (
        <div className={styles.header} style={width}>
          {header}
        </div>
      )}
      <div className={scroll ? cx(styles.scrolling, edges.ruledOnceScrolled) : styles.fixed}>
        <div className={cx(styles.content, centered && styles.centered)} style={{ ...width, gap }}>
          {children}
        </div>
      </div>
      {footer && (
        <div className={styles.footerBar}>
          <div className={styles.footer} style={width}>
            {footer}
          </div>
        </div>
      )}
    </KeyboardAvoider>
  );
}
