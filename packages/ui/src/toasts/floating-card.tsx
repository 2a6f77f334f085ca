import type { ReactNode } from 'react';
import { View } from 'react-native';
import { useInsets } from '../layout/use-layout';
import { OUT_OF_SIGHT } from '../look/platform-look';
import { makeStyles, shadowOf } from '../look/theme';
import { space } from '../look/tokens';
import { ClearOfToasts } from './clear-of-toasts';
import { useCoverScreenEnd } from './room-for-floating-card';
import { useToastLift } from './use-toast-lift';

const ABOVE_BOTTOM = 84;

export interface FloatingCardProps {
  /** Touches go through to the screen below. */
  readonly passive?: boolean;
  /** For what can wait: out of sight wherever it would have to rise above a footer, and so cover the work there. */
  readonly givesWay?: boolean;
  readonly children?: ReactNode;
}

/** A notice that stays, above whatever screen is shown. Like a toast it rises above footers: Charge must stay free. */
export function FloatingCard({ passive, givesWay, children }: FloatingCardProps) {
  const styles = useStyles();
  const bottom = useInsets().bottom + ABOVE_BOTTOM;
  const { ref, lift, height, onLayout } = useToastLift(null, 'floating');
  const isAway = givesWay === true && lift > 0;
  useCoverScreenEnd(isAway || height === 0 ? 0 : height + space.lg);
  return (
    <View style={[styles.strip, { bottom }]}>
      <View ref={ref} collapsable={false} style={[styles.place, { paddingBottom: lift }]}>
        <View onLayout={onLayout} aria-hidden={isAway} style={[passive && styles.passive, isAway && OUT_OF_SIGHT]}>
          <ClearOfToasts floats role="status" aria-live="polite" style={styles.card}>
            {children}
          </ClearOfToasts>
        </View>
      </View>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  strip: { position: 'absolute', left: space.md, right: space.md, alignItems: 'center', pointerEvents: 'box-none' },
  place: { width: '100%', maxWidth: 440, pointerEvents: 'box-none' },
  passive: { pointerEvents: 'none' },
  card: {
    gap: space.md,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    borderRadius: theme.radiusXl,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
    boxShadow: shadowOf(theme, 'floating'),
  },
}));
