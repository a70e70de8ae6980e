import type { ReactNode } from "react";
import { Display, Muted } from "../display/Text.tsx";
import { useIsEmbeddedModule } from "../layout/EmbeddedModule.tsx";
import { Row, Stack } from "../layout/Stack.tsx";
import { goBackOr, router } from "../navigation/router.ts";
import { BackChip } from "./HeaderButtons.tsx";
import styles from "./Headers.module.css";

interface HeaderProps {
  title: string;
  subtitle?: ReactNode;
  right?: ReactNode;
}

interface TitlesProps extends HeaderProps {
  size: number;
  subtitleSize: number;
  lines?: number;
}

function Titles({ title, subtitle, right, size, subtitleSize, lines }: TitlesProps) {
  // A title that is never cut keeps its words whole: what doesn't fit beside it goes below.
  const titleWidth = lines === undefined ? "min-content" : undefined;
  return (
    <Row wrap grow gap={12} align="start">
      <Stack gap={0} grow style={{ minWidth: titleWidth }}>
        <Display as="h1" size={size} lines={lines} style={{ paddingBlock: 3 }}>
          {title}
        </Display>
        {subtitle && <Muted size={subtitleSize}>{subtitle}</Muted>}
      </Stack>
      {right && (
        <Row wrap style={{ minHeight: 38 }}>
          {right}
        </Row>
      )}
    </Row>
  );
}

/** The header of a tab screen. */
export function ScreenHeader({ size = 28, ...props }: HeaderProps & { size?: number }) {
  return <Titles {...props} size={size} subtitleSize={13} />;
}

interface ModuleHeaderProps extends HeaderProps {
  backLabel?: string;
  /** By default goes back, or to the More tab. */
  onBack?: () => unknown;
  /** A sub-view is open, so there is somewhere to go back to even when embedded. */
  subViewBack?: boolean;
}

const backToMore = () => goBackOr(router, "/(tabs)/more");

/** The header of an admin module or a pushed screen. */
export function ModuleHeader({
  backLabel = "Más",
  onBack = backToMore,
  subViewBack,
  ...props
}: ModuleHeaderProps) {
  const embedded = useIsEmbeddedModule();
  return (
    <Stack gap={8} className={styles.module}>
      {(!embedded || subViewBack) && <BackChip label={backLabel} onPress={onBack} />}
      <Titles {...props} size={26} subtitleSize={12.5} lines={1} />
    </Stack>
  );
}
