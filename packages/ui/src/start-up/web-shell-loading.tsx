import { nativeThemes } from '@brivel/core';
import { useCallback, useEffect, useState } from 'react';
import { Animated, Easing, StatusBar, StyleSheet, View } from 'react-native';
import { Button } from '../controls/button';
import { Row } from '../layout/stack';
import { useInsets } from '../layout/use-layout';
import { prefersReducedMotion, useNativeDriver } from '../look/platform-look';
import { ThemeScope } from '../look/theme';
import { space } from '../look/tokens';
import { Text } from '../text/text';
import { getAndroidContentTopInset, getAndroidNavigationBarBottomInset } from './android-insets';
import { BrivelLogo } from './brivel-logo';

export const ANDROID_STARTUP_BACKGROUND = '#252A2B';

const SLOW_AFTER_MS = 20_000;
const SLIDE_MS = 1400;
const SLIDE_DISTANCE = 66;

export interface WebShellLoadingProps {
  /** Lies over its siblings and fills their parent. */
  readonly document?: boolean;
  /** Keeps clear of the system's bars. */
  readonly safeArea?: boolean;
  readonly message?: string;
  /** These are offered only once the wait has grown long. */
  readonly onRetry?: () => void;
  readonly onShowDetails?: () => void;
  readonly onUseOfflineRegister?: () => void;
}

/** The full-screen cover that staff see in place of half-built screens. */
export function WebShellLoading({ document, safeArea, message, ...ways }: WebShellLoadingProps) {
  const { onRetry, onShowDetails, onUseOfflineRegister } = ways;
  const insets = useInsets();
  const [logoSettled, setLogoSettled] = useState(false);
  const [isSlow, setSlow] = useState(false);
  // The browser's image view loads anew whenever this handler changes.
  const onLogoSettled = useCallback(() => setLogoSettled(true), []);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);

  const label = message ?? 'Loading Brivel';
  const padding = safeArea && {
    paddingTop: getAndroidContentTopInset(insets.top) + space.xl,
    paddingBottom: getAndroidNavigationBarBottomInset(insets.bottom) + space.xl,
  };
  return (
    <ThemeScope theme={nativeThemes.dark}>
      <View
        aria-label={label}
        aria-busy
        aria-live="polite"
        style={[styles.cover, document && styles.overSiblings, padding]}
      >
        <StatusBar barStyle="light-content" backgroundColor={ANDROID_STARTUP_BACKGROUND} />
        <View aria-hidden={!logoSettled} style={[styles.block, !logoSettled && styles.unseen]}>
          <BrivelLogo width={112} fadeDuration={0} onLoadEnd={onLogoSettled} />
          <Text role="progressbar" aria-label={label} tone="muted" align="center">
            {label}
          </Text>
          <ProgressTrack />
        </View>
        {isSlow && (onRetry || onShowDetails) && (
          <View style={styles.block}>
            <Text align="center">Taking longer than usual. Check your connection and try again.</Text>
            <Row wrap justify="center">
              {onRetry && <Button label="Try again" aria-label="Retry loading Brivel" onPress={onRetry} />}
              {onUseOfflineRegister && (
                <Button variant="secondary" label="Use offline register" onPress={onUseOfflineRegister} />
              )}
              {onShowDetails && (
                <Button
                  variant="quiet"
                  label="Show details"
                  aria-label="Show startup details"
                  onPress={onShowDetails}
                />
              )}
            </Row>
          </View>
        )}
      </View>
    </ThemeScope>
  );
}

function ProgressTrack() {
  const [translateX] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (prefersReducedMotion()) return undefined;
    const slideTo = (toValue: number) =>
      Animated.timing(translateX, {
        toValue,
        duration: SLIDE_MS,
        easing: Easing.inOut(Easing.ease),
        isInteraction: false,
        useNativeDriver,
      });
    const sliding = Animated.loop(Animated.sequence([slideTo(SLIDE_DISTANCE), slideTo(0)]));
    sliding.start();
    return () => sliding.stop();
  }, [translateX]);
  return (
    <View style={styles.track}>
      <Animated.View style={[styles.fill, { transform: [{ translateX }] }]} />
    </View>
  );
}

/** The waiting page before the register. Every phase looks the same, so that start-up reads as one wait. */
export function PosEntryShell(_: { readonly phase: 'preparing-offline' | 'checking-access' }) {
  return <WebShellLoading safeArea />;
}

const styles = StyleSheet.create({
  cover: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xxl,
    paddingHorizontal: space.xl,
    backgroundColor: ANDROID_STARTUP_BACKGROUND,
  },
  overSiblings: { position: 'absolute', inset: 0, zIndex: 10 },
  block: { maxWidth: 320, alignItems: 'center', gap: space.lg },
  unseen: { opacity: 0 },
  track: { width: 120, height: 3, overflow: 'hidden', borderRadius: 2, backgroundColor: 'rgba(255, 255, 255, 0.14)' },
  fill: { width: '45%', height: 3, borderRadius: 2, backgroundColor: nativeThemes.dark.primary },
});
