import { useContext, useEffect, useLayoutEffect, useRef, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { rememberFocus } from './focus';
import { UnderCover } from './overlay-layer';

/** A browser's keyboard and pointer stay out of an inert view. Android has no such prop and ignores it. */
const OUT_OF_REACH: object = { inert: true };

export interface CoverableProps {
  /** Something else lies over this view or has its place. */
  readonly covered: boolean;
  readonly children?: ReactNode;
}

/**
 * Screens that can be put out of reach without losing their state. The keyboard's focus returns with them. Their sheets
 * are withdrawn meanwhile and return afterwards: a sheet is a window of its own, and would stand above the cover.
 */
export function Coverable({ covered, children }: CoverableProps) {
  const isUnderOuterCover = useContext(UnderCover);
  const view = useRef<View>(null);
  const returnFocus = useRef<(() => void) | null>(null);
  // Before a field of the cover gets the focus, and after that has gone.
  useLayoutEffect(() => {
    if (covered) returnFocus.current = rememberFocus(view.current);
  }, [covered]);
  useEffect(() => {
    if (!covered) returnFocus.current?.();
  }, [covered]);
  return (
    <View ref={view} aria-hidden={covered} style={styles.fill} {...(covered && OUT_OF_REACH)}>
      <UnderCover value={covered || isUnderOuterCover}>{children}</UnderCover>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
