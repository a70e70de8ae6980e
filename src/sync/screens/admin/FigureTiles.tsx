import { MetricTile } from "#src/ui/display/Figures.tsx";
import { Text } from "#src/ui/display/Text.tsx";
import { Grid } from "#src/ui/layout/Stack.tsx";

/** One tile for each caption. A moment is drawn smaller than a count, to fit the same tile. */
export function FigureTiles({ figures }: { figures: Record<string, string | number> }) {
  return (
    <Grid minWidth={160} gap={8}>
      {Object.entries(figures).map(([label, value]) => (
        <MetricTile
          key={label}
          label={<span style={{ textTransform: "uppercase" }}>{label}</span>}
          value={typeof value === "number" ? value : <Text weight={700}>{value}</Text>}
        />
      ))}
    </Grid>
  );
}
