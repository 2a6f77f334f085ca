/*
 * Lays out a settings page: a header with Back, the title and an optional refresh button, then an
 * optional error, then the content. The header stays outside the scrolling part, and loading
 * replaces only the children, so going back, refreshing and reading the error remain possible
 * during a wait. The safe area is shared out: the header pads for the top and the sides, and the
 * Screen is given the edges below. It needs a navigation container around it.
 */
import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Button } from '../controls/button';
import { IconButton } from '../controls/icon-button';
import { BusyState } from '../feedback/states';
import { Screen } from '../layout/screen';
import { useInsets, useLayout } from '../layout/use-layout';
import { makeStyles, useDeviceTheme } from '../look/theme';
import { sizes, space } from '../look/tokens';
import { Text } from '../text/text';
import { InDeviceTheme } from './in-device-theme';

export interface SettingsParityShellProps {
  readonly title: string;
  readonly subtitle?: string;
  /** A wait stands in the content's place. */
  readonly loading?: boolean;
  /**
   * Null, undefined and an empty string all show nothing. It doesn't depend on loading, so an
   * error and the wait can be seen together.
   */
  readonly error?: string | null;
  /**
   * Without it there is no refresh button. The button isn't disabled while loading, so the caller
   * must cope with a second call during the first.
   */
  readonly onRefresh?: () => void;
  /**
   * Applies to the button in the header only; a back gesture or hardware key isn't held up here.
   */
  readonly backDisabled?: boolean;
  readonly children?: ReactNode;
}

/**
 * The top is left out because the header has already made room for it; with it the inset would be
 * counted twice.
 */
const BELOW_THE_HEADER = ['right', 'bottom', 'left'] as const;

/** The frame of a settings page. It scrolls its content, and everything in it follows the device's colour scheme. */
export function SettingsParityShell({
  title,
  subtitle,
  loading,
  error,
  onRefresh,
  backDisabled,
  children,
}: SettingsParityShellProps) {
  // This hook runs outside the InDeviceTheme that is drawn below, which reaches only the
  // components inside it. That is why the style sheet asks for the device's theme itself.
  const styles = useStyles();
  const navigation = useNavigation();
  const insets = useInsets();
  // The gutter is padding within the maximum width, so header and error add it twice to sizes.page
  // and their contents can still be as wide as the page. A short window drops the top margin,
  // lowers the header from 64 to 56 and keeps the smaller title even on a tablet.
  const { isTablet, isShort, gutter } = useLayout();
  // Goes on the outer view, so that the header inside is centred between the insets.
  const safeArea = { paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right };
  return (
    <InDeviceTheme>
      <View style={styles.page}>
        <View style={[safeArea, { marginTop: isShort ? 0 : gutter - space.sm }]}>
          <View
            style={[
              styles.header,
              isShort && styles.lowHeader,
              { maxWidth: sizes.page + 2 * gutter, paddingHorizontal: gutter },
            ]}
          >
            <IconButton
              icon="arrow-left"
              label="Back"
              disabled={backDisabled}
              onPress={() => navigation.goBack()}
              style={styles.back}
            />
            <View style={styles.titles}>
              <Text variant={isTablet && !isShort ? 'title' : 'heading'} aria-level={1}>
                {title}
              </Text>
              {subtitle ? (
                <Text variant="caption" style={styles.subtitle}>
                  {subtitle}
                </Text>
              ) : null}
            </View>
            {onRefresh &&
              (isTablet ? (
                <Button variant="secondary" icon="sync" label="Refresh" onPress={onRefresh} />
              ) : (
                <IconButton icon="sync" label="Refresh" onPress={onRefresh} />
              ))}
          </View>
        </View>
        {/* Outside the scrolling, so that it is seen wherever the button stands that caused it. */}
        {error ? (
          <View style={[styles.errorPlace, { maxWidth: sizes.page + 2 * gutter, paddingHorizontal: gutter }]}>
            <View style={styles.errorGround}>
              <Text role="alert" aria-live="assertive" tone="danger" style={styles.error}>
                {error}
              </Text>
            </View>
          </View>
        ) : null}
        <Screen edges={BELOW_THE_HEADER}>{loading ? <BusyState message="Loading..." /> : children}</Screen>
      </View>
    </InDeviceTheme>
  );
}

/**
 * The error and the ground beneath it need the same radius, or the ground's corners would show
 * behind the tint.
 */
const useStyles = makeStyles(
  (theme) => ({
    page: { flex: 1, backgroundColor: theme.bg },
    header: {
      width: '100%',
      alignSelf: 'center',
      flexDirection: 'row',
      alignItems: 'center',
      gap: space.sm,
      minHeight: 64,
      paddingVertical: space.xs,
    },
    lowHeader: { minHeight: 56 },
    back: { marginLeft: -space.md, marginRight: -space.xs },
    titles: { flex: 1 },
    subtitle: { color: theme.textSecondary },
    errorPlace: { width: '100%', alignSelf: 'center', paddingTop: space.md },
    // A translucent tint turns muddy on the page's grey.
    errorGround: { borderRadius: theme.radiusLg, backgroundColor: theme.surface },
    error: {
      paddingHorizontal: 14,
      paddingVertical: space.md,
      borderRadius: theme.radiusLg,
      borderWidth: 1,
      borderColor: theme.danger,
      backgroundColor: theme.dangerLight,
    },
  }),
  useDeviceTheme,
);
