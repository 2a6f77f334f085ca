/*
 * Lays out one piece of device work as a card, with an icon on the left and a strong title above
 * whatever lines the caller passes as children.
 */
import { Card, Icon, type IconName, Row, space, Stack, Text, type Tone } from '@brivel/ui';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

interface WorkEntryProps {
  readonly icon: IconName;
  /**
   * Colours the icon alone; the title and children keep their own tones.
   */
  readonly tone?: Tone;
  readonly title: string;
  readonly children: ReactNode;
}

export function WorkEntry({ icon, tone = 'muted', title, children }: WorkEntryProps) {
  return (
    <Card style={styles.card}>
      <Row gap="md" align="flex-start">
        <Icon name={icon} tone={tone} />
        <Stack gap="xs" grow>
          <Text variant="strong" tabular>
            {title}
          </Text>
          {children}
        </Stack>
      </Row>
    </Card>
  );
}

const styles = StyleSheet.create({ card: { paddingHorizontal: space.lg, paddingVertical: space.md } });
