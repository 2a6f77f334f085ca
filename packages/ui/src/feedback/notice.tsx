import { withOpacity } from '@brivel/core';
import type { ReactNode } from 'react';
import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';
import { Icon } from '../icons/icon';
import { useTheme } from '../look/theme';
import { space } from '../look/tokens';
import { toneColor, toneTint } from '../look/tone';
import { Text } from '../text/text';

const TONES = { info: 'primary', success: 'success', warning: 'warning', error: 'danger' } as const;

export interface NoticeProps {
  readonly kind?: keyof typeof TONES;
  readonly title?: string;
  readonly message?: string | null;
  /** More below the message: links, a button. */
  readonly children?: ReactNode;
  readonly style?: StyleProp<ViewStyle>;
}

/** A message that stays, beside what it is about. With nothing to say it draws nothing. */
export function Notice({ kind = 'info', title, message, children, style }: NoticeProps) {
  const theme = useTheme();
  if (!title && !message && !children) return null;
  const tone = TONES[kind];
  const borderColor = withOpacity(toneColor(theme, tone), 0.22);
  const isUrgent = kind === 'error';
  return (
    <View
      role={isUrgent ? 'alert' : 'status'}
      aria-live={isUrgent ? 'assertive' : 'polite'}
      style={[styles.notice, { backgroundColor: theme.surface, borderColor }, style]}
    >
      {/* A translucent tint turns muddy on the screen's grey, so it lies on a surface. */}
      <View style={[StyleSheet.absoluteFill, { backgroundColor: toneTint(theme, tone) }]} />
      <Icon name={kind} tone={tone} />
      <View style={styles.words}>
        {title ? <Text variant="strong">{title}</Text> : null}
        {message ? <Text>{message}</Text> : null}
        {children}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: space.md,
    overflow: 'hidden',
    borderRadius: 12,
    borderWidth: 1,
  },
  words: { flex: 1, gap: 2 },
});
