import { Platform, StatusBar } from 'react-native';

/** What a system bar is taken to measure when the device doesn't say. */
const USUAL_BAR_HEIGHT = 24;
/** From this API level on, Android draws every app behind its bars. */
const EDGE_TO_EDGE_API_LEVEL = 35;

function wholeInset(inset: number | undefined): number {
  return inset !== undefined && Number.isFinite(inset) && inset > 0 ? Math.ceil(inset) : 0;
}

export function getAndroidStatusBarTopInset(safeAreaTop: number): number {
  return wholeInset(safeAreaTop) || wholeInset(StatusBar.currentHeight) || USUAL_BAR_HEIGHT;
}

export function getWebShellNativeTopInset(safeAreaTop: number): number {
  return getAndroidStatusBarTopInset(safeAreaTop);
}

export function getAndroidContentTopInset(safeAreaTop: number): number {
  const isEdgeToEdge = Number(Platform.Version) >= EDGE_TO_EDGE_API_LEVEL;
  return isEdgeToEdge ? getAndroidStatusBarTopInset(safeAreaTop) : wholeInset(safeAreaTop);
}

export function getAndroidNavigationBarBottomInset(safeAreaBottom: number): number {
  return wholeInset(safeAreaBottom) || USUAL_BAR_HEIGHT;
}
