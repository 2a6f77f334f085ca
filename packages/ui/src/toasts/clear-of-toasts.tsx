import { createStore } from '@brivel/core';
import { NavigationContext } from '@react-navigation/native';
import { useContext, useEffect, useRef } from 'react';
import { View, type ViewProps } from 'react-native';
import { InSight } from '../layout/in-sight';
import { OverlayLayer, UnderCover } from '../overlays/overlay-layer';
import type { Box } from './toast-place';

interface ClearArea {
  /** The overlay that it stands in; null on a screen. */
  readonly layer: string | null;
  /** It is a floating card, which must not rise above itself. */
  readonly floats?: boolean;
  /** Null while its screen is behind another. */
  readonly view: () => View | null;
}

export const clearAreas = createStore<{ readonly areas: readonly ClearArea[] }>({ areas: [] });

const change = (edit: (areas: readonly ClearArea[]) => readonly ClearArea[]) =>
  clearAreas.setState({ areas: edit(clearAreas.getState().areas) });

/** A new list, so that the toast on screen looks again. */
const announceMove = () => change((areas) => [...areas]);

export function boxInWindow(view: View): Promise<Box> {
  return new Promise((resolve) => view.measureInWindow((x, y, width, height) => resolve({ x, y, width, height })));
}

/** A view with controls near the bottom of the window: a toast stands above it instead of on it. */
export function ClearOfToasts({ floats, ...props }: Omit<ViewProps, 'onLayout'> & Pick<ClearArea, 'floats'>) {
  const ref = useRef<View>(null);
  const layer = useContext(OverlayLayer)?.id ?? null;
  const isPaneShown = useContext(InSight);
  // A toast that rose above what the lock card hides would lie on the card's keys.
  const isCovered = useContext(UnderCover);
  const inSight = isPaneShown && !isCovered;
  const screen = useContext(NavigationContext);

  useEffect(() => {
    if (!inSight) return undefined;
    const area: ClearArea = {
      layer,
      floats,
      view: () => (layer || screen?.isFocused() !== false ? ref.current : null),
    };
    change((areas) => [...areas, area]);
    const stopListening = [screen?.addListener('focus', announceMove), screen?.addListener('blur', announceMove)];
    return () => {
      for (const stop of stopListening) stop?.();
      change((areas) => areas.filter((other) => other !== area));
    };
  }, [layer, floats, inSight, screen]);

  return <View {...props} ref={ref} collapsable={false} onLayout={announceMove} />;
}
