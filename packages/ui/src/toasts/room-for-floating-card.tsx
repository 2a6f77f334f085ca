import { createStore, useStore } from '@brivel/core';
import { useContext, useEffect } from 'react';
import { View } from 'react-native';
import { OverlayLayer } from '../overlays/overlay-layer';

/** How much of a screen's lower end lies behind the floating card just now. */
const covered = createStore({ height: 0 });

export function useCoverScreenEnd(height: number): void {
  useEffect(() => {
    covered.setState({ height });
    return () => covered.setState({ height: 0 });
  }, [height]);
}

/** A sheet lies above the card. */
export function useRoomForFloatingCard(): number {
  const height = useStore(covered, (state) => state.height);
  return useContext(OverlayLayer) ? 0 : height;
}

/** Ends what scrolls on a screen, so that its last control can be brought out from under the floating card. */
export function RoomForFloatingCard() {
  const height = useRoomForFloatingCard();
  return height > 0 && <View style={{ height }} />;
}
