import type { ReactNode } from 'react';
import { View } from 'react-native';
import { useInsets } from '../layout/use-layout';
import { makeStyles, shadowOf } from '../look/theme';
import { space } from '../look/tokens';
import { ClearOfToasts } from './clear-of-toasts';
import { useToastLift } from './use-toast-lift';

const ABOVE_BOTTOM = 84;

export interface FloatingCardProps {
  /** Touches go through to the screen below. */
  readonly passive?: boolean;
  readonly children?: ReactNode;
}

/** A notice that stays, above whatever screen is shown. Like a toast it rises above footers: Charge must stay free. */
export function FloatingCard({ passive, children }: FloatingCardProps) {
  const styles = useStyles();
  const bottom = useInsets().bottom + ABOVE_BOTTOM;
  const { ref, lift, onLayout } = useToastLift(null, 'floating');
  return (
    <View style={[styles.strip, { bottom }]}>
      <View ref={ref} collapsable={false} style={[styles.place, { paddingBottom: lift }]}>
        <View onLayout={onLayout} style={passive && styles.passive}>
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
    paddingVertical: space.md,
    borderRadius: theme.radiusXl,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
    boxShadow: shadowOf(theme, 'floating'),
  },
}));
