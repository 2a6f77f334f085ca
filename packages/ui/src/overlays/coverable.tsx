import { useContext, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { UnderCover } from './overlay-layer';

/** A browser's keyboard and pointer stay out of an inert view. Android has no such prop and ignores it. */
const OUT_OF_REACH: object = { inert: true };

export interface CoverableProps {
  /** A layer beside this view lies over it. */
  readonly covered: boolean;
  readonly children?: ReactNode;
}

/**
 * Screens that can be put out of reach without losing their state. Their sheets are withdrawn meanwhile and return
 * afterwards: a sheet is a window of its own, and would stand above the cover.
 */
export function Coverable({ covered, children }: CoverableProps) {
  const isUnderOuterCover = useContext(UnderCover);
  return (
    <View aria-hidden={covered} style={styles.fill} {...(covered && OUT_OF_REACH)}>
      <UnderCover value={covered || isUnderOuterCover}>{children}</UnderCover>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
