import { useStore } from '@brivel/core';
import { useEffect, useRef, useState } from 'react';
import { useWindowDimensions, type LayoutChangeEvent, type View } from 'react-native';
import { QUICK_MS } from '../look/motion';
import { boxInWindow, clearAreas } from './clear-of-toasts';
import { toastLift } from './toast-place';

/**
 * How far the toast on screen must rise to leave its layer's footers free. `ref` goes to a view whose sides and lower
 * edge are those of a resting toast, `onLayout` to the toast itself.
 */
export function useToastLift(layer: string | null, toastId: number | 'floating' | null) {
  const ref = useRef<View>(null);
  const [lift, setLift] = useState(0);
  const [height, setHeight] = useState(0);
  const areas = useStore(clearAreas, (state) => (toastId === null ? null : state.areas));
  const window = useWindowDimensions();

  useEffect(() => {
    if (!areas || height === 0) return undefined;
    let wanted = true;
    const place = async () => {
      if (!ref.current) return;
      const others = toastId === 'floating' ? areas.filter((area) => !area.floats) : areas;
      const views = others.flatMap((area) => (area.layer === layer && area.view()) || []);
      const [own, ...boxes] = await Promise.all([boxInWindow(ref.current), ...views.map(boxInWindow)]);
      if (wanted) setLift(toastLift({ ...own, y: own.y + own.height - height, height }, boxes));
    };
    void place();
    // Once more when a sheet that was still rising has come to rest.
    const timer = setTimeout(() => void place(), QUICK_MS + 40);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [areas, layer, toastId, height, window]);

  return { ref, lift, height, onLayout: ({ nativeEvent }: LayoutChangeEvent) => setHeight(nativeEvent.layout.height) };
}
