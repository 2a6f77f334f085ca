/*
 * Fills a place that has no content yet, either during a wait or because there is nothing to show.
 * Both states share a style that grows into the free height of their parent and centres what they
 * hold.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { IconName } from '../icons/icon-paths';
import { IconTile } from '../icons/icon-tile';
import { space } from '../look/tokens';
import type { Tone } from '../look/tone';
import { Text } from '../text/text';
import { Spinner } from './spinner';

/** For a wait that is too long for a busy button: says what is happening. */
export function BusyState({ message }: { readonly message?: string }) {
  // The spinner is hidden from screen readers, so the message alone is announced. Only a missing
  // message gets the default; an empty one stays empty.
  return (
    <View role="status" aria-live="polite" style={styles.state}>
      <Spinner large />
      <Text tone="muted" align="center">
        {message ?? 'Loading…'}
      </Text>
    </View>
  );
}

export interface EmptyStateProps {
  readonly title: string;
  /** What to do first. */
  readonly message?: string;
  readonly icon?: IconName;
  readonly tone?: Tone;
  /** The way on: a button or two. */
  readonly children?: ReactNode;
}

export function EmptyState({ title, message, icon, tone = 'muted', children }: EmptyStateProps) {
  // The children stand outside `words`, so the 380 limit on line length doesn't narrow them.
  return (
    <View style={styles.state}>
      {icon && <IconTile name={icon} tone={tone} size={56} />}
      <View style={styles.words}>
        <Text variant="subheading" align="center">
          {title}
        </Text>
        {message ? (
          <Text tone="muted" align="center">
            {message}
          </Text>
        ) : null}
      </View>
      {children}
    </View>
  );
}

/**
 * `words` needs its full width because the centring parent would otherwise shrink it to its text.
 */
const styles = StyleSheet.create({
  state: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.lg, padding: space.xl },
  words: { width: '100%', maxWidth: 380, gap: space.xs },
});
