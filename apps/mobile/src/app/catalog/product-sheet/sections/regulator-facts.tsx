import { Grid, makeStyles, Row, space, Text, useLayout } from '@brivel/ui';
import { View } from 'react-native';
import type { RegulatorRow } from '../regulator-rows';
import { CompactProductSection } from './section';

interface RowsProps {
  readonly rows: readonly RegulatorRow[];
}

function Fact({ label, value }: RegulatorRow) {
  return (
    <>
      <Text variant="caption" tone="muted">
        {label}
      </Text>
      <Text variant="strong" selectable>
        {value}
      </Text>
    </>
  );
}

export function KeyFacts({ rows }: RowsProps) {
  const styles = useStyles();
  const facts = rows.filter((row) => row.isKeyFact);
  if (facts.length === 0) return null;
  return (
    <Row wrap align="stretch">
      {facts.map((row) => (
        <View key={row.label} style={styles.tile}>
          <Fact {...row} />
        </View>
      ))}
    </Row>
  );
}

export function InventoryDetails({ rows }: RowsProps) {
  const { isTablet } = useLayout();
  if (rows.length === 0) return null;
  return (
    <CompactProductSection title="Full product & inventory details">
      <Grid columns={isTablet ? 3 : 2}>
        {rows.map((row) => (
          <Fact key={row.label} {...row} />
        ))}
      </Grid>
    </CompactProductSection>
  );
}

const useStyles = makeStyles((theme) => ({
  tile: {
    flexGrow: 1,
    maxWidth: '100%',
    paddingHorizontal: space.md,
    paddingVertical: space.sm,
    borderRadius: 12,
    backgroundColor: theme.bg,
  },
}));
