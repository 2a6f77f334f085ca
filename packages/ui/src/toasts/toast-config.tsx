/*
 * Draws the card for each type of toast. A host picks the renderer by the toast's type and hands
 * it the two texts; each renderer ends in the same ToastCard and differs in theme, icon, accent
 * and line limit. The error's renderer goes through a component of its own, in which a hook can
 * read the device's theme.
 */
import { lightNativeTheme, type NativeTheme } from '@brivel/core';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from '../icons/icon';
import type { IconName } from '../icons/icon-paths';
import { isDarkTheme, shadowOf, useDeviceTheme } from '../look/theme';
import { space } from '../look/tokens';
import { Text } from '../text/text';
import type { ToastRequest, ToastType } from './toast-store';

type ToastLines = Pick<ToastRequest, 'text1' | 'text2'>;

/**
 * Keyed by every ToastType, so a new type doesn't compile until it has a renderer here.
 */
export type ToastConfig = Readonly<Record<ToastType, (lines: ToastLines) => ReactNode>>;

interface ToastCardProps extends ToastLines {
  readonly theme: NativeTheme;
  readonly icon: IconName;
  /**
   * Colours both the stripe at the edge and the icon.
   */
  readonly accent: string;
  readonly textColor?: string;
  readonly borderColor?: string;
  /**
   * Left out, the content has no background of its own and the card's surface shows.
   */
  readonly tint?: string;
  /**
   * Holds for text1 only; text2 wraps freely. Left out, as for an error, text1 has no limit
   * either.
   */
  readonly maxLines?: number;
}

function ToastCard({
  text1,
  text2,
  theme,
  icon,
  accent,
  textColor = theme.text,
  borderColor = theme.border,
  tint,
  maxLines,
}: ToastCardProps) {
  return (
    // A tint is translucent, so it lies on a surface: the screen must not shine through the words.
    <View
      style={[styles.card, { backgroundColor: theme.surface, borderColor, boxShadow: shadowOf(theme, 'floating') }]}
    >
      <View style={[styles.stripe, { backgroundColor: accent }]} />
      <View style={[styles.content, { backgroundColor: tint }]}>
        <Icon name={icon} color={accent} size={24} strokeWidth={2} />
        <View style={styles.words}>
          <Text variant="strong" numberOfLines={maxLines} style={{ color: textColor }}>
            {text1}
          </Text>
          {text2 ? (
            <Text variant="caption" style={{ color: theme.textSecondary }}>
              {text2}
            </Text>
          ) : null}
        </View>
      </View>
    </View>
  );
}

function ErrorToast(lines: ToastLines) {
  const theme = useDeviceTheme();
  // Pale red on the dark theme and deep red on the light one, in place of the theme.text that
  // ToastCard falls back to.
  const textColor = isDarkTheme(theme) ? '#ff9aa5' : '#9f1d2c';
  return (
    <ToastCard
      {...lines}
      theme={theme}
      icon="error"
      accent={theme.danger}
      borderColor={theme.danger}
      tint={theme.dangerLight}
      textColor={textColor}
    />
  );
}

const light = lightNativeTheme;

/** How each type of toast is drawn. Only an error follows the device's colour scheme, and only it is never cut. */
export const brivelToastConfig: ToastConfig = {
  success: (lines) => <ToastCard {...lines} theme={light} icon="success" accent={light.success} maxLines={6} />,
  error: (lines) => <ErrorToast {...lines} />,
  info: (lines) => <ToastCard {...lines} theme={light} icon="info" accent={light.info} maxLines={6} />,
  brivelWarning: (lines) => <ToastCard {...lines} theme={light} icon="warning" accent={light.warning} maxLines={8} />,
};

const styles = StyleSheet.create({
  card: { minHeight: 64, flexDirection: 'row', overflow: 'hidden', borderRadius: 14, borderWidth: 1 },
  stripe: { width: 5 },
  content: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: 14,
    paddingVertical: space.md,
  },
  words: { flex: 1 },
});
