/*
 * Draws the art for an empty or loading list, with an optional title and text below it. Each mount
 * picks one drawn animation and one cannabis picture; the picture is shown only for a cannabis
 * business that is loading or asks for its own artwork. If there is no picture, or it fails to
 * load, the drawn animation takes its place.
 */
import { useAuthStore, withOpacity } from '@brivel/core';
import { useState } from 'react';
import { Image, View, type StyleProp, type ViewStyle } from 'react-native';
import { Icon } from '../icons/icon';
import { isDarkTheme, makeStyles, shadowOf } from '../look/theme';
import { space } from '../look/tokens';
import { Text } from '../text/text';
import { isCannabisLoadingBusinessType, useCannabisLoadingPicture } from './cannabis-loading';
import { Loop } from './loop';
import { pickRandomNoDataLottie, type NoDataAnimation } from './no-data-lotties';

export interface NoDataLottieProps {
  /** Left out, it is the account's. */
  readonly businessType?: string | null;
  /** A cannabis business gets its own picture also when nothing is loading. */
  readonly businessAwareArtwork?: boolean;
  /**
   * Also marks the box as a busy status region for screen readers.
   */
  readonly loading?: boolean;
  /** Half the art, for a pane. */
  readonly small?: boolean;
  readonly title?: string;
  readonly text?: string;
  readonly style?: StyleProp<ViewStyle>;
}

/**
 * The small variant is derived from this: scaling by 0.5 draws the art at 100, but a transform
 * leaves the layout at 200, so a margin of -50 on each side takes the rest away.
 */
const ART_SIZE = 200;
/**
 * Divides the durations, so a 4800 ms loop runs in 3200 ms.
 */
const SPEED = 1.5;

/** The art of an empty list or a wait, with a few words under it. */
export function NoDataLottie({
  businessType,
  businessAwareArtwork,
  loading,
  small,
  title,
  text,
  style,
}: NoDataLottieProps) {
  const styles = useStyles();
  const accountType = useAuthStore((account) => account.businessType);
  // The function itself is passed, not its result, so the choice is made once and the art doesn't
  // change with every render.
  const [animation] = useState(pickRandomNoDataLottie);
  // As a hook it must run on every render, also for businesses that won't show the picture.
  const picture = useCannabisLoadingPicture();
  // Only undefined falls back to the account's type; null means a business without one and leads
  // to the drawn animation.
  const isCannabis = isCannabisLoadingBusinessType(businessType === undefined ? accountType : businessType);

  return (
    <View role={loading ? 'status' : undefined} aria-busy={loading} style={[styles.box, style]}>
      <View style={small && styles.small}>
        {picture && isCannabis && (loading || businessAwareArtwork) ? (
          <Image {...picture} style={styles.art} />
        ) : (
          <Animation {...animation} />
        )}
      </View>
      {title ? (
        <Text variant="subheading" bold align="center">
          {title}
        </Text>
      ) : null}
      {text ? (
        <Text align="center" style={styles.text}>
          {text}
        </Text>
      ) : null}
    </View>
  );
}

/**
 * Layers a breathing halo, a still disc, the main card and two small companions, all hidden from
 * screen readers as decoration. The loops last 1, 1.25, 1.6 and 2 times the base, so the parts
 * don't move in step: with 3200 ms they take 3200, 4000, 5120 and 6400 ms.
 */
function Animation({ icon, companions, motion, durationMs }: NoDataAnimation) {
  const styles = useStyles();
  const loopMs = durationMs / SPEED;
  return (
    <View aria-hidden style={[styles.art, styles.centred]}>
      <Loop motion="breathe" durationMs={2 * loopMs} style={[styles.disc, styles.halo]} />
      <View style={styles.disc} />
      <Loop motion={motion} durationMs={loopMs} style={[styles.centred, styles.paper, styles.card]}>
        <Icon name={icon} tone="primary" size={44} strokeWidth={1.5} />
      </Loop>
      <Loop motion="float" durationMs={1.25 * loopMs} style={[styles.centred, styles.paper, styles.upper]}>
        <Icon name={companions[0]} tone="muted" size={20} />
      </Loop>
      <Loop motion="float" durationMs={1.6 * loopMs} style={[styles.centred, styles.paper, styles.lower]}>
        <Icon name={companions[1]} tone="muted" size={16} />
      </Loop>
    </View>
  );
}

/**
 * Absolute, so the circles lie over each other and take no room in the art's layout. Those without
 * an offset are placed by the centring of their parent.
 */
const circle = (size: number) => ({ position: 'absolute', width: size, height: size, borderRadius: size / 2 }) as const;

const useStyles = makeStyles((theme) => ({
  box: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.xs, padding: space.lg },
  art: { width: ART_SIZE, height: ART_SIZE },
  small: { margin: -ART_SIZE / 4, transform: [{ scale: 0.5 }] },
  centred: { alignItems: 'center', justifyContent: 'center' },
  disc: { ...circle(132), backgroundColor: withOpacity(theme.primary, 0.09) },
  halo: { ...circle(172), backgroundColor: withOpacity(theme.primary, 0.05) },
  paper: {
    backgroundColor: isDarkTheme(theme) ? theme.surfaceAlt : theme.surface,
    boxShadow: shadowOf(theme, 'resting'),
  },
  card: { width: 80, height: 80, borderRadius: 22 },
  upper: { ...circle(38), top: 30, right: 22 },
  lower: { ...circle(30), bottom: 34, left: 26 },
  text: { maxWidth: 320, color: theme.textSecondary },
}));
