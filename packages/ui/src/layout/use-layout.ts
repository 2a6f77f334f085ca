import { useContext } from 'react';
import { useWindowDimensions } from 'react-native';
import { SafeAreaInsetsContext, type EdgeInsets } from 'react-native-safe-area-context';
import { space } from '../look/tokens';

const TABLET_MIN_WIDTH = 600;
const SIDE_PANE_MIN_WIDTH = 768;
const TWO_PANES_MIN_WIDTH = 900;

export interface Layout {
  readonly width: number;
  readonly height: number;
  readonly isTablet: boolean;
  /** A `SplitPane` shows both its panes. */
  readonly isSplit: boolean;
  /** There is room for two panes of equal width. */
  readonly isWide: boolean;
  /** The distance between content and the window's edge. */
  readonly gutter: number;
}

export function useLayout(): Layout {
  const { width, height } = useWindowDimensions();
  const isTablet = width >= TABLET_MIN_WIDTH;
  return {
    width,
    height,
    isTablet,
    isSplit: width >= SIDE_PANE_MIN_WIDTH,
    isWide: width >= TWO_PANES_MIN_WIDTH,
    gutter: isTablet ? space.xl : space.lg,
  };
}

const NO_INSETS: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/** The room that the system's bars take; none outside a safe-area provider, where the error panel stands. */
export function useInsets(): EdgeInsets {
  return useContext(SafeAreaInsetsContext) ?? NO_INSETS;
}
