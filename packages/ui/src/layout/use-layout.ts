import { useContext } from 'react';
import { useWindowDimensions } from 'react-native';
import { SafeAreaInsetsContext, type EdgeInsets } from 'react-native-safe-area-context';
import { space, textGrowth } from '../look/tokens';

const TABLET_MIN_WIDTH = 600;
const SIDE_PANE_MIN_WIDTH = 768;
const TWO_PANES_MIN_WIDTH = 900;
const UPRIGHT_MIN_HEIGHT = 500;
/** Narrower than upright, since one pane above the other's footer would have no height left. */
const SIDEWAYS_SIDE_PANE_MIN_WIDTH = 700;

export interface Layout {
  readonly width: number;
  readonly height: number;
  readonly isTablet: boolean;
  /** A phone on its side, where headers and footers would leave no room for what is between them. */
  readonly isShort: boolean;
  /** An upright phone that is low for its large letters: below its content there is no room for a footer. */
  readonly isLow: boolean;
  /** A `SplitPane` shows both its panes. */
  readonly isSplit: boolean;
  /** There is room for two panes of equal width. */
  readonly isWide: boolean;
  /** The distance between content and the window's edge. */
  readonly gutter: number;
}

export function useLayout(): Layout {
  const { width, height, fontScale } = useWindowDimensions();
  const isTablet = width >= TABLET_MIN_WIDTH;
  const isShort = height < UPRIGHT_MIN_HEIGHT;
  return {
    width,
    height,
    isTablet,
    isShort,
    isLow: !isTablet && !isShort && height < UPRIGHT_MIN_HEIGHT * Math.min(fontScale, textGrowth.most),
    isSplit: width >= (isShort ? SIDEWAYS_SIDE_PANE_MIN_WIDTH : SIDE_PANE_MIN_WIDTH),
    isWide: width >= TWO_PANES_MIN_WIDTH,
    gutter: isTablet && !isShort ? space.xl : space.lg,
  };
}

const NO_INSETS: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/** The room that the system's bars take; none outside a safe-area provider, where the error panel stands. */
export function useInsets(): EdgeInsets {
  return useContext(SafeAreaInsetsContext) ?? NO_INSETS;
}
