import { useEffect, useEffectEvent, type ReactNode } from 'react';
import { Animated, View } from 'react-native';
import { Spinner } from '../feedback/spinner';
import { useGlide } from '../look/motion';
import { makeStyles, shadowOf } from '../look/theme';
import { space } from '../look/tokens';
import { Text } from '../text/text';
import { Overlay, useScrimStyle } from './overlay';

/** A wait shorter than this passes without a flash of the whole screen. */
const UNSEEN_MS = 150;

export interface BusyOverlayProps {
  readonly visible: boolean;
  /** What is happening. */
  readonly title: string;
  readonly text?: string | null;
  /** In place of the spinner. */
  readonly indicator?: ReactNode;
  readonly onShow?: () => void;
  readonly onDismiss?: () => void;
}

/** For work during which nothing else may be touched. It blocks at once, and nobody can dismiss it. */
export function BusyOverlay({ visible, ...props }: BusyOverlayProps) {
  if (!visible) return null;
  return (
    <Overlay aria-label={props.title} onShow={props.onShow}>
      <WaitCard {...props} />
    </Overlay>
  );
}

function WaitCard({ title, text, indicator, onDismiss }: Omit<BusyOverlayProps, 'visible'>) {
  const styles = useStyles();
  const { scrim } = useScrimStyle();
  const opacity = useGlide(1, 0, UNSEEN_MS);
  const dismissed = useEffectEvent(() => onDismiss?.());
  useEffect(() => () => dismissed(), []);
  return (
    <Animated.View style={[scrim, styles.stage, { opacity }]}>
      <View role="status" aria-live="polite" style={styles.card}>
        <View style={styles.indicator}>{indicator ?? <Spinner large />}</View>
        <View style={styles.words}>
          <Text variant="subheading" align="center">
            {title}
          </Text>
          {text ? (
            <Text tone="muted" align="center">
              {text}
            </Text>
          ) : null}
        </View>
      </View>
    </Animated.View>
  );
}

const useStyles = makeStyles((theme) => ({
  stage: { alignItems: 'center', justifyContent: 'center', padding: space.xl },
  card: {
    width: '100%',
    maxWidth: 340,
    alignItems: 'center',
    gap: space.lg,
    padding: space.xxl,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
    boxShadow: shadowOf(theme, 'floating'),
  },
  indicator: {
    width: 80,
    height: 80,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 40,
    backgroundColor: theme.accentLight,
  },
  words: { alignSelf: 'stretch', gap: space.xs },
}));
