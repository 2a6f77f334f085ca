import { useRef, useState } from 'react';
import { View, type GestureResponderEvent } from 'react-native';
import { Spinner } from '../feedback/spinner';
import { Icon } from '../icons/icon';
import { makeStyles, shadowOf } from '../look/theme';
import type { PullToRefreshProps } from './pull-to-refresh.types';

const FULL_PULL = 110;
const MARK_SIZE = 40;
const MARK_TRAVEL = MARK_SIZE + 16;

const fingerAt = ({ nativeEvent }: GestureResponderEvent) => nativeEvent.touches[0]?.pageY ?? 0;

/** Touches in a sheet that the content opened bubble up here too. */
function startsAtTop(frame: unknown, touched: unknown): boolean {
  if (!(frame instanceof Element && touched instanceof Node)) return false;
  return frame.contains(touched) && (frame.firstElementChild?.scrollTop ?? 0) <= 0;
}

/** The browser's refresh control draws nothing and hears no finger. */
export function PullToRefresh({ refreshing, onRefresh, style, children }: PullToRefreshProps) {
  const styles = useStyles();
  const startedAt = useRef<number | null>(null);
  const [pulled, setPulled] = useState(0);
  const share = refreshing ? 1 : pulled;

  function letGo() {
    startedAt.current = null;
    setPulled(0);
  }

  return (
    <View
      style={[styles.frame, style]}
      onTouchStart={(event) => {
        startedAt.current = !refreshing && startsAtTop(event.currentTarget, event.target) ? fingerAt(event) : null;
      }}
      onTouchMove={(event) => {
        if (startedAt.current === null) return;
        const distance = fingerAt(event) - startedAt.current;
        if (distance < 0) letGo();
        else setPulled(Math.min(1, distance / FULL_PULL));
      }}
      onTouchEnd={() => {
        if (pulled === 1) onRefresh();
        letGo();
      }}
      onTouchCancel={letGo}
    >
      {children}
      {share > 0 && (
        <View
          role={refreshing ? 'progressbar' : undefined}
          aria-label={refreshing ? 'Refreshing' : undefined}
          style={[styles.mark, { opacity: share, transform: [{ translateY: share * MARK_TRAVEL }] }]}
        >
          {refreshing ? <Spinner /> : <Icon name="sync" tone={share === 1 ? 'primary' : 'muted'} />}
        </View>
      )}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  frame: { flexGrow: 1, flexShrink: 1, overflow: 'hidden' },
  mark: {
    position: 'absolute',
    top: -MARK_SIZE,
    width: MARK_SIZE,
    height: MARK_SIZE,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: MARK_SIZE / 2,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
    boxShadow: shadowOf(theme, 'floating'),
    pointerEvents: 'none',
  },
}));
