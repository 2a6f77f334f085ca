import type { GuideDefinition } from '@brivel/records';
import { Card, Icon, IconTile, Row, space, Stack, Text, type IconName } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { useHelpWords } from './help-words';

/** By the area with which a guide's id begins. */
const ICONS: Readonly<Record<string, IconName>> = {
  store: 'store',
  payments: 'card',
  printer: 'printer',
  drawer: 'drawer',
  scanner: 'scanner',
  scale: 'scale',
  catalog: 'tag',
  orders: 'receipt',
  sync: 'sync',
  restaurant: 'kitchen',
  retail: 'bag',
  cannabis: 'leaf',
  ai: 'sparkle',
};

interface GuideCardProps {
  readonly guide: GuideDefinition;
  readonly isBegun: boolean;
  readonly onPress: () => void;
}

export function GuideCard({ guide, isBegun, onPress }: GuideCardProps) {
  const { copy, text } = useHelpWords();
  const isSetup = guide.mode === 'SETUP';
  return (
    <Card onPress={onPress} style={styles.card}>
      <IconTile name={ICONS[guide.id.split('.')[0] ?? ''] ?? 'book'} tone={isSetup ? 'primary' : 'warning'} size={44} />
      <Stack gap="xs" grow>
        <Text variant="eyebrow" tone="muted">
          {guide.category}
        </Text>
        <Text variant="subheading">{text(guide.title)}</Text>
        <Text tone="muted">{text(guide.summary)}</Text>
        <Row gap="xs" style={styles.link}>
          <Text variant="strong" tone="primary">
            {copy(isBegun ? 'resume' : isSetup ? 'setup' : 'troubleshoot')}
          </Text>
          <Icon name="chevron-right" tone="primary" />
        </Row>
      </Stack>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { flexGrow: 1, flexDirection: 'row', padding: space.lg },
  link: { marginTop: 'auto', paddingTop: space.xs },
});
